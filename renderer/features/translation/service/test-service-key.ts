/*
 * Tries the chosen service with one real translation and turns the outcome into a message for a
 * status button. The settings are read from the store at the moment of the call, and a missing key
 * or folder is reported before a request goes out. An answer without visible text counts as a
 * failure, just as a thrown error does.
 */
import type { StatusResult } from '@renderer/components/button/status-button'
import { ipcAction } from '@renderer/ipc/action'
import { useTranslationStore } from '@renderer/store/translation.store'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isApiKeyRequiredService, TranslateService } from '@shared/translation/services'

const { messages, errors, status, test } = I18nKey.translation

const METHODS = {
  [TranslateService.GoogleCloud]: 'googleCloud',
  [TranslateService.DeepL]: 'deepl',
  [TranslateService.Yandex]: 'yandex',
  [TranslateService.MicrosoftAzure]: 'azure',
} as const

/** Spaces and marks that only steer the direction of writing are no answer. */
export const hasVisibleTranslationText = (text: unknown) =>
  typeof text === 'string' && /[^\s\u200B-\u200F\u202A-\u202E\u2060\uFEFF]/.test(text)

/** Translates one text with the stored key of the chosen service. */
export async function testServiceKey(sample: string): Promise<StatusResult> {
  const store = useTranslationStore.getState()
  const { translateService: service, targetLang, yandexFolderId: folderId, azureTranslatorRegion: region } = store
  // The first check also narrows the service to those that METHODS lists; a fingerprint is enough
  // to tell that a key is stored.
  if (!isApiKeyRequiredService(service) || !store.keyFingerprints[service]) {
    return { type: 'error', message: messages.enterApiKey }
  }
  if (service === TranslateService.Yandex && !folderId.trim()) {
    return { type: 'error', message: messages.enterFolderId }
  }
  const from = service === TranslateService.DeepL ? undefined : store.sourceLang
  const timeoutMs = store.translationTimeoutSec * 1000
  try {
    const request = { from, folderId, region, timeoutMs }
    // A blank sample is replaced by "hello", so there is something to translate. One text goes in,
    // so one answer is read.
    const [answer] = await ipcAction.translator[METHODS[service]]([sample.trim() || 'hello'], targetLang, request)
    if (!hasVisibleTranslationText(answer)) return { type: 'error', message: test.error }
    return { type: 'success', message: messages.apiKeyTestSuccess }
  } catch (error) {
    const message = tryGetErrorMessage(error)
    // These two messages are put down to the key. Another message is shown as it came, and an
    // empty one gives way to the general test error.
    const isRefused = message === errors.invalidApiKey || message === status.error
    return { type: 'error', message: isRefused ? messages.apiKeyTestFailed : message || test.error }
  }
}
