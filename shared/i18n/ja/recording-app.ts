/*
 * Japanese wording for recording a window or screen together with its sound, including the case
 * where the desktop itself asks for the source.
 */
import type { Translated } from '../locale-module'

/**
 * Both hints under desktop quote the start button as 収録を開始, so they must change along with that
 * button's label. They differ in the sound recorded: hintAll takes everything the computer plays,
 * hintProgram only the program in {{name}}. gstreamer1.0-pipewire is a package name and stays
 * untranslated.
 */
export const recordingApp: Translated<'recordingApp'> = {
  title: 'アプリの録画',
  selectApp: 'ウィンドウまたは画面を選択',
  selectAppTip:
    'ここで選んだものだけを、音声と一緒に録画します。最小化したウィンドウは一覧に表示されないことがあります。',
  nothingChosen: '録画する対象が選択されませんでした。もう一度開始すると、再び選択できます。',
  gstreamerMissing:
    'このデスクトップで録画するには、パッケージ gstreamer1.0-pipewire をインストールし、もう一度開始してください。',
  desktop: {
    choose: 'デスクトップで選択…',
    hintAll:
      '「収録を開始」を押すと、どのウィンドウまたは画面を録画するかをデスクトップが尋ねます。コンピューターで再生されるすべての音が録音されます。',
    hintProgram:
      '「収録を開始」を押すと、どのウィンドウまたは画面を録画するかをデスクトップが尋ねます。{{name}} の音だけが録音されます。',
  },
  stopFirst: 'このウィンドウを閉じる前に、録画を停止してください。',
  recordingCompleted: '録画した動画',
}
