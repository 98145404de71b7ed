/*
 * Japanese labels for a category field and a rename dialog.
 */
import type { Translated } from '../locale-module'

/**
 * Despite the section's name, editTitle speaks of renaming a note, not a prompt.
 */
export const prompt: Translated<'prompt'> = {
  fields: {
    category: 'カテゴリ',
  },
  editTitle: {
    title: 'ノートの名前を変更',
    placeholder: 'ノートの名前',
  },
}
