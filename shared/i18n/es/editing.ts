/*
 * Supplies the Spanish labels of the text editing controls: toolbar, headings, inline formats,
 * blocks, links and images.
 */
import type { Translated } from '../locale-module'

/**
 * Two entries are named code: the one under format marks a run of text ("Código"), the one under
 * block makes a separate block ("Bloque de código"), so their wording has to stay distinct.
 */
export const editing: Translated<'editing'> = {
  toolbar: 'Formato',
  style: { heading1: 'Título grande', heading2: 'Título mediano', heading3: 'Título pequeño' },
  format: {
    bold: 'Negrita',
    italic: 'Cursiva',
    underline: 'Subrayado',
    strike: 'Tachado',
    code: 'Código',
    clear: 'Borrar el formato',
  },
  block: {
    bulletList: 'Lista con viñetas',
    orderedList: 'Lista numerada',
    quote: 'Cita',
    code: 'Bloque de código',
    divider: 'Línea divisoria',
  },
  link: {
    add: 'Añadir un enlace',
    address: 'Dirección web o de correo',
    invalid: 'No es una dirección web ni de correo.',
    open: 'Abrir el enlace',
    edit: 'Cambiar la dirección',
    remove: 'Quitar el enlace',
  },
  image: {
    add: 'Añadir una imagen',
    label: 'Imagen',
    filter: 'Imágenes',
    remove: 'Quitar la imagen',
    unreadable: 'No se pudo leer esta imagen.',
  },
}
