/*
 * Chinese words for the home page: the cards that start a transcription or a recording, and the
 * area where files are dropped.
 */
import type { Translated } from '../locale-module'

/**
 * {{formats}} takes a ready-made list: "MP3、WAV" gives "支持 MP3、WAV 等格式". The idle, accept and
 * reject titles follow the state of a drag, so the accept text speaks of letting go and the reject
 * text of a format that is not supported.
 */
export const home: Translated<'home'> = {
  title: '把语音变成文字',
  subtitle: '文件在本机转录，不会离开这台电脑。',
  header: {
    toolbar: '首页工具栏操作',
  },
  mainCards: {
    files: {
      title: '转录文件',
      desc: '转录常见的音频和视频文件',
      buttonText: '选择文件',
    },
    realTime: {
      title: '麦克风实时转录',
      desc: '实时转录麦克风音频',
      buttonText: '开始转录',
    },
    recording: {
      title: '录音',
      desc: '录制麦克风音频',
      buttonText: '开始录音',
    },
    recordApp: {
      title: '录制应用程序',
      desc: '录制应用的音频和视频',
      buttonText: '录制应用',
    },
    batch: {
      title: '批量转录',
      desc: '同时转录多个文件',
      buttonText: '准备转录',
    },
    realTimeApp: {
      title: '应用实时转录',
      desc: '实时转录应用音频',
      buttonText: '开始转录',
    },
    global: {
      title: '全局实时转录',
      desc: '实时转录系统音频',
      buttonText: '开始转录',
    },
    dictation: {
      title: '听写',
      desc: '实时将语音转为文字并为你输入',
      buttonText: '听写',
    },
  },
  idleDragTitle: '拖放媒体文件即可转录。',
  browseHint: '或点击此处选择文件。',
  acceptDragTitle: '松开文件即可开始转录。',
  rejectDragTitle: '不支持该文件格式，请拖入支持的媒体文件。',
  notMediaFiles: '已跳过：不是音频或视频',
  supportedFormats: '支持 {{formats}} 等格式',
  moreFormats: '更多',
}
