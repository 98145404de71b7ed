import { generatePathKey } from '@shared/utils/path-key'
import { en } from './en'

type KeyTree<Texts, Prefix extends string = ''> = {
  readonly [Name in keyof Texts & string]: Texts[Name] extends string
    ? `${Prefix}${Name}`
    : KeyTree<Texts[Name], `${Prefix}${Name}.`>
}

/** Every leaf is its own path: `I18nKey.common.cancel` is "common.cancel". */
export const I18nKey = generatePathKey(en) as KeyTree<typeof en>

export const I18N_NAMESPACES = Object.keys(en)
