import type { backend } from '@shared/i18n/en/backend'
import type { menu } from '@shared/i18n/en/menu'

/** The English records give the shape, so a language that lacks or adds a key does not compile. */
export type MenuTexts = typeof menu
export type BackendTexts = typeof backend
