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

/** What to record on the task for a failure of any kind. */
export function toTaskError(failure: unknown, stage: LinkErrorStage): LinkTaskError {
  if (failure instanceof LinkTaskFailure) return failure.taskError
  const type = LinkTranscriptionErrorType.Unknown
  const details = tryGetErrorMessage(failure)
  return createTaskError({ type, stage, details, message: resolveYtDlpErrorMessageKey(details, type) })
}
