import { normalizeError } from './errors'
import { createTraceId, type Fields, type Logger, type OperationStatus } from './logger'
import { getAggregatedStatus, outputTraceTree, type TraceGroup, type TraceSpan } from './trace'

export interface OperationCollector {
  addMessage(message: string): void
  addContext(fields: Fields): void
  addExtra(fields: Fields): void
  setStatus(status: OperationStatus): void
  /** Does not stop the handler; the last status set wins. */
  end(outcome: { status?: OperationStatus; message?: string; context?: Fields; extra?: Fields }): void
  getEvent(): { status?: OperationStatus; message?: string }
}

export interface Operation<Result> {
  event: string
  context?: Fields
  traceId?: string
  /** Begins a trace of its own, for work that outlives whoever started it. */
  escape?: boolean
  handler: (collector: OperationCollector) => Result | Promise<Result>
}

export interface TraceContext {
  traceId: string
  spanId: string
}

interface TraceStore {
  getStore(): TraceContext | undefined
  run<Result>(context: TraceContext, work: () => Result): Result
}

/** The traces whose root is still running. */
const spanRegistry = new Map<string, TraceGroup>()

export const WideEventManager = {
  /** Only the main process has one. Without it every operation is a trace of its own. */
  asyncLocalStorage: undefined as TraceStore | undefined,
  scope: 'APP',
  getCurrentTraceId: (): string | undefined => WideEventManager.asyncLocalStorage?.getStore()?.traceId,
  getCurrentSpanId: (): string | undefined => WideEventManager.asyncLocalStorage?.getStore()?.spanId,
  clearAllSpans: () => spanRegistry.clear(),
}

function createCollector(span: TraceSpan, outcome: { status?: OperationStatus }): OperationCollector {
  const end: OperationCollector['end'] = ({ status, message, context, extra }) => {
    outcome.status = status ?? outcome.status
    if (message) span.messages.push(message)
    Object.assign(span.keyValues, context)
    Object.assign(span.extraValues, extra)
  }
  return {
    end,
    addMessage: (message) => end({ message }),
    addContext: (context) => end({ context }),
    addExtra: (extra) => end({ extra }),
    setStatus: (status) => end({ status }),
    getEvent: () => ({ status: outcome.status, message: span.messages.at(-1) }),
  }
}

/**
 * Runs the handler as a span. Operations that it starts become its children, and one record is written when the
 * root ends. Work that goes on after its root has ended begins a new trace, so that its failure is still logged.
 */
export async function observeOperation<Result>(operation: Operation<Result> & { logger: Logger }): Promise<Result> {
  const startedAt = Date.now()
  const store = WideEventManager.asyncLocalStorage
  const outer = operation.escape ? undefined : store?.getStore()
  const outerGroup = outer && spanRegistry.get(outer.traceId)
  const parent = outer && outerGroup?.get(outer.spanId)
  const group: TraceGroup = (parent && outerGroup) ?? new Map()
  const span: TraceSpan = {
    traceId: parent?.traceId ?? ((!operation.escape && operation.traceId) || createTraceId()),
    spanId: `span-${createTraceId().slice(0, 8)}`,
    parentSpanId: parent?.spanId ?? null,
    event: operation.event,
    messages: [],
    childSpanIds: [],
    keyValues: { ...operation.context },
    extraValues: {},
  }
  group.set(span.spanId, span)
  if (parent) parent.childSpanIds.push(span.spanId)
  else spanRegistry.set(span.traceId, group)

  const outcome: { status?: OperationStatus } = {}
  const run = () => operation.handler(createCollector(span, outcome))
  try {
    return await (store ? store.run({ traceId: span.traceId, spanId: span.spanId }, run) : run())
  } catch (error) {
    outcome.status = 'fail'
    span.keyValues.error = normalizeError(error)
    throw error
  } finally {
    span.status = outcome.status ?? (parent ? 'success' : getAggregatedStatus(span, group))
    span.durationMs = Date.now() - startedAt
    if (!parent) {
      spanRegistry.delete(span.traceId)
      outputTraceTree(operation.logger, span, group)
    }
  }
}
