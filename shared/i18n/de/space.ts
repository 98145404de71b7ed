/*
 * Provides the German texts for spaces, which keep the notes of one project or topic together.
 * They cover choosing, creating, editing and deleting a space, moving a note into one, and the
 * questions asked when a switch meets unfinished work.
 */
import type { Translated } from '../locale-module'

/**
 * The two switchConfirm cases differ in consequence. Links in progress must finish or be cancelled
 * before the switch, whereas files from watched folders may be stopped by it and start from the
 * beginning on return. The limits of 20 characters for a name and 50 for a description are written
 * into the text and not filled in, so they have to be changed by hand whenever the limits change.
 * confirmDeleteMessage and defaultWorkspaceDescription both say that notes of a deleted space move
 * to the default one.
 */
export const space: Translated<'space'> = {
  messages: {
    switchFailed: 'Der Bereich konnte nicht gewechselt werden. Bitte versuchen Sie es erneut.',
    moveToSpaceSuccess: 'Nach {{spaceName}} verschoben',
    saveFailed: 'Der Bereich konnte nicht gespeichert werden. Bitte versuchen Sie es erneut.',
    removeFailed: 'Der Bereich konnte nicht gelöscht werden. Bitte versuchen Sie es erneut.',
  },
  switchConfirm: {
    linkBlockedTitle: 'Links werden noch transkribiert',
    linkBlockedBody:
      'Links dieses Bereichs, die noch in Arbeit sind: {{count}}. Lassen Sie sie fertig werden oder brechen Sie sie ab, bevor Sie den Bereich wechseln.',
    goHandleLinkTasks: 'Links anzeigen',
    watchBlockedTitle: 'Dateien werden noch transkribiert',
    watchBlockedBody:
      'Dateien aus den überwachten Ordnern dieses Bereichs, die gerade transkribiert werden: {{count}}. Ein Wechsel des Bereichs stoppt sie. Wenn Sie zurückkommen, beginnen sie von vorn.',
    stopAndSwitch: 'Stoppen und wechseln',
    stayInCurrentSpace: 'Hier bleiben',
  },
  workspace: 'Bereich',
  defaultWorkspace: 'Standardbereich',
  actions: {
    moveToSpace: 'In Bereich verschieben',
  },
  selectWorkspace: 'Bereich wählen',
  dialogSubtitle:
    'Ein Bereich hält die Notizen zu einem Projekt oder Thema zusammen. Seine überwachten Ordner ruhen, solange Sie in einem anderen sind.',
  createNewSpace: 'Neuer Bereich',
  editSpace: 'Bereich bearbeiten',
  addSpace: 'Bereich anlegen',
  searchSpaces: 'Bereiche suchen',
  noSpacesFound: 'Kein passender Bereich',
  noSpacesFoundDescription: 'Versuchen Sie ein anderes Wort oder legen Sie einen neuen Bereich an.',
  footerText:
    'Um eine Notiz in einen anderen Bereich zu verschieben, klicken Sie sie in der Notizliste mit der rechten Maustaste an.',
  defaultBadge: 'Standard',
  selectedSpace: 'Aktuell',
  fileCount: 'Notizen: {{count}}',
  defaultWorkspaceDescription: 'Immer da. Nimmt auch die Notizen gelöschter Bereiche auf.',
  noDescription: 'Keine Beschreibung',
  spaceName: 'Name',
  spaceDescription: 'Beschreibung',
  workspaceNameLabel: 'Ändern Sie, wie dieser Bereich heißt oder wofür er da ist.',
  workspaceNamePlaceholder: 'Interviews',
  descriptionPlaceholder: 'Was gehört in diesen Bereich?',
  spaceNameRequired: 'Geben Sie dem Bereich einen Namen.',
  spaceNameTooLong: 'Der Name darf höchstens 20 Zeichen haben.',
  spaceNameExists: 'Ein anderer Bereich heißt schon so.',
  spaceDescriptionTooLong: 'Die Beschreibung darf höchstens 50 Zeichen haben.',
  confirmDelete: 'Diesen Bereich löschen?',
  confirmDeleteMessage:
    'Seine Notizen bleiben: Sie kommen in den Standardbereich. Seine überwachten Ordner werden pausiert.',
}
