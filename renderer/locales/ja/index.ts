/*
 * Names the Japanese locale and passes on its shared menu and backend texts.
 */
import { backend, menu } from '@shared/i18n/menu/ja'
import { Language } from '@shared/types/enums'

export const locale = Language.Japanese

export const translation = { backend, menu }
