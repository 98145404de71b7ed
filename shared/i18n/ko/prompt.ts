/*
 * Korean labels for a category field and a rename box.
 */
import type { Translated } from '../locale-module'

/**
 * `editTitle` speaks of notes, not of prompts.
 */
export const prompt: Translated<'prompt'> = {
  fields: {
    category: '분류',
  },
  editTitle: {
    title: '노트 이름 바꾸기',
    placeholder: '노트 이름',
  },
}
