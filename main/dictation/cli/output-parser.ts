/*
 * Turns the helper's text output into typed events, one per line, and events into short log lines.
 * parse() picks a parser by the line's prefix and falls back to a LOG event; parseAll() does so
 * for a block of text, and handleEvent() passes one event to several handlers. For the log, long
 * texts are cut, and describeOutput() decides whether output is shown or just its length.
 */
import { OBS_LOGGER } from '@main/core/logger'
import type { CliOutputEvent } from '@shared/dictation/helper-protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { parseRecord } from '@shared/utils/parse-record'

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function parseResult(line: string, json: string): CliOutputEvent {
  const result = parseRecord(json)
  if (!result) return { type: 'ERROR', message: `Invalid RESULT format: ${line}` }
  // Missing fields get defaults instead of failing the line. A missing requestId becomes 0, which
  // HttpCliClient gives to no request.
  const { requestId, commandIndex, status, output, stage } = result
  return {
    type: 'RESULT',
    requestId: Number(requestId ?? 0),
    commandIndex: Number(commandIndex ?? 0),
    status: String(status ?? 'unknown'),
    output: String(output ?? ''),
    ...(typeof stage === 'number' && { stage }),
  }
}

function parseCursor(text: string): CliOutputEvent {
  const colon = text.indexOf(':')
  // Splits at the first colon alone, since JSON data has colons of its own: 'moved:{"x":1}' gives
  // event 'moved' and data { x: 1 }. Data that isn't JSON stays text.
  if (colon <= 0) return { type: 'CURSOR', event: text, data: '' }
  const data = text.slice(colon + 1)
  return { type: 'CURSOR', event: text.slice(0, colon), data: parseJson(data) ?? data }
}

const PARSERS: [prefix: string, parse: (rest: string, line: string) => CliOutputEvent][] = [
  ['RESULT:', (rest, line) => parseResult(line, rest)],
  [
    'TRIGGER:',
    (rest) => {
      const [shortcutId = '', key = '', state] = rest.split(':')
      return { type: 'TRIGGER', shortcutId, key, state }
    },
  ],
  ['CURSOR:', parseCursor],
  ['ERROR:', (message) => ({ type: 'ERROR', message })],
]

export const CliOutputParser = {
  parse(text: string): CliOutputEvent | undefined {
    const line = text.trim()
    if (!line) return undefined
    const [prefix = '', parse] = PARSERS.find(([start]) => line.startsWith(start)) ?? []
    return parse ? parse(line.slice(prefix.length), line) : { type: 'LOG', message: line }
  },

  parseAll(text: string): CliOutputEvent[] {
    // Keeps no rest between calls, so the text must consist of whole lines. Blank lines are
    // dropped.
    return text.split('\n').flatMap((line) => CliOutputParser.parse(line) ?? [])
  },

  /** One handler that fails does not keep the others from the event. */
  handleEvent(event: CliOutputEvent, handlers: Iterable<(event: CliOutputEvent) => void>): void {
    for (const handler of handlers) {
      try {
        handler(event)
      } catch (error) {
        const extra = { error: tryGetErrorMessage(error) }
        OBS_LOGGER.error({ event: 'clioutputparser.handler-error', message: 'Handler error:', extra })
      }
    }
  },
}

const LONGEST_LOG_TEXT = 240

export function truncateLogText(text: string, longest = LONGEST_LOG_TEXT): string {
  // With the default limit, 250 characters give the first 240 and '...(+10)'.
  return text.length > longest ? `${text.slice(0, longest)}...(+${text.length - longest})` : text
}

/**
 * Matches TRUE, FALSE, a position such as 'x:10.5;y:-3' and, through the optional group, empty
 * output.
 */
const PLAIN_OUTPUT = /^(?:TRUE|FALSE|x:-?[\d.]+;y:-?[\d.]+)?$/

/** Window titles and selected text are the user's own: only their length is told. */
export function describeOutput(status: string, output: string): string {
  const isPlain = status === 'error' || PLAIN_OUTPUT.test(output)
  return isPlain ? `"${truncateLogText(output)}"` : `(${output.length} characters)`
}

export function buildCliOutputMessage(event: CliOutputEvent | undefined, line: string): string {
  const state = (name: string, value?: string | number) => (value === undefined ? '' : ` ${name}=${value}`)
  switch (event?.type) {
    case 'RESULT': {
      const { requestId, commandIndex, status, stage, output } = event
      const place = `requestId=${requestId} commandIndex=${commandIndex} status=${status}${state('stage', stage)}`
      return `[CLI][RESULT] ${place} output=${describeOutput(status, output)}`
    }
    case 'TRIGGER':
      return `[CLI][TRIGGER] shortcutId=${event.shortcutId} key=${event.key}${state('state', event.state)}`
    case 'CURSOR':
      return `[CLI][CURSOR] event=${event.event}`
    case 'ERROR':
    case 'LOG':
      return `[CLI][${event.type}] ${truncateLogText(event.message)}`
    // Reached when event is undefined, which is what parse() returns for a blank line.
    default:
      return `[CLI][RAW] ${truncateLogText(line)}`
  }
}
