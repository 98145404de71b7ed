/*
 * Japanese texts for a window that could not start, with the ways out: copy diagnostics, open the
 * logs, get help or reload.
 */
import type { Translated } from '../locale-module'

/**
 * The window names are worded to fit "{{title}}": the caption one gives "字幕ウィンドウを起動できませんでした".
 * Copy, logs and report share the same four keys, one for the button and one for each stage of its
 * action.
 */
export const startupError: Translated<'startupError'> = {
  windows: { caption: '字幕ウィンドウ', dictation: '音声入力ウィンドウ', global: 'リアルタイム文字起こしウィンドウ' },
  headline: '{{title}}を起動できませんでした',
  hint: 'アプリを再起動して、もう一度お試しください。問題が続く場合はログを確認してください。',
  copy: {
    label: '診断情報をコピー',
    working: 'コピー中…',
    done: '診断情報をクリップボードにコピーしました。',
    failed: 'コピーに失敗しました。エラーを手動でコピーしてください。',
  },
  logs: {
    label: 'ログフォルダーを開く',
    working: '開いています…',
    done: 'ログフォルダーを開きました。',
    failed: 'ログフォルダーを開けませんでした。',
  },
  report: {
    label: 'フィードバックとヘルプ',
    working: '開いています…',
    done: 'ヘルプページを開きました。',
    failed: 'ヘルプページを開けませんでした。',
  },
  reload: 'ウィンドウを再読み込み',
}
