/*
 * Japanese wording for the feedback page, where users open threads, attach pictures and read
 * replies.
 */
import type { Translated } from '../locale-module'

/**
 * The keys under types are capitalised, unlike the rest, so a lookup has to match Advice, Issue
 * and Demand exactly. markCompletedConfirmDescription warns that closing a thread stops both sides
 * from writing. The legacyEmail texts are for feedback answered by mail, whose messages do not
 * appear on the page. {{count}} is the number of unread replies.
 */
export const feedbackCenter: Translated<'feedbackCenter'> = {
  title: 'フィードバック',
  unreadSummary: 'フィードバック、未読の返信：{{count}} 件',
  types: {
    Advice: '提案',
    Issue: '問題',
    Demand: '要望',
  },
  threads: 'やり取り',
  submit: '送信',
  newFeedback: '新しいフィードバック',
  emptyTitle: 'フィードバックはまだありません',
  emptyDescription: '足りない機能や困ったことをお聞かせください。返信はここに届きます。',
  selectThread: 'やり取りを選択',
  selectThreadHint: 'メッセージがここに表示されます。',
  markCompleted: '完了にする',
  markCompletedConfirmDescription: 'このやり取りは終了し、どちらからも書き込めなくなります。',
  selectedAttachments: '画像',
  selectedAttachmentsHint: '画像は本文と一緒に送信されます。',
  attachImage: '画像を添付',
  attachedLog: 'ログを添付済み',
  placeholder: '返信を入力…',
  loadFailedTitle: 'やり取りを読み込めませんでした',
  loadFailedDescription: '接続を確認してから、更新してください。',
  legacyEmailTitle: 'メールでのやり取り',
  legacyEmailDescription:
    'このフィードバックのメッセージはここにはありません。返信した場合は、メールアドレスにお送りしています。',
  originalFeedback: 'お送りいただいた内容',
  emailFollowUpTitle: 'ログインしていません',
  emailFollowUpDescription: '返信をここで受け取るには、先にログインしてください。',
}
