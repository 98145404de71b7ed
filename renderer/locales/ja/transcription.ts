/*
 * Japanese labels of the media player's controls, captions and speed.
 */
import type { Translated } from '../locale-module'

/**
 * The states are the short オン and オフ, while showing and hiding captions are phrases that name the
 * action.
 */
export const transcription: Translated<'transcription'> = {
  player: {
    restart: '再スタート',
    rewind: '巻き戻し',
    fastForward: '早送り',
    currentTime: '現在の再生時間',
    seek: '再生位置',
    volume: '音量',
    mute: 'ミュート',
    unmute: 'ミュート解除',
    enableCaptions: '字幕を表示',
    disableCaptions: '字幕を非表示',
    enterFullscreen: '全画面表示',
    exitFullscreen: '全画面表示を終了',
    captions: '字幕',
    pictureInPicture: 'ピクチャインピクチャ',
    normal: '標準',
    disabled: 'オフ',
    enabled: 'オン',
  },
  settings: {
    speed: '速度',
  },
}
