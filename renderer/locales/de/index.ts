/*
 * Pairs the German language value with its shared `backend` and `menu` texts.
 */
import { backend, menu } from '@shared/i18n/menu/de'
import { Language } from '@shared/types/enums'

export const locale = Language.German

export const translation = { backend, menu }
