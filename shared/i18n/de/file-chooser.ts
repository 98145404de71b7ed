/*
 * Gives the German texts of a file chooser, typed directly by the English one instead of through
 * Translated.
 */
import type { FileChooserTexts } from '../en/file-chooser'

/**
 * replaceQuestion states a fact and asks nothing, so the labels replace and cancel have to make
 * the choice clear.
 */
export const fileChooser: FileChooserTexts = {
  file: 'Öffnen',
  folder: 'Ordner wählen',
  save: 'Speichern',
  cancel: 'Abbrechen',
  replace: 'Ersetzen',
  replaceQuestion: 'Eine Datei mit diesem Namen gibt es schon.',
  newFolder: 'Neuer Ordner',
  typeFolderName: 'Zuerst den Namen des neuen Ordners eingeben.',
  up: 'Übergeordneter Ordner',
  name: 'Name oder Pfad',
  contents: 'Ordnerinhalt',
  fileType: 'Dateityp',
  notFound: 'Datei oder Ordner nicht gefunden.',
  cannotOpen: 'Dieser Ordner lässt sich nicht öffnen.',
  cannotCreate: 'Der Ordner konnte nicht angelegt werden.',
}
