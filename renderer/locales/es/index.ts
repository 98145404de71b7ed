/*
 * Pairs the Spanish language value with its shared `backend` and `menu` texts.
 */
import { backend, menu } from '@shared/i18n/menu/es'
import { Language } from '@shared/types/enums'

export const locale = Language.Spanish

export const translation = { backend, menu }
