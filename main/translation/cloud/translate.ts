import { I18nKey } from '@shared/i18n/keys'
import {
  isApiKeyRequiredService,
  type LanguageRole,
  normalizeTranslationLanguageByService,
  TranslateService,
} from '@shared/translation/services'
import { throwWithI18nKey } from './failures'
import { translateByAzure, translateByDeepL, translateByGoogleCloud, translateByYandex } from './keyed-services'
import { withTranslationTimeout } from './requests'
import { readServiceKey } from './service-keys'
import type { TranslateOptions, TranslateTexts } from './types'
import { translateByBing, translateByGoogle, translateByMicrosoft } from './web-translators'

export type CloudService = Exclude<TranslateService, TranslateService.OpusMT>

const DEFAULT_TIMEOUT_MS = 30_000

interface Client {
  translate: TranslateTexts
  /** Google's two take the codes of their own table as they are. */
  isVerbatim?: boolean
  /** DeepL and Yandex write a source language in another way than a target. */
  sourceRole?: LanguageRole
}

const CLIENTS: Record<CloudService, Client> = {
  [TranslateService.Google]: { translate: translateByGoogle, isVerbatim: true },
  [TranslateService.GoogleCloud]: { translate: translateByGoogleCloud, isVerbatim: true },
  [TranslateService.DeepL]: { translate: translateByDeepL, sourceRole: 'source' },
  [TranslateService.Yandex]: { translate: translateByYandex, sourceRole: 'source' },
  [TranslateService.Bing]: { translate: translateByBing },
  [TranslateService.Microsoft]: { translate: translateByMicrosoft },
  [TranslateService.MicrosoftAzure]: { translate: translateByAzure },
}

export interface CloudOptions extends Partial<TranslateOptions> {
  /** Without anything arriving. */
  timeoutMs?: number
  signal?: AbortSignal
}

/** A service that we do not know is taken for Google's. */
export const toCloudService = (service: string): CloudService =>
  Object.hasOwn(CLIENTS, service) ? (service as CloudService) : TranslateService.Google

/** One translation for each text, in their order. A key that is given counts before the stored one. */
export async function translateByCloud(
  service: CloudService,
  texts: string[],
  { to = '', from, timeoutMs = DEFAULT_TIMEOUT_MS, mayBeEmpty, signal, ...options }: CloudOptions,
): Promise<string[]> {
  const needsKey = isApiKeyRequiredService(service)
  const apiKey = needsKey ? options.apiKey?.trim() || (await readServiceKey(service)) : ''
  const folderId = options.folderId?.trim()
  if (needsKey && !apiKey) throw new Error(I18nKey.translation.errors.apiKeyMissing)
  if (service === TranslateService.Yandex && !folderId) throw new Error(I18nKey.translation.errors.folderIdMissing)

  const { translate, isVerbatim, sourceRole } = CLIENTS[service]
  const languages = isVerbatim
    ? { to, from }
    : {
        to: normalizeTranslationLanguageByService(service, to),
        from: normalizeTranslationLanguageByService(service, from, sourceRole),
      }
  try {
    const answers = await withTranslationTimeout(
      (ending) => translate(texts, { ...options, ...languages, apiKey, folderId, mayBeEmpty }, ending),
      timeoutMs,
      signal,
    )
    const isEmpty = !mayBeEmpty && service !== TranslateService.Google && answers.every((text) => !text)
    // With one more or less, nobody knows which belongs to which text.
    if (isEmpty || answers.length !== texts.length) throw new Error(I18nKey.translation.status.error)
    return answers
  } catch (error) {
    return throwWithI18nKey(apiKey ? withoutSecret(error, apiKey) : error, needsKey)
  }
}

/** A service may repeat the key in its refusal, which ends up in the log. */
function withoutSecret(error: unknown, secret: string): unknown {
  if (!(error instanceof Error) || !error.message.includes(secret)) return error
  return new Error(error.message.replaceAll(secret, '[REDACTED]'), { cause: error.cause })
}
