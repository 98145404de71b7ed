/*
 * Japanese names for four language codes.
 */
import type { Translated } from '../locale-module'

/**
 * The Kazakh and Uzbek entries give the script in brackets, which sets them apart from the plain
 * language names.
 */
export const languageNames: Translated<'languageNames'> = {
  emj: '絵文字',
  kazlat: 'カザフ語（ラテン文字）',
  mrj: '山地マリ語',
  uzbcyr: 'ウズベク語（キリル文字）',
}
