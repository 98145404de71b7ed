import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import { extractErrorMessage } from './whisper/runner-output'

/** How an engine, which can only write text, says it. */
const NO_ROOM = /\b(ENOSPC|EDQUOT)\b|no space left on device/i

/** The translation key of a cause that the user can do something about. `log` is what the engine said about itself. */
export function keyOfFailure(error: unknown, log = ''): string | undefined {
  const causes = [tryGetErrorMessage(error), extractErrorMessage(log)]
  if (isDiskFull(error) || causes.some((cause) => NO_ROOM.test(cause))) return I18nKey.error.diskFull
  return causes.some((cause) => /^model file/i.test(cause)) ? I18nKey.error.invalidModel : undefined
}
