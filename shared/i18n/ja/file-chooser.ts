/*
 * Japanese labels and messages for a file and folder chooser, typed by FileChooserTexts from the
 * English module instead of Translated.
 */
import type { FileChooserTexts } from '../en/file-chooser'

/**
 * file, folder and save are labels for the confirming action in three uses: opening, picking a
 * folder and saving. replaceQuestion states that the name is taken, and replace is the answer.
 */
export const fileChooser: FileChooserTexts = {
  file: '開く',
  folder: 'フォルダーを選択',
  save: '保存',
  cancel: 'キャンセル',
  replace: '置き換える',
  replaceQuestion: '同じ名前のファイルがすでにあります。',
  newFolder: '新しいフォルダー',
  typeFolderName: '先に新しいフォルダーの名前を入力してください。',
  up: '上のフォルダー',
  name: '名前またはパス',
  contents: 'フォルダーの内容',
  fileType: 'ファイルの種類',
  notFound: 'ファイルまたはフォルダーが見つかりません。',
  cannotOpen: 'このフォルダーは開けません。',
  cannotCreate: 'フォルダーを作成できませんでした。',
}
