/*
 * Supplies the Spanish texts of a file and folder chooser. Its type comes from the English file
 * chooser module, and index.ts does not gather it into the translation object.
 */
import type { FileChooserTexts } from '../en/file-chooser'

/**
 * The keys file, folder and save hold action labels, so file reads "Abrir" and not the noun for a
 * file.
 */
export const fileChooser: FileChooserTexts = {
  file: 'Abrir',
  folder: 'Elegir carpeta',
  save: 'Guardar',
  cancel: 'Cancelar',
  replace: 'Reemplazar',
  replaceQuestion: 'Ya existe un archivo con este nombre.',
  newFolder: 'Nueva carpeta',
  typeFolderName: 'Escribe primero el nombre de la nueva carpeta.',
  up: 'Carpeta superior',
  name: 'Nombre o ruta',
  contents: 'Contenido de la carpeta',
  fileType: 'Tipo de archivo',
  notFound: 'No se encontró el archivo o la carpeta.',
  cannotOpen: 'No se puede abrir esta carpeta.',
  cannotCreate: 'No se pudo crear la carpeta.',
}
