import { keyOfFailure, waitsForOf } from '@main/engines/failure-key'
import { I18nKey } from '@shared/i18n/keys'
import {
  createTaskError,
  type LinkErrorStage,
  type LinkTaskError,
  LinkTranscriptionErrorType,
} from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { resolveYtDlpErrorMessageKey } from './downloader/errors'

/** A failure that already knows what to tell the user. */
export class LinkTaskFailure extends Error {
  constructor(readonly taskError: LinkTaskError) {
    super(taskError.message)
  }
}

const { audioNotAvailable } = I18nKey.linkTranscription.errorMessages

/** What to record on the task for a failure of any kind. */
export function toTaskError(failure: unknown, stage: LinkErrorStage): LinkTaskError {
  if (failure instanceof LinkTaskFailure) return failure.taskError
  const type = LinkTranscriptionErrorType.Unknown
  const details = tryGetErrorMessage(failure)
  const message = resolveYtDlpErrorMessageKey(details, type)
  if (stage !== 'transcription') return createTaskError({ type, stage, details, message })
  // What else may go wrong with a file has other reasons once it is here.
  const told = message === audioNotAvailable ? message : keyOfFailure(failure)
  return createTaskError({ type, stage, details, message: told, waitsFor: waitsForOf(failure) })
}
