import { isRecord } from './is-record'

/** The object in a JSON text, or in its bytes; nothing for anything else. */
export function parseRecord(json: string | Uint8Array): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(typeof json === 'string' ? json : new TextDecoder().decode(json))
    return isRecord(value) ? value : undefined
  } catch {
    return undefined
  }
}
