/*
 * Runs one table row per service and role, and compares each code with the spelling that service
 * should get. Some codes differ in letter case from the alias keys, and others, such as "fr-CA",
 * have no alias and must pass through.
 */
import { expect, test } from 'vitest'
import { normalizeTranslationLanguageByService, TranslateService } from './services'

test.each([
  [TranslateService.DeepL, 'target', { 'en-gb': 'EN-GB', 'zh-Hans': 'ZH', de: 'DE', auto: 'AUTO' }],
  [TranslateService.DeepL, 'source', { 'en-us': 'EN', 'pt-pt': 'PT', auto: 'auto' }],
  [TranslateService.Bing, 'target', { auto: 'auto-detect', 'ZH-CN': 'zh-Hans', 'fr-CA': 'fr-CA' }],
  [TranslateService.MicrosoftAzure, 'target', { auto: 'auto', 'zh-tw': 'zh-Hant' }],
  [TranslateService.Google, 'target', { 'zh-hans': 'zh-CN', en: 'en' }],
  [TranslateService.Yandex, 'target', { 'zh-TW': 'zh', 'PT-br': 'pt-BR', kk: 'kk' }],
  [TranslateService.OpusMT, 'target', { ' en ': 'en', '  ': '' }],
] as const)('%s takes %s languages in its own form', (service, role, codes) => {
  for (const [code, expected] of Object.entries(codes)) {
    expect(normalizeTranslationLanguageByService(service, code, role)).toBe(expected)
  }
  // Undefined stays undefined, whereas the blank text in the OpusMT row becomes an empty string.
  expect(normalizeTranslationLanguageByService(service, undefined, role)).toBeUndefined()
})
