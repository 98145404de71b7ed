/*
 * Maps four language codes to Russian names, noting the script for two.
 */
import type { Translated } from '../locale-module'

export const languageNames: Translated<'languageNames'> = {
  emj: 'Эмодзи',
  kazlat: 'Казахский (латиница)',
  mrj: 'Горномарийский',
  uzbcyr: 'Узбекский (кириллица)',
}
