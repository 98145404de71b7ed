import { OBS_LOGGER } from '@renderer/services/log'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

const SAID_AS_IT_IS: unknown[] = [I18nKey.error.diskFull, I18nKey.warning.taskInRunning]

/** The cause goes to the log. The user hears only that it failed, unless trying again would not help. */
export function reportFailure(event: string, message: string, thrown: unknown, show?: () => unknown): void {
  const error = tryGetErrorMessage(thrown)
  OBS_LOGGER.error({ event, message, extra: { error } })
  const isSaid = SAID_AS_IT_IS.includes(error)
  if (isSaid || !show) sendWarning(isSaid ? error : I18nKey.error.pleaseTryAgain)
  else show()
}
