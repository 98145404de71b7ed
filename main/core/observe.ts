import { type Operation, observeOperation as observe } from '@shared/log/observe'
import { OBS_LOGGER } from './logger'

export type { OperationCollector } from '@shared/log/observe'

/** Runs one step of work as a span of the current trace, or as a new trace; errors pass through unchanged. */
export function observeOperation<Result>(operation: Operation<Result>): Promise<Result> {
  return observe({ logger: OBS_LOGGER, ...operation })
}
