import { en } from './en'

type KeyTree<Texts, Prefix extends string = ''> = {
  readonly [Name in keyof Texts & string]: Texts[Name] extends string
    ? `${Prefix}${Name}`
    : KeyTree<Texts[Name], `${Prefix}${Name}.`>
}

function keysOf(texts: object, prefix: string): object {
  return Object.fromEntries(
    Object.entries(texts).map(([name, value]) => [
      name,
      typeof value === 'string' ? prefix + name : keysOf(value, `${prefix}${name}.`),
    ]),
  )
}

/** Every leaf is its own path: `I18nKey.common.cancel` is "common.cancel". */
export const I18nKey = keysOf(en, '') as KeyTree<typeof en>

export const I18N_NAMESPACES = Object.keys(en)
