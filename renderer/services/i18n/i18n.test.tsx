/*
 * Drives the real translator, date library and validator through language changes and checks what
 * they then show. The current language, the saved choice and the loaded bundles outlive a single
 * test, so the switching tests begin by setting their own language. The last test switches nothing
 * and compares texts with the English ones.
 */
import { useConfigStore } from '@renderer/store/config.store'
import { installBridge } from '@renderer/testing/bridge'
import { en } from '@shared/i18n/en'
import { Language } from '@shared/types/enums'
import i18next from 'i18next'
import { expect, test, vi } from 'vitest'
import { changeAppLanguage, chooseInterfaceLanguage, initI18n } from './i18n'
import { loadLanguageResourceBundle, translationLoaders } from './resources'

/** Screens that show dates load after the language. */
async function ago(seconds: number): Promise<string> {
  const { fromNow } = await import('@renderer/utils/date')
  return fromNow(Date.now() - seconds * 1000)
}

test('dates speak our English, also when they are first shown long after the start', async () => {
  await changeAppLanguage('en')
  expect(await ago(5)).toBe('just now')
})

test('texts, dates and the validator start in the saved language, with English behind it', async () => {
  useConfigStore.setState({ language: Language.German })
  // Both calls get the same promise, so the language is loaded and switched once.
  await Promise.all([initI18n(), initI18n()])
  i18next.addResource('en', 'translation', 'onlyEnglish', '{{given}} and {{left}}')
  const { z } = await import('zod')

  expect(i18next.t('common.cancel')).toBe('Abbrechen')
  expect(i18next.t('onlyEnglish', { given: '<b>' })).toBe('<b> and {{left}}')
  expect([await ago(5), await ago(3 * 86_400)]).toEqual(['gerade eben', 'vor 3 Tagen'])
  expect(z.string().safeParse(1).error?.issues[0]?.message).toMatch(/Ungültige Eingabe/)

  // No supported code begins "pt-br", so this goes from German back to English.
  await changeAppLanguage('pt-BR')
  expect([await ago(5), await ago(60), document.documentElement.lang]).toEqual(['just now', 'a minute ago', 'en'])
  // The translator holds `en` itself and no copy, so the key added above has to leave the shared
  // object again.
  Reflect.deleteProperty(en, 'onlyEnglish')
})

test('of two quick changes the last wins, also when it needs no loading', async () => {
  await changeAppLanguage('en')
  // Chinese still has to load while English is at hand. When Chinese arrives, its change number is
  // out of date and it switches nothing.
  await Promise.all([changeAppLanguage('ZH-tw'), changeAppLanguage('en')])
  expect([i18next.language, await ago(5)]).toEqual(['en', 'just now'])
})

test('a language that fails to load leaves the previous one chosen, and is tried again next time', async () => {
  const bridge = installBridge({ 'app.updateMenuLanguage': () => {} })
  await changeAppLanguage('en')
  // Throws once inside the loader. The failed bundle leaves the cache, so the second choice
  // reaches the real loader.
  vi.spyOn(translationLoaders, Language.French).mockImplementationOnce(() => {
    throw new Error('unreadable')
  })
  await expect(chooseInterfaceLanguage(Language.French)).rejects.toThrow('error.failToChangeLanguage')
  expect(useConfigStore.getState().language).toBe('en')
  await chooseInterfaceLanguage(Language.French)
  expect(i18next.t('common.cancel')).toBe('Annuler')
  // French is announced when chosen, English when the store goes back, and French again on the
  // retry.
  expect(bridge.callsTo('app.updateMenuLanguage').flat()).toEqual(['fr', 'en', 'fr'])
})

function flatten(tree: object, prefix = ''): [string, string][] {
  return Object.entries(tree).flatMap(([name, value]) =>
    typeof value === 'string' ? [[prefix + name, value]] : flatten(value, `${prefix}${name}.`),
  )
}

test.each(Object.values(Language))('%s has the placeholders of English, and no empty text', async (language) => {
  // Sorted, because word order differs between languages: "{{b}} of {{a}}" and "{{a}}: {{b}}" both
  // give "{{a}},{{b}}".
  const placeholders = (text = '') => (text.match(/\{\{\w+\}\}|\{\w+\}|%[sd]/g) ?? []).sort().join()
  const english = new Map(flatten(en))
  const texts = new Map(flatten((await loadLanguageResourceBundle(language)).translation))
  expect([...texts].filter(([key, text]) => !text || placeholders(text) !== placeholders(english.get(key)))).toEqual([])
})
