/*
 * Japanese warnings for actions that cannot go ahead now, and for changes or limits the user
 * should know about, such as a replaced microphone or a slow computer.
 */
import type { Translated } from '../locale-module'

/**
 * "{{backlog}}" is followed by the word for seconds, so it takes a bare number: 5 gives "5 秒の遅れ".
 * The two microphone texts part on the outcome: the Fallback one says the default microphone is
 * now in use, the Disabled one asks the user to choose another. "modelPathInvalid" lists the
 * permitted characters in words, so it has to agree with the rule that the path check applies.
 */
export const warning: Translated<'warning'> = {
  deleteWaitingTask: 'この項目は待機中のため、今は削除できません',
  deleteRunningTask: 'この項目は文字起こし中です。停止してから削除してください。',
  fileOrFolderNotExist: 'ファイルまたはフォルダーが存在しません',
  noTranscriptionHistory: '文字起こしの履歴がありません。先にファイルを文字起こししてください。',
  manualCloseBeforeExit: 'この操作の前に、実行中のタスクを停止してください',
  downloadModelFirst: '先に設定でモデルをダウンロードしてください',
  languageDetectFallbackModel: '言語の検出に使うモデルを自動的に {{model}} に切り替えました',
  featureInProgress: 'この機能は開発中です。公開までお待ちください',
  inLoading: 'データを読み込んでいます。しばらくお待ちください…',
  loginAndTry: 'ログインしていません。ログインしてからもう一度お試しください',
  reachedUsageLimit: 'この機能は利用上限に達しました',
  taskInRunning: 'タスクを実行中です。完了してからもう一度お試しください',
  realtimeOverloaded:
    'デバイスの負荷が高くなっています（{{backlog}} 秒の遅れ）。リアルタイム文字起こしが遅れたり、音声の一部が失われたりすることがあります。',
  adviceToSwitchGPU: 'このモデルでは GPU を使うか、より小さいモデルに切り替えることをおすすめします',
  adviceNoGPU: 'GPU が見つかりません。CPU で文字起こしするため、遅くなることがあります',
  appNotFound: 'アプリが見つかりません。アプリが開いていて、全画面表示になっていないことを確認してください',
  microphoneDeviceDisconnectedFallback: '現在のマイクは使用できません。既定のマイクに戻しました。',
  microphoneDeviceDisconnectedDisabled: '現在のマイクは使用できません。別のマイクを選択してください。',
  modelPathInUse:
    'モデルを使用中のため、パスを変更できません。音声入力、ファイルの文字起こし、アプリの文字起こしが終わってからもう一度お試しください。',
  modelPathInvalid:
    'モデルのパスに使えるのは英字、数字、コロン、スラッシュ、「-」のみです。空白やその他の特殊文字は使えません。',
  modelPathNested: '現在のモデルフォルダーの外にあるフォルダーを選んでください。',
  modelFolderMissing: 'モデルフォルダーが見つかりません。ディスクを接続するか、設定で別のフォルダーを選んでください。',
  modelHeldByDictation:
    '音声入力がこのモデルを待機させています。音声入力をオフにするか、別のモデルを選んでから、もう一度お試しください。',
  modelInUse: 'このモデルは使用中です。文字起こしまたはダウンロードが終わってからもう一度お試しください。',
}
