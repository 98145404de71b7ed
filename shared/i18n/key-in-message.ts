import { I18N_NAMESPACES, I18nKey } from './keys'

const I18N_KEY_PATTERN = new RegExp(`\\b(?:${I18N_NAMESPACES.join('|')})\\.[\\w.-]+\\b`, 'g')

export function isI18nKey(text: string): boolean {
  return text.split('.').reduce<unknown>((group, name) => Object(group)[name], I18nKey) === text
}

/** The last translation key in a text. A file name that merely looks like one, such as "app.log", is none. */
export function extractI18nKeyFromMessage(message: string): string | undefined {
  return message.match(I18N_KEY_PATTERN)?.findLast(isI18nKey)
}
