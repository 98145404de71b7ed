import type { Translated } from '../locale-module'

export const recordingApp: Translated<'recordingApp'> = {
  title: 'アプリの録画',
  selectApp: 'ウィンドウまたは画面を選択',
  selectAppTip:
    'ここで選んだものだけを、音声と一緒に録画します。最小化したウィンドウは一覧に表示されないことがあります。',
  stopFirst: 'このウィンドウを閉じる前に、録画を停止してください。',
  recordingCompleted: '録画した動画',
}
