import { OBS_LOGGER } from '@renderer/services/log'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

const askToTryAgain = (): unknown => sendWarning(I18nKey.error.pleaseTryAgain)

/** The cause goes to the log; the user hears only that it failed. */
export function reportFailure(event: string, message: string, error: unknown, show = askToTryAgain): void {
  OBS_LOGGER.error({ event, message, extra: { error: tryGetErrorMessage(error) } })
  show()
}
