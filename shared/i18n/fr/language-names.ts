/*
 * French names for four language codes, with script where it matters.
 */
import type { Translated } from '../locale-module'

export const languageNames: Translated<'languageNames'> = {
  emj: 'Emoji',
  kazlat: 'Kazakh (latin)',
  mrj: 'Mari occidental',
  uzbcyr: 'Ouzbek (cyrillique)',
}
