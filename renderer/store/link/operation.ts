/*
 * Wraps one asynchronous step of the link store in a logged operation and passes its result or its
 * error on to the caller.
 */
import { observeOperation } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Fields } from '@shared/log/logger'
import type { OperationCollector } from '@shared/log/observe'

export interface LinkOperation {
  /** Without the "link-transcription." that all of them begin with. */
  event: string
  worked: string
  failed: string
  context?: Fields
}

/** One logged step. A failure is logged, and reaches the caller. */
export function runLinkOperation<Result>(
  { event, worked, failed, context }: LinkOperation,
  work: (operation: OperationCollector) => Promise<Result>,
): Promise<Result> {
  return observeOperation({
    event: `link-transcription.${event}`,
    context,
    handler: async (operation) => {
      try {
        const result = await work(operation)
        // Work that has already ended the operation keeps its own outcome. `startTranscription`
        // relies on this when it reports a late failure but still resolves.
        if (!operation.getEvent().status) operation.end({ status: 'success', message: worked })
        return result
      } catch (error) {
        operation.end({ status: 'fail', message: failed, extra: { error: tryGetErrorMessage(error) } })
        // Thrown again after logging, so callers still have to handle the rejection.
        throw error
      }
    },
  })
}
