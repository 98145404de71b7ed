/*
 * Turns a value into a short text for a log line that tells types, lengths and key names rather
 * than long contents. summarizeArgsForLog starts a fresh summary for each argument, and
 * summarizeValueForLog calls itself for nested values, passing down the depth and the key, which
 * decides how a string is treated.
 */
import { isSecretName, REDACTED } from './redaction'

const TEXT_KEY = /text|transcript|translation|runlog|content|message|prompt|summary|path|^log$/i
/**
 * One to 24 characters without spaces, so "en-US" is printed in quotes, while "hello there"
 * becomes string(len=11) and an empty string becomes string(len=0).
 */
const SAFE_SHORT_TEXT = /^[\w.:-]{1,24}$/
const ENTRIES_SHOWN = 5

interface SummaryOptions {
  depth?: number
  maxDepth?: number
  /** The key under which the value stands. */
  key?: string
}

/** The shape of a value without the user's words in it. */
export function summarizeValueForLog(value: unknown, { depth = 0, maxDepth = 2, key }: SummaryOptions = {}): string {
  if (typeof value === 'string') {
    if (key && isSecretName(key)) return REDACTED
    const isSafe = SAFE_SHORT_TEXT.test(value) && !(key && TEXT_KEY.test(key))
    return isSafe ? JSON.stringify(value) : `string(len=${value.length})`
  }
  if (typeof value !== 'object' || value === null) return String(value)
  if (value instanceof Date) return `date(${value.toJSON()})`
  if (value instanceof Error) return `error(name=${value.name}, message=${summarizeValueForLog(value.message)})`
  if (value instanceof Uint8Array) return `uint8array(len=${value.length})`

  const nested = (item: unknown, name?: string) => summarizeValueForLog(item, { depth: depth + 1, maxDepth, key: name })
  if (Array.isArray(value)) {
    const sample = depth < maxDepth && value.length > 0 ? `, sample=${nested(value[0])}` : ''
    return `array(len=${value.length}${sample})`
  }

  const entries = Object.entries(value)
  // The depth limit also ends the walk on circular values. With maxDepth 2, {a:{b:{c:1}}} gives
  // object(a:object(b:object(keys=1))).
  if (depth >= maxDepth || entries.length === 0) return `object(keys=${entries.length})`
  const shown = entries.slice(0, ENTRIES_SHOWN).map(([name, item]) => `${name}:${nested(item, name)}`)
  return `object(${shown.join(', ')}${entries.length > ENTRIES_SHOWN ? ', ...' : ''})`
}

export function summarizeArgsForLog(args: readonly unknown[]): string {
  return args.map((value) => summarizeValueForLog(value)).join(', ')
}
