/*
 * Chinese words for recording a window or a screen. hintAll promises all sound of the computer,
 * hintProgram only that of {{name}}. The GStreamer package name must stay untranslated.
 */
import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: '录制应用程序',
  selectApp: '选择窗口或屏幕',
  selectAppTip: '视频仅包含你在此选择的画面及其声音。最小化的窗口可能不在列表中。',
  nothingChosen: '没有选择要录制的内容。请重新开始，届时会再次询问。',
  gstreamerMissing: '要在此桌面上录制，请安装软件包 gstreamer1.0-pipewire，然后重新开始。',
  desktop: {
    choose: '在桌面上选择…',
    hintAll: '按“录制”后，桌面会询问要录制哪个窗口或屏幕。影片会包含电脑播放的所有声音。',
    hintProgram: '按“录制”后，桌面会询问要录制哪个窗口或屏幕。影片只包含 {{name}} 的声音。',
  },
  stopFirst: '请先停止录制，再关闭此窗口。',
  recordingCompleted: '录制的视频',
}
