/*
 * Holds the Japanese texts for spaces: listing, searching, creating, editing, switching and
 * deleting them. The nesting is part of how a text is addressed, because key paths such as
 * "space.actions.moveToSpace" are built from the English tree; a name changed here alone would no
 * longer match its path.
 */
import type { Translated } from '../locale-module'

/**
 * The count stands after a colon, so 3 gives "ノート：3 件" and no plural form is needed. The limits of
 * 20 and 50 characters are spelled out in the texts, so a changed limit needs new wording here.
 * The two blocked cases differ: link transcriptions have to finish or be cancelled first, while
 * watched-folder transcriptions can be stopped and start over on return.
 */
export const space: Translated<'space'> = {
  messages: {
    switchFailed: 'スペースを切り替えられませんでした。もう一度お試しください。',
    moveToSpaceSuccess: '{{spaceName}} に移動しました',
    saveFailed: 'スペースを保存できませんでした。もう一度お試しください。',
    removeFailed: 'スペースを削除できませんでした。もう一度お試しください。',
  },
  switchConfirm: {
    linkBlockedTitle: 'リンクの文字起こしが続いています',
    linkBlockedBody:
      'このスペースで処理中のリンク：{{count}} 件。スペースを切り替える前に、完了を待つかキャンセルしてください。',
    goHandleLinkTasks: 'リンクを表示',
    watchBlockedTitle: 'ファイルの文字起こしが続いています',
    watchBlockedBody:
      'このスペースの監視フォルダーから文字起こし中のファイル：{{count}} 件。スペースを切り替えると停止し、このスペースに戻ると最初からやり直します。',
    stopAndSwitch: '停止して切り替える',
    stayInCurrentSpace: 'このままにする',
  },
  workspace: 'スペース',
  defaultWorkspace: '既定のスペース',
  actions: {
    moveToSpace: 'スペースに移動',
  },
  selectWorkspace: 'スペースを選択',
  dialogSubtitle:
    'スペースを使うと、プロジェクトやテーマごとにノートをまとめられます。別のスペースにいる間、フォルダーの監視は休止します。',
  createNewSpace: '新しいスペース',
  editSpace: 'スペースを編集',
  addSpace: 'スペースを作成',
  searchSpaces: 'スペースを検索',
  noSpacesFound: '一致するスペースはありません',
  noSpacesFoundDescription: '別の言葉で検索するか、新しいスペースを作成してください。',
  footerText: 'ノートを別のスペースに移すには、ノートの一覧で右クリックします。',
  defaultBadge: '既定',
  selectedSpace: '現在',
  fileCount: 'ノート：{{count}} 件',
  defaultWorkspaceDescription: '常にあるスペースです。ほかのスペースを削除すると、そのノートはここに移ります。',
  noDescription: '説明なし',
  spaceName: '名前',
  spaceDescription: '説明',
  workspaceNameLabel: 'スペースの名前や用途を変更します。',
  workspaceNamePlaceholder: 'インタビュー',
  descriptionPlaceholder: 'このスペースに入れるもの',
  spaceNameRequired: 'スペースの名前を入力してください。',
  spaceNameTooLong: '名前は 20 文字までです。',
  spaceNameExists: '同じ名前のスペースがあります。',
  spaceDescriptionTooLong: '説明は 50 文字までです。',
  confirmDelete: 'このスペースを削除しますか？',
  confirmDeleteMessage: 'ノートは削除されず、既定のスペースに移動します。フォルダーの監視は一時停止します。',
}
