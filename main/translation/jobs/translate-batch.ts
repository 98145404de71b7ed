/*
 * Sends one batch of texts to the translator that the request names. OpusMT runs through the local
 * service with a parsed model key; other services go through translateByCloud. Only the local path
 * rewrites its failures here.
 */
import { I18nKey } from '@shared/i18n/keys'
import type { ManualTranslationJobRequest } from '@shared/translation/jobs'
import { parseModelKey } from '@shared/translation/opus-mt'
import { TranslateService } from '@shared/translation/services'
import { isAbortError } from '../cloud/failures'
import { toCloudService, translateByCloud } from '../cloud/translate'
import { describeLocalFailure } from '../local/failures'
import { opusMtTranslationService } from '../local/opus-mt.service'

interface BatchCall {
  texts: string[]
  request: ManualTranslationJobRequest
  signal: AbortSignal
  /**
   * Passed on to the cloud; the local path does not read it.
   */
  isRepeat?: boolean
}

/** One text for each. A failure's message is a translation key. */
export async function translateBatch({ texts, request, signal, isRepeat }: BatchCall): Promise<string[]> {
  if (request.service === TranslateService.OpusMT) return translateLocally({ texts, request, signal })
  return translateByCloud(toCloudService(request.service), texts, {
    to: request.targetLang,
    from: request.sourceLang,
    folderId: request.yandexFolderId,
    region: request.azureTranslatorRegion,
    timeoutMs: request.timeoutMs,
    mayBeEmpty: true,
    isRepeat,
    signal,
  })
}

async function translateLocally({ texts, request, signal }: BatchCall): Promise<string[]> {
  const model = parseModelKey(request.modelKey)
  // Thrown ahead of the try, so describeLocalFailure cannot replace this message.
  if (!model) throw new Error(I18nKey.translation.opusMT.noTranslationModelTip)
  try {
    // Without the await, a rejection would leave the function before the catch sees it.
    return await opusMtTranslationService.translate(model, texts, { signal })
  } catch (error) {
    // An abort keeps its identity, so a caller can still tell it from a failure.
    throw isAbortError(error) ? error : new Error(describeLocalFailure(error), { cause: error })
  }
}
