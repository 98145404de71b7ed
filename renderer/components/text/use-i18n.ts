import i18next, { type TFunction } from 'i18next'
import { type ReactNode, useCallback } from 'react'
import { useTranslation } from 'react-i18next'

export type Placeholders = Record<string, unknown>
export type Translate = (key: string, options?: Placeholders) => string

/** File names and messages come through here too, so whatever names no text must come back untouched. */
function lookUp(t: TFunction, key: string): string {
  const text: unknown = t(key, { defaultValue: key, nsSeparator: false, returnObjects: true, skipInterpolation: true })
  return typeof text === 'string' ? text : key
}

/** In one pass, so that nothing in a value, be it "$&" or "{name}", means anything. */
function fill(text: string, options: Placeholders = {}): string {
  return text.replace(/\{\{\w+\}\}|\{\w+\}/g, (placeholder) => {
    const name = placeholder.replace(/[{}]/g, '')
    return Object.hasOwn(options, name) ? String(options[name]) : placeholder
  })
}

/** For code outside components: the language is the one of the moment of the call. */
export const i18nT: Translate = (key, options) => fill(lookUp(i18next.t, key), options)

/** The function changes with the language and only then. */
export function useI18n(): Translate {
  const { t } = useTranslation()
  return useCallback((key, options) => fill(lookUp(t, key), options), [t])
}

export function translateNode(t: Translate, node: ReactNode): ReactNode {
  return typeof node === 'string' ? t(node) : node
}
