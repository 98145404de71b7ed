/*
 * Renders one log message as console text. `formatWideEventConsoleLine` parses the first item as a
 * record; if it is none, the items are printed after the time as they are. A trace with several
 * spans is drawn as a tree by `treeText` and `branchLines`, a trace with one span becomes a single
 * line from `traceLine`, and other records show their message or event name. Verbose mode appends
 * what is left of context and extra as JSON.
 */
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'
import type { Fields, WideEvent } from './logger'
import { WideEventManager } from './observe'
import { type SpanEntry, unlessEmpty } from './trace'

const STATUS_MARKS: Record<string, string> = { success: '[OK]', fail: '[FAIL]', cancel: '[CANCEL]' }
const CONTEXT_ENTRIES_SHOWN = 6
const EXTRA_ENTRIES_SHOWN = 3
const VALUE_LENGTH_SHOWN = 100

type Spans = [id: string, span: Partial<SpanEntry>][]

const words = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' ')
const withMessage = (line: string, message: string | undefined) => (message ? `${line} - ${message}` : line)
const mark = (status: string | undefined) => STATUS_MARKS[status ?? ''] ?? ''
const duration = (ms: unknown) => (typeof ms === 'number' ? `${ms}ms` : undefined)

function itemText(item: unknown): string {
  if (typeof item === 'string') return item
  if (item instanceof Error) return item.stack ?? `${item.name}: ${item.message}`
  try {
    // `JSON.stringify` throws on cycles and BigInt values, and returns undefined for functions and
    // symbols, so both outcomes fall back to `String`.
    return JSON.stringify(item) ?? String(item)
  } catch {
    return String(item)
  }
}

/**
 * Null and undefined fields are dropped before counting: five filled fields with a `shown` of 3
 * give three texts and "...+2". With no field left the result is undefined, which `words` skips.
 */
function entryGroup(fields: Fields | undefined, shown: number, label = ''): string | undefined {
  const entries = Object.entries(fields ?? {}).filter(([, value]) => value !== null && value !== undefined)
  if (entries.length === 0) return undefined
  const texts = entries.slice(0, shown).map(([key, value]) => {
    // A thrown string is stored by `normalizeError` without a name, hence the fallback.
    const text = key === 'error' && isRecord(value) ? `${value.name ?? 'Error'}: ${value.message}` : itemText(value)
    return `${key}=${text.length > VALUE_LENGTH_SHOWN ? `${text.slice(0, VALUE_LENGTH_SHOWN)}...` : text}`
  })
  if (entries.length > shown) texts.push(`...+${entries.length - shown}`)
  return `${label}{ ${texts.join(', ')} }`
}

/**
 * Each level adds four characters to the indent: a bar while siblings still follow, blanks below
 * the last child.
 */
function branchLines(spans: Spans, parentId: string, indent: string): string[] {
  const children = spans.filter(([, span]) => span.parentSpanId === parentId)
  return children.flatMap(([id, span], index) => {
    const isLast = index === children.length - 1
    const line = words(
      mark(span.status),
      span.event,
      duration(span.durationMs),
      entryGroup(span.keyValues, CONTEXT_ENTRIES_SHOWN),
      entryGroup(span.extra, EXTRA_ENTRIES_SHOWN, 'extra='),
    )
    return [
      `${indent}${isLast ? '└── ' : '├── '}${withMessage(line, span.messages?.at(-1))}`,
      ...branchLines(spans, id, indent + (isLast ? '    ' : '│   ')),
    ]
  })
}

function treeText(extra: unknown): string | undefined {
  if (!isRecord(extra) || !isRecord(extra.spans)) return undefined
  const spans = Object.entries(extra.spans).filter(([, span]) => isRecord(span) && span.event) as Spans
  const [rootId, root] = spans.find(([, span]) => !span.parentSpanId) ?? []
  // A lone span has no branches to draw; undefined lets the caller turn to `traceLine`.
  if (!rootId || !root || spans.length === 1) return undefined
  const header = `${root.event} - ${spans.length} spans, ${root.durationMs ?? 0}ms`
  return [withMessage(header, root.messages?.at(-1)), ...branchLines(spans, rootId, '  ')].join('\n')
}

/**
 * Cuts off the "trace." prefix without testing for it, so the caller must have checked the event.
 * Without status and duration there is nothing to add to the message, and the caller falls back to
 * that.
 */
function traceLine({ event = '', scope, status, durationMs, message }: Partial<WideEvent>): string | undefined {
  if (!status && durationMs === undefined) return undefined
  const start = `[${scope ?? WideEventManager.scope}]${mark(status)}`
  return withMessage(words(start, event.slice('trace.'.length), duration(durationMs)), message)
}

function verboseSuffix(record: Partial<WideEvent>, isTrace: boolean): string | undefined {
  const without = (fields: unknown, ...names: string[]) => {
    const hidden = ['env', 'appVersion', ...names]
    const entries = Object.entries(isRecord(fields) ? fields : {})
    return unlessEmpty(Object.fromEntries(entries.filter(([name]) => !hidden.includes(name))))
  }
  // `JSON.stringify` leaves out undefined fields, so a record with nothing more to tell gives "{}"
  // and no suffix. The event is named where the message has taken its place in the text.
  const suffix = JSON.stringify({
    event: !isTrace && record.message && record.message !== record.event ? record.event : undefined,
    context: without(record.context),
    extra: isTrace ? without(record.extra, 'spans', 'totalSpans') : without(record.extra),
  })
  return suffix === '{}' ? undefined : suffix
}

/**
 * Only a string `event` is required; the other fields stay unchecked, so callers must cope with
 * their absence.
 */
export function parseLogRecord(line: unknown): Partial<WideEvent> | undefined {
  const record = typeof line === 'string' ? parseRecord(line) : undefined
  return typeof record?.event === 'string' ? record : undefined
}

/** What a console shows for one message, whose first item is, as a rule, the JSON text of a record. */
export function formatWideEventConsoleLine(input: { data: unknown[]; date: Date; verbose?: boolean }): string {
  const time = input.date.toTimeString().slice(0, 8)
  const record = parseLogRecord(input.data[0])
  if (!record) return words(time, ...input.data.map(itemText))
  const isTrace = !!record.event?.startsWith('trace.')
  const text = (isTrace && (treeText(record.extra) ?? traceLine(record))) || record.message || record.event
  return words(time, text, input.verbose ? verboseSuffix(record, isTrace) : undefined)
}
