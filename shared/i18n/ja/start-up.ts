/*
 * Japanese messages for a start that fails, and for one that goes on with default settings because
 * the settings file was damaged.
 */
import type { StartUpTexts } from '../en/start-up'

/**
 * "{{path}}" marks where the affected path goes. Where a text holds "\n", the advice after it
 * starts a new line.
 */
export const startUp: StartUpTexts = {
  failed: 'Quillmere を起動できませんでした',
  noRoom: 'ディスクに空き容量がありません: {{path}}\n空き容量を確保してから、もう一度 Quillmere を起動してください。',
  foreignData:
    'データフォルダーが別のアカウントの所有になっており、ノートを読まれるおそれがあります: {{path}}\nご自身が所有するフォルダーを指定してください。',
  libraryDamaged:
    'ライブラリのファイルが破損しています: {{path}}\nファイルは変更されていません。バックアップと置き換えるか、別の場所に移動して空のライブラリから始めてください。',
  libraryTooNew:
    'このライブラリは、より新しいバージョンの Quillmere で使用されていました: {{path}}\nファイルは変更されていません。Quillmere を更新してください。',
  settingsDamaged: '設定ファイルが破損していたため、Quillmere は初期設定で起動しました。',
  settingsKept: 'ノートに影響はありません。破損したファイルは保管されています: {{path}}',
}
