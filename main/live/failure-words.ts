import { faultIn, keyOfFailure, keyOfFault } from '@main/engines/failure-key'
import { REALTIME_SESSION_START_CANCELLED_MESSAGE } from '@shared/constants/live/defaults'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** How the capture engine says at the start that there is no sound server. */
const NO_SOUND = /^capture startup error.*"sound_server_lost"/

/** The translation key of a cause that the user can do something about. */
export function keyOfLiveFailure(error: unknown): string | undefined {
  const message = tryGetErrorMessage(error)
  if (NO_SOUND.test(message)) return I18nKey.recording.errors.noComputerSound
  return keyOfFailure(error) ?? keyOfFault(faultIn(message)) ?? extractI18nKeyFromMessage(message)
}

/** What windows are told. An engine's own words are for the log: they come in any language. */
export function wordLiveFailure(error: unknown): string {
  const message = tryGetErrorMessage(error)
  if (message === REALTIME_SESSION_START_CANCELLED_MESSAGE) return message
  return keyOfLiveFailure(error) ?? I18nKey.notification.runModel.failed
}
