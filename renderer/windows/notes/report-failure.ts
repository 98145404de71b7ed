import { OBS_LOGGER } from '@renderer/services/log'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** The cause goes to the log; the user is asked to try again. */
export function reportFailure(event: string, message: string, error: unknown): void {
  OBS_LOGGER.error({ event, message, extra: { error: tryGetErrorMessage(error) } })
  sendWarning(I18nKey.error.pleaseTryAgain)
}
