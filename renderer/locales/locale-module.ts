import type { en } from '@shared/i18n/en'
import type { Language } from '@shared/types/enums'

type Subset<Tree> = { [Name in keyof Tree]?: Tree[Name] extends string ? string : Subset<Tree[Name]> }

/** One group of texts in another language. A text that is missing shows in English; an unknown key doesn't compile. */
export type Translated<Group extends keyof typeof en> = Subset<(typeof en)[Group]>

export interface LocaleModule {
  locale: Language
  translation: Subset<typeof en>
}
