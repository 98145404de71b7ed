import { type LayoutResult, layout, type PreparedText, prepare } from '@chenglou/pretext'

export { layout }

export interface MeasureOptions {
  whiteSpace?: 'normal' | 'pre-wrap'
}

/** The costly step. Laying the result out at any width is cheap. */
export function prepareText(text: string, font: string, options?: MeasureOptions): PreparedText {
  return prepare(text, font, options)
}

/** @public */
export function measureText(
  text: string,
  font: string,
  maxWidth: number,
  lineHeight: number,
  options?: MeasureOptions,
): LayoutResult {
  return layout(prepareText(text, font, options), maxWidth, lineHeight)
}

const DEFAULT_MAX_SIZE = 2000
const EVICTION_BATCH_SIZE = 200

export class PretextCache {
  private readonly entries = new Map<string, { prepared: PreparedText; accessedAt: number }>()

  constructor(private readonly maxSize = DEFAULT_MAX_SIZE) {}

  get size(): number {
    return this.entries.size
  }

  /** The options count only the first time: they are no part of the key, since a window uses each font in one mode. */
  get(text: string, font: string, options?: MeasureOptions): PreparedText {
    const key = `${font}\0${text}`
    const known = this.entries.get(key)
    if (known) {
      known.accessedAt = Date.now()
      return known.prepared
    }
    const prepared = prepareText(text, font, options)
    if (this.size >= this.maxSize) this.evict()
    this.entries.set(key, { prepared, accessedAt: Date.now() })
    return prepared
  }

  clear(): void {
    this.entries.clear()
  }

  /** Many at a time, so that the sort is rare. */
  private evict(): void {
    const oldestFirst = [...this.entries].sort(([, a], [, b]) => a.accessedAt - b.accessedAt)
    for (const [key] of oldestFirst.slice(0, EVICTION_BATCH_SIZE)) this.entries.delete(key)
  }
}

export const pretextCache = new PretextCache()
