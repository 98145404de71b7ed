import { tryGetErrorMessage } from '@shared/log/errors'
import { sendError } from './notification'

/** The one catch at a screen's edge: `work().catch(showFailure)`. */
export const showFailure = (error: unknown): void => void sendError(tryGetErrorMessage(error))
