/*
 * Japanese notices for actions that went well, from copying and saving to signing out.
 */
import type { Translated } from '../locale-module'

/**
 * The detected language comes last, after a colon, so its name can be inserted without changing
 * the sentence around it.
 */
export const success: Translated<'success'> = {
  copySuccess: 'クリップボードにコピーしました',
  deleteSuccess: '削除しました',
  modelDeleteSuccess: 'モデルを削除しました',
  exportSuccess: 'ファイルを書き出しました',
  downloadSuccess: 'ダウンロードが完了しました',
  feedbackSuccess: '送信しました',
  saveSuccess: '保存しました',
  modifySuccess: '変更しました',
  logoutSuccess: 'ログアウトしました',
  operationSuccess: '操作に成功しました',
  accessAiServiceSuccess: 'AI サービスは正常です',
  fileRebindSuccess: 'ファイルを再リンクしました',
  languageDetected: '検出された言語：{{language}}',
  languageDetectedAndUpdated: '言語を検出して更新しました：{{language}}',
}
