/*
 * Holds the Russian labels for a text editor's formatting tools: headings, inline styles, blocks,
 * links and images.
 */
import type { Translated } from '../locale-module'

/**
 * The key code occurs twice with different meanings: format.code marks a stretch of text,
 * block.code a whole block. link.address and link.invalid both name page and e-mail addresses, so
 * they change together if the accepted kinds change.
 */
export const editing: Translated<'editing'> = {
  toolbar: 'Форматирование',
  style: { heading1: 'Большой заголовок', heading2: 'Средний заголовок', heading3: 'Малый заголовок' },
  format: {
    bold: 'Полужирный',
    italic: 'Курсив',
    underline: 'Подчёркнутый',
    strike: 'Зачёркнутый',
    code: 'Код',
    clear: 'Очистить форматирование',
  },
  block: {
    bulletList: 'Маркированный список',
    orderedList: 'Нумерованный список',
    quote: 'Цитата',
    code: 'Блок кода',
    divider: 'Разделитель',
  },
  link: {
    add: 'Добавить ссылку',
    address: 'Адрес страницы или эл. почты',
    invalid: 'Это не адрес страницы или эл. почты.',
    open: 'Открыть ссылку',
    edit: 'Изменить адрес',
    remove: 'Убрать ссылку',
  },
  image: {
    add: 'Добавить изображение',
    label: 'Изображение',
    filter: 'Изображения',
    remove: 'Убрать изображение',
    unreadable: 'Не удалось прочитать это изображение.',
  },
}
