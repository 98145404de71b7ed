/*
 * French labels and messages for a file dialog that opens files, picks folders and saves.
 */
import type { FileChooserTexts } from '../en/file-chooser'

/**
 * Typed from the English texts instead of Translated; being a type-only import, it loads nothing
 * at run time.
 */
export const fileChooser: FileChooserTexts = {
  file: 'Ouvrir',
  folder: 'Choisir le dossier',
  save: 'Enregistrer',
  cancel: 'Annuler',
  replace: 'Remplacer',
  replaceQuestion: 'Un fichier porte déjà ce nom.',
  newFolder: 'Nouveau dossier',
  typeFolderName: 'Saisissez d’abord le nom du nouveau dossier.',
  up: 'Dossier parent',
  name: 'Nom ou chemin',
  contents: 'Contenu du dossier',
  fileType: 'Type de fichier',
  notFound: 'Ce fichier ou dossier est introuvable.',
  cannotOpen: 'Impossible d’ouvrir ce dossier.',
  cannotCreate: 'Impossible de créer le dossier.',
}
