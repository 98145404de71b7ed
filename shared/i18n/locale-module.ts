import type { en } from '@shared/i18n/en'
import type { Language } from '@shared/types/enums'

type Translation<Tree> = { [Name in keyof Tree]: Tree[Name] extends string ? string : Translation<Tree[Name]> }

/** One group of texts in another language. A missing text does not compile, and neither does an unknown key. */
export type Translated<Group extends keyof typeof en> = Translation<(typeof en)[Group]>

export interface LocaleModule {
  locale: Language
  translation: Translation<typeof en>
}
