/*
 * Pairs the English language value with the shared English texts.
 */
import { Language } from '@shared/types/enums'

export { en as translation } from '@shared/i18n/en'

export const locale = Language.English
