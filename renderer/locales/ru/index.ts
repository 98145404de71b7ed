/*
 * Names the Russian locale and passes on its shared menu and backend texts.
 */
import { backend, menu } from '@shared/i18n/menu/ru'
import { Language } from '@shared/types/enums'

export const locale = Language.Russian

export const translation = { backend, menu }
