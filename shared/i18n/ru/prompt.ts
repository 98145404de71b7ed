/*
 * Russian texts for a category field and for renaming a note.
 */
import type { Translated } from '../locale-module'

export const prompt: Translated<'prompt'> = {
  fields: {
    category: 'Категория',
  },
  editTitle: {
    title: 'Переименовать заметку',
    placeholder: 'Название заметки',
  },
}
