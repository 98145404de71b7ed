import { OBS_LOGGER } from '@renderer/services/log'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** The cause goes to the log. The user hears only that it failed, unless trying again would not help. */
export function reportFailure(event: string, message: string, thrown: unknown, show?: () => unknown): void {
  const error = tryGetErrorMessage(thrown)
  OBS_LOGGER.error({ event, message, extra: { error } })
  const { diskFull, pleaseTryAgain } = I18nKey.error
  if (error === diskFull || !show) sendWarning(error === diskFull ? diskFull : pleaseTryAgain)
  else show()
}
