/*
 * Japanese wording for warnings, loading notices and the question asked about unsaved changes,
 * grouped by situation.
 */
import type { Translated } from '../locale-module'

/**
 * stop is shown for a window closed in mid-transcription and tells the user to stop first, while
 * warning.unsavedChanges asks a question that confirm.discard answers.
 */
export const alert: Translated<'alert'> = {
  confirm: {
    discard: '破棄',
  },
  error: {
    networkError: 'ネットワークに接続できませんでした',
  },
  info: {
    loading: '読み込み中…',
    uploading: 'アップロード中…',
  },
  stop: {
    title: '文字起こしの途中です',
    body: 'このウィンドウを閉じる前に、文字起こしを停止してください。',
  },
  virtualMicrophone: '仮想マイクのようです。声を拾えないことがあります。',
  warning: {
    title: '警告',
    unsavedChanges: '保存していない変更があります。破棄しますか？',
  },
}
