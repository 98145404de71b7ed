/*
 * Names the Chinese locale and passes on its shared menu and backend texts.
 */
import { backend, menu } from '@shared/i18n/menu/zh'
import { Language } from '@shared/types/enums'

export const locale = Language.Chinese

export const translation = { backend, menu }
