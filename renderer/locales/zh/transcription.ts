/*
 * Chinese labels of the media player, and messages about files that a batch could not transcribe.
 */
import type { Translated } from '../locale-module'

/**
 * The batch texts fit into one line: a count of 2 and the names a and b give 2 个文件无法转录：a、b. The
 * colon and the separator are full-width, so they take no spaces.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: '重新开始',
    rewind: '快退',
    fastForward: '快进',
    currentTime: '当前时间',
    seek: '播放进度',
    volume: '音量',
    mute: '静音',
    unmute: '取消静音',
    enableCaptions: '显示字幕',
    disableCaptions: '隐藏字幕',
    enterFullscreen: '进入全屏',
    exitFullscreen: '退出全屏',
    captions: '字幕',
    pictureInPicture: '画中画',
    normal: '正常',
    disabled: '关闭',
    enabled: '开启',
  },
  settings: {
    speed: '速度',
  },
  batchTranscribe: {
    messages: {
      filesCannotBeProcessed: '{{count}} 个文件无法转录',
      namedFiles: '{{message}}：{{names}}',
      nameSeparator: '、',
    },
  },
}
