import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: '录制应用程序',
  selectApp: '选择窗口或屏幕',
  selectAppTip: '视频仅包含你在此选择的画面及其声音。最小化的窗口可能不在列表中。',
  stopFirst: '请先停止录制，再关闭此窗口。',
  recordingCompleted: '录制的视频',
}
