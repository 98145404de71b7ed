/*
 * Chinese words for renaming a note and for a category field.
 */
import type { Translated } from '../locale-module'

export const prompt: Translated<'prompt'> = {
  fields: {
    category: '分类',
  },
  editTitle: {
    title: '重命名笔记',
    placeholder: '笔记名称',
  },
}
