/*
 * Labels a rich-text toolbar and its link and image controls in German.
 */
import type { Translated } from '../locale-module'

/**
 * Code appears twice on purpose: format.code marks characters within a line, block.code a whole
 * block. Headings are named by size, not by number. link.invalid names the same two address kinds
 * as link.address, so both change together.
 */
export const editing: Translated<'editing'> = {
  toolbar: 'Formatierung',
  style: { heading1: 'Große Überschrift', heading2: 'Mittlere Überschrift', heading3: 'Kleine Überschrift' },
  format: {
    bold: 'Fett',
    italic: 'Kursiv',
    underline: 'Unterstrichen',
    strike: 'Durchgestrichen',
    code: 'Code',
    clear: 'Formatierung entfernen',
  },
  block: {
    bulletList: 'Aufzählung',
    orderedList: 'Nummerierte Liste',
    quote: 'Zitat',
    code: 'Codeblock',
    divider: 'Trennlinie',
  },
  link: {
    add: 'Link hinzufügen',
    address: 'Web- oder E-Mail-Adresse',
    invalid: 'Das ist keine Web- oder E-Mail-Adresse.',
    open: 'Link öffnen',
    edit: 'Adresse ändern',
    remove: 'Link entfernen',
  },
  image: {
    add: 'Bild hinzufügen',
    label: 'Bild',
    filter: 'Bilder',
    remove: 'Bild entfernen',
    unreadable: 'Dieses Bild konnte nicht gelesen werden.',
  },
}
