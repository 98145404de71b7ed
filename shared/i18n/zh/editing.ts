/*
 * Chinese words for the formatting tools of the text editor.
 */
import type { Translated } from '../locale-module'

/**
 * The key code occurs twice with different meanings: under format it is code within a line, under
 * block a whole block of code. Links may be web or mail addresses.
 */
export const editing: Translated<'editing'> = {
  toolbar: '格式',
  style: { heading1: '大标题', heading2: '中标题', heading3: '小标题' },
  format: {
    bold: '粗体',
    italic: '斜体',
    underline: '下划线',
    strike: '删除线',
    code: '代码',
    clear: '清除格式',
  },
  block: {
    bulletList: '无序列表',
    orderedList: '有序列表',
    quote: '引用',
    code: '代码块',
    divider: '分隔线',
  },
  link: {
    add: '添加链接',
    address: '网址或邮箱地址',
    invalid: '这不是网址或邮箱地址。',
    open: '打开链接',
    edit: '修改地址',
    remove: '移除链接',
  },
  image: {
    add: '添加图片',
    label: '图片',
    filter: '图片',
    remove: '移除图片',
    unreadable: '无法读取此图片。',
  },
}
