/*
 * Supplies French texts for a category field and for renaming a note.
 */
import type { Translated } from '../locale-module'

export const prompt: Translated<'prompt'> = {
  fields: {
    category: 'Catégorie',
  },
  editTitle: {
    title: 'Renommer la note',
    placeholder: 'Nom de la note',
  },
}
