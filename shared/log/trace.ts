import type { Fields, Logger, OperationStatus } from './logger'

export interface TraceSpan {
  traceId: string
  spanId: string
  parentSpanId: string | null
  event: string
  messages: string[]
  childSpanIds: string[]
  keyValues: Fields
  extraValues: Fields
  /** Absent while the span runs. */
  status?: OperationStatus
  durationMs?: number
}

/** The spans of one trace by their ids, in the order in which they started. */
export type TraceGroup = Map<string, TraceSpan>

/** A span as a log record holds it. */
export interface SpanEntry {
  event: string
  parentSpanId: string | null
  status?: OperationStatus
  durationMs?: number
  messages: string[]
  keyValues?: Fields
  extra?: Fields
  childCount: number
}

export const unlessEmpty = (fields: Fields) => (Object.keys(fields).length > 0 ? fields : undefined)

/** "fail" when anything below the span failed, else "cancel" when anything was cancelled. */
export function getAggregatedStatus(span: TraceSpan, group: TraceGroup): OperationStatus {
  const statuses = span.childSpanIds.flatMap((id) => {
    const child = group.get(id)
    return child ? [child.status, getAggregatedStatus(child, group)] : []
  })
  return (['fail', 'cancel'] as const).find((status) => statuses.includes(status)) ?? 'success'
}

/** A request's event already names its path. */
function withoutRedundantPath({ event, keyValues }: TraceSpan): Fields {
  const { path, ...rest } = keyValues
  return path === event.match(/^ipc\.(?:db\.|sync\.)?(.*)/)?.[1] ? rest : keyValues
}

function toEntry(span: TraceSpan, isRoot: boolean): SpanEntry {
  const { event, parentSpanId, status, durationMs, messages } = span
  return {
    event,
    parentSpanId,
    status,
    durationMs,
    messages,
    keyValues: unlessEmpty(isRoot ? withoutRedundantPath(span) : span.keyValues),
    extra: unlessEmpty(span.extraValues),
    childCount: span.childSpanIds.length,
  }
}

export function outputTraceTree(logger: Logger, root: TraceSpan, group: TraceGroup): void {
  const spans = () => Object.fromEntries([...group].map(([id, span]) => [id, toEntry(span, span === root)]))
  logger[root.status === 'fail' ? 'error' : 'info']({
    event: `trace.${root.event}`,
    status: root.status,
    message: root.messages.at(-1),
    durationMs: root.durationMs ?? 0,
    traceId: root.traceId,
    context: withoutRedundantPath(root),
    extra: group.size === 1 ? unlessEmpty(root.extraValues) : { totalSpans: group.size, spans: spans() },
  })
}
