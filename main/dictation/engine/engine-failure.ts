import { keyOfLiveFailure } from '@main/live/failure-words'
import { I18nKey } from '@shared/i18n/keys'

/** An engine's own words are for the log. The answer's message is a translation key. */
export const wordEngineFailure = (error: unknown) =>
  new Error(keyOfLiveFailure(error) ?? I18nKey.dictation.errors.engineStopped, { cause: error })
