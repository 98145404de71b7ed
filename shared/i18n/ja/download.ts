/*
 * Japanese wording for the model download page and for bringing in model files the user already
 * has. Errors name the likely cause and, in most cases, a remedy. The import group covers a
 * separate route that needs no download.
 */
import type { Translated } from '../locale-module'

/**
 * The placeholders {{fileName}}, {{model}} and {{size}} must keep their spelling and double
 * braces. import.moveNote tells the user that an imported file is moved into the model folder, not
 * copied, so the wording must follow any change in that behaviour. import.unknownFile gives
 * ggml-base.bin as an example because a model is recognised by its published file name.
 * errors.unknownError covers both a failed download and a damaged file.
 */
export const download: Translated<'download'> = {
  errors: {
    networkError: 'ダウンロード元に接続できませんでした。接続を確認して、もう一度お試しください。',
    requestTimeout: 'ダウンロード元からの応答に時間がかかりすぎました。もう一度お試しください。',
    proxyError: 'プロキシに接続できないか、要求が拒否されました。プロキシの設定を確認してください。',
    permissionDenied: 'このフォルダーには書き込めません。別のフォルダーを選ぶか、アクセス権を変更してください。',
    insufficientSpace: 'ディスクの空き容量が足りません。空き容量を確保してから、もう一度お試しください。',
    fileNotFound: 'ダウンロード元にこのファイルがありません。',
    refused: 'ダウンロード元に要求を拒否されました。しばらくしてから、もう一度お試しください。',
    unknownError: 'ダウンロードに失敗したか、ファイルが破損していました。もう一度お試しください。',
  },
  title: 'ダウンロード',
  description: 'モデルのダウンロードの確認、キャンセル、再試行ができます。',
  downloadStatus: 'ダウンロードの状況',
  sections: {
    active: '実行中・未完了',
  },
  status: {
    downloading: 'ダウンロード中',
    completed: '完了',
    failed: '失敗',
    cancelled: 'キャンセル済み',
    pending: '開始待ち',
  },
  actions: {
    cancel: 'キャンセル',
    retry: '再試行',
  },
  emptyState: {
    title: 'ダウンロード中のものはありません',
    description: 'モデルをダウンロードすると、ここに進み具合が表示されます。',
    action: 'モデルを見る',
  },
  import: {
    notAModel: 'このファイルは Whisper のモデルではないか、一部が欠けています。',
    importing: 'モデルを取り込んでいます...',
    button: '取り込む',
    hint: 'Whisper モデルの .bin ファイルをお持ちなら、ダウンロードは不要です。',
    fromFile: 'モデルファイルを取り込む',
    onlyByImport: '一般公開されていないモデルです。{{fileName}} をお持ちなら、取り込んでください。',
    moveNote: '取り込んだファイルはモデルフォルダーに移動します。',
    done: '{{model}} を取り込みました',
    unknownFile: 'ファイル名がどのモデルとも一致しません。ggml-base.bin のように、公開時の名前に戻してください。',
    alreadyThere: 'このモデルはすでにモデルフォルダーにあります。',
    failed: 'モデルを取り込めませんでした',
  },
  unfinished: '途中までのダウンロードがディスクに {{size}} 残っています。',
  settingNotApplied: '設定を適用できませんでした',
  completedHint: 'ダウンロードが完了しました',
  moveModels: {
    move: '移動する',
    moving: 'モデルを移動しています…',
  },
}
