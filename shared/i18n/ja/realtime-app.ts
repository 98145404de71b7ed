/*
 * Japanese wording for live transcription of a computer's sound, from choosing a source to the end
 * of a session. The source list is divided by group, and status follows the session.
 */
import type { Translated } from '../locale-module'

/**
 * In group, playing is labelled as programs and app as windows, so the keys do not translate word
 * for word. In status, finishing covers the time when the last words are still being written,
 * before finished. paused, stopped and disconnected are separate states and need distinct labels.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: 'リアルタイム文字起こし',
  selectApp: '文字起こしする音声を選択',
  selectAppTip:
    'ここで選んだものの音声だけを文字起こしします。最小化したウィンドウは一覧に表示されないことがあります。',
  everything: 'コンピューターで再生されるすべての音',
  playingHint: 'プログラムは、何かを再生するとここに表示されます。',
  reselectWindow: '選び直す',
  group: {
    screen: '画面',
    playing: 'プログラム',
    app: 'ウィンドウ',
  },
  settings: {
    scene: 'シーン',
  },
  status: {
    ready: '準備完了',
    selectSource: '音声を選択',
    starting: '開始中',
    inProgress: '録音中',
    listening: '聞き取り中',
    paused: '一時停止中',
    finishing: '最後の言葉を書き起こし中',
    stopped: '停止',
    finished: '終了',
    disconnected: '切断',
  },
}
