import { backend, menu } from '@shared/i18n/menu/fr'
import { Language } from '@shared/types/enums'

export const locale = Language.French

export const translation = { backend, menu }
