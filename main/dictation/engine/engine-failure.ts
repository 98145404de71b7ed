import { wordLiveFailure } from '@main/live/failure-words'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'

/** An engine's own words are for the log. The answer's message is a translation key. */
export function wordEngineFailure(error: unknown): Error {
  const key = extractI18nKeyFromMessage(wordLiveFailure(error)) ?? I18nKey.dictation.errors.engineStopped
  return new Error(key, { cause: error })
}
