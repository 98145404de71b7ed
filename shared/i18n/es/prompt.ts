/*
 * Supplies the Spanish texts for a category field and for renaming a note.
 */
import type { Translated } from '../locale-module'

export const prompt: Translated<'prompt'> = {
  fields: {
    category: 'Categoría',
  },
  editTitle: {
    title: 'Cambiar el nombre de la nota',
    placeholder: 'Nombre de la nota',
  },
}
