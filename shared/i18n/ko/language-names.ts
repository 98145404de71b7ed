/*
 * Korean names for four language codes.
 */
import type { Translated } from '../locale-module'

/**
 * Two entries add the script in brackets to tell variants apart.
 */
export const languageNames: Translated<'languageNames'> = {
  emj: '이모지',
  kazlat: '카자흐어(로마자)',
  mrj: '서부 마리어',
  uzbcyr: '우즈베크어(키릴 문자)',
}
