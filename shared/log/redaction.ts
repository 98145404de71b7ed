import { serializeErrorForLog } from './errors'

export const REDACTED = '[REDACTED]'
const SECRET_KEY =
  /token|authorization|cookie|password|secret|(?:api|service)[-_]?key|email|phone|deviceid|session|refresh/i
const HARMLESS_KEY = /^session_?id$/i

/** Whether what stands under this name is nobody's business. */
export const isSecretName = (name: string) => SECRET_KEY.test(name) && !HARMLESS_KEY.test(name)

/** Every record is redacted, so the patterns below only run on texts that pass this one. */
const MAY_HOLD_SECRET = /token|bearer|authorization|eyJ|key=|password=|@/i
const SECRETS_IN_TEXT: [RegExp, string | ((found: string, rest?: string) => string)][] = [
  [/([?&](?:(?:refresh|access)_?token|id_token|authtoken|token|authorization)=)[^&\s#]+/gi, `$1${REDACTED}`],
  [/((?<![a-z0-9])(?:key|api[-_]?key|password)=)[^&\s#]+/gi, `$1${REDACTED}`],
  [/(:\/\/)[^\s/:@]*:[^\s/]+@/g, `$1${REDACTED}@`],
  [/(^|\s)[^\s/:@]+:[^\s/]+@(?=[\w.-]+:\d)/g, `$1${REDACTED}@`],
  [/\bBearer\s+[\w.~+/-]+=*/gi, `Bearer ${REDACTED}`],
  // Whoever only looks for whole ones reads a long word that never ends as one again at each of its beginnings.
  [/\beyJ[\w-]*(\.[\w-]+\.[\w-]+\b)?/g, (found, rest) => (rest ? REDACTED : found)],
]

export function sanitizeString(text: string): string {
  if (!MAY_HOLD_SECRET.test(text)) return text
  return SECRETS_IN_TEXT.reduce((clean, [pattern, replacement]) => clean.replace(pattern, replacement as string), text)
}

/** Never changes the caller's value, and copies only what it has to. */
export function sanitizeValue(value: unknown, key?: string, seen = new WeakSet<object>()): unknown {
  if (key && isSecretName(key)) return REDACTED
  if (typeof value === 'string') return sanitizeString(value)
  if (typeof value === 'bigint') return String(value)
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Date) return value.toJSON()
  if (seen.has(value)) return '[Circular]'
  seen.add(value)
  // JSON would write an error as "{}".
  if (value instanceof Error) return sanitizeValue(serializeErrorForLog(value), undefined, seen)

  if (Array.isArray(value)) {
    const items = value.map((item) => sanitizeValue(item, undefined, seen))
    seen.delete(value)
    return items.some((item, index) => item !== value[index]) ? items : value
  }

  let copy: Record<string, unknown> | undefined
  for (const [name, entry] of Object.entries(value)) {
    const clean = sanitizeValue(entry, name, seen)
    if (clean === entry) continue
    copy ??= { ...value }
    copy[name] = clean
  }
  return copy ?? value
}
