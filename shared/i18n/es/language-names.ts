/*
 * Supplies Spanish names for four language codes, with the script in brackets where it matters.
 */
import type { Translated } from '../locale-module'

export const languageNames: Translated<'languageNames'> = {
  emj: 'Emoji',
  kazlat: 'Kazajo (latino)',
  mrj: 'Mari occidental',
  uzbcyr: 'Uzbeko (cirílico)',
}
