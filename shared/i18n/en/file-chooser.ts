/**
 * Labels and error messages for a dialog that opens files, picks folders and saves, held in one
 * flat object that also gives `FileChooserTexts` its shape.
 */
export const fileChooser = {
  file: 'Open',
  folder: 'Choose folder',
  save: 'Save',
  cancel: 'Cancel',
  replace: 'Replace',
  replaceQuestion: 'A file of this name exists already.',
  newFolder: 'New folder',
  typeFolderName: 'Type the name of the new folder first.',
  up: 'Parent folder',
  name: 'Name or path',
  contents: 'Folder contents',
  fileType: 'File type',
  notFound: 'This file or folder was not found.',
  cannotOpen: 'This folder cannot be opened.',
  cannotCreate: 'The folder could not be created.',
}

/**
 * Without `as const` each value has the type `string`, so a translation fits this type as long as
 * it has the same keys.
 */
export type FileChooserTexts = typeof fileChooser
