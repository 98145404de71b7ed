/*
 * German labels for a category field and for renaming a note.
 */
import type { Translated } from '../locale-module'

export const prompt: Translated<'prompt'> = {
  fields: {
    category: 'Kategorie',
  },
  editTitle: {
    title: 'Notiz umbenennen',
    placeholder: 'Name der Notiz',
  },
}
