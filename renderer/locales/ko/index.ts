/*
 * Names the Korean locale and passes on its shared menu and backend texts.
 */
import { backend, menu } from '@shared/i18n/menu/ko'
import { Language } from '@shared/types/enums'

export const locale = Language.Korean

export const translation = { backend, menu }
