/*
 * Japanese labels for a text editor's formatting toolbar, covering headings, inline styles,
 * blocks, links and images.
 */
import type { Translated } from '../locale-module'

/**
 * format.code marks characters within a line, while block.code is a whole code block, so their
 * labels differ. link.remove takes the link off and is worded 解除, not 削除, since the text itself
 * remains. link.invalid accepts web and mail addresses alike.
 */
export const editing: Translated<'editing'> = {
  toolbar: '書式',
  style: { heading1: '大見出し', heading2: '中見出し', heading3: '小見出し' },
  format: {
    bold: '太字',
    italic: '斜体',
    underline: '下線',
    strike: '取り消し線',
    code: 'コード',
    clear: '書式をクリア',
  },
  block: {
    bulletList: '箇条書き',
    orderedList: '番号付きリスト',
    quote: '引用',
    code: 'コードブロック',
    divider: '区切り線',
  },
  link: {
    add: 'リンクを追加',
    address: 'ウェブまたはメールのアドレス',
    invalid: 'ウェブまたはメールのアドレスではありません。',
    open: 'リンクを開く',
    edit: 'アドレスを変更',
    remove: 'リンクを解除',
  },
  image: {
    add: '画像を追加',
    label: '画像',
    filter: '画像',
    remove: '画像を削除',
    unreadable: 'この画像を読み込めませんでした。',
  },
}
