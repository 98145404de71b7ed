/*
 * Names four language codes in German.
 */
import type { Translated } from '../locale-module'

/**
 * Brackets give the script where the language name alone would be ambiguous.
 */
export const languageNames: Translated<'languageNames'> = {
  emj: 'Emoji',
  kazlat: 'Kasachisch (lateinisch)',
  mrj: 'Bergmari',
  uzbcyr: 'Usbekisch (kyrillisch)',
}
