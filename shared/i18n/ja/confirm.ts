/*
 * Japanese questions put to the user before an action that deletes, replaces, stops or downloads
 * something. Each entry is a title and body pair, and the body spells out the consequence. The
 * object is also embedded in messages.ts, so an edit here changes that section too.
 */
import type { Translated } from '../locale-module'

/**
 * Several entries differ only in what survives, so they must not be swapped. removeMedia says the
 * original media file stays, while removeMediaWithFile says it goes as well. removeModel promises
 * a later download, which removeUnpublishedModel rules out. clearChat empties the chat but keeps
 * it, whereas editing or refreshing a message drops everything after it. The 435 MB in
 * downloadCUDA is plain text, not a placeholder, and has to be edited by hand if the size changes.
 */
export const confirm: Translated<'confirm'> = {
  removeCommon: {
    title: '削除しますか？',
    body: 'この操作は元に戻せません。もう一度ご確認ください',
  },
  removeChatMessage: {
    title: 'メッセージを削除しますか？',
    body: 'これ以降のメッセージもすべて削除されます',
  },
  removeChatQuestion: {
    title: '質問を削除しますか？',
    body: 'その回答も一緒に削除されます。',
  },
  clearChat: {
    title: 'すべてのメッセージを削除しますか？',
    body: 'このチャットのすべてのメッセージが削除されます。チャット自体は残ります。',
  },
  editChatMessage: {
    title: 'メッセージを編集しますか？',
    body: '編集すると、これ以降のメッセージがすべて削除され、返信が再生成されます',
  },
  refreshChatMessage: {
    title: 'もう一度回答しますか？',
    body: '新しい回答は、元の回答とそれ以降のすべてのメッセージに置き換わります。',
  },
  removeMedia: {
    title: '削除しますか？',
    body: '文字起こしと、その横に書いたメモ、それについてのチャットが削除されます。元のメディアファイルは残ります。',
  },
  removeMediaWithFile: {
    title: '削除しますか？',
    body: '文字起こしと、その横に書いたメモ、それについてのチャット、元のメディアファイルが削除されます。元に戻せません。',
  },
  watchCopyToNotesSourceDeleted: {
    title: '元のファイルは削除されています',
    body: '元のファイルはもうありません。保存済みの文字起こしのみを書き出します。続けますか？',
  },
  removeModel: {
    title: '削除しますか？',
    body: 'このモデルを削除します。あとでもう一度ダウンロードできます',
  },
  removeUnpublishedModel: {
    title: '削除しますか？',
    body: 'このモデルは公開されていないため、もう一度ダウンロードすることはできません。ファイルのコピーがほかになければ、失われます。',
  },
  downloadModel: {
    title: '先にモデルをダウンロードしてください',
    body: 'モデルのダウンロードにはインターネット接続が必要です。今すぐダウンロードしますか？',
  },
  stop: {
    title: '停止しますか？',
    body: '実行中のタスクを停止します。続けますか？',
  },
  rebindFile: {
    title: 'メディアファイルが見つかりません',
    body: 'メディアファイルが見つかりません。削除または移動された可能性があります。新しいファイルを選んで再リンクしますか？',
  },
  rebindFileConfirm: {
    title: 'ファイルの再リンクの確認',
    body: 'このノートのメディアファイルを置き換えます。続けますか？',
  },
  login: {
    title: 'ログインしていません',
    body: '今すぐログインしますか？',
  },
  logout: {
    title: 'ログアウトしますか？',
    body: '現在のアカウントからログアウトします。続けますか？',
  },
  downloadCUDA: {
    title: 'CUDA ライブラリをダウンロード',
    body: 'CUDA ライブラリがダウンロードされていません。今すぐダウンロードしますか（435 MB）？グラフィックカードが CUDA に対応しているかご確認ください。',
  },
  moveModelToNewLocation: {
    title: 'モデルを新しい場所に移動',
    body: 'モデルのパスが変更されました。既存のモデルを新しい場所に移動しますか？',
  },
  reset: {
    title: '初期設定に戻す',
    body: 'すべてのプロンプトが初期のものに置き換わります。自分で作成または変更したものは削除されます。',
  },
  cancelDownload: {
    title: 'ダウンロードをキャンセル',
    body: 'ダウンロード中です。キャンセルしますか？',
  },
}
