import { keyOfFailure } from '@main/engines/failure-key'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** How the capture engine says at the start that there is no sound server. */
const NO_SOUND = /^capture startup error.*"sound_server_lost"/

/** A translation key where the cause is one that the user can do something about, else the engine's own words. */
export function wordLiveFailure(error: unknown, startLog = ''): string {
  const message = tryGetErrorMessage(error)
  if (NO_SOUND.test(message)) return I18nKey.recording.errors.noComputerSound
  return keyOfFailure(error, startLog) ?? message
}
