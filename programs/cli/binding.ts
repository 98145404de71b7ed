import { readFile } from 'node:fs/promises'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { isRecord } from '@shared/utils/is-record'
import { type Chord, MODIFIER_CODES } from './key-names'

/** A key that may be held long tells at once that it is "down", and "up" when it was let go before, or led elsewhere. */
export type TriggerState = 'press' | 'doubleClick' | 'down' | 'up' | 'longPress' | 'release'
export type Report = (id: string, key: string, state: TriggerState) => void

/** One shortcut, and how far the user has got with it. */
export class Binding {
  private isPending = false
  /** It is held, and has been told as a long press. */
  isLong = false
  private lastTap = Number.NEGATIVE_INFINITY
  private timer?: NodeJS.Timeout

  constructor(
    private readonly entry: ShortcutFileEntry,
    private readonly chord: Chord,
    private readonly report: Report,
  ) {}

  /** Answers whether the key completes this shortcut. */
  onPress(code: number, held: ReadonlySet<number>): boolean {
    if (!this.matches(code, held)) {
      if (!this.isOwn(code)) this.interrupt()
      return false
    }
    this.isPending = true
    const { longPress, doubleClick } = this.entry
    if (longPress > 0) {
      this.tell('down')
      const timer = setTimeout(() => {
        // On a busy computer it comes late, and the release may be there to be read.
        setImmediate(() => {
          if (!this.isPending || this.timer !== timer) return
          this.isLong = true
          this.tell('longPress')
        })
      }, longPress)
      this.timer = timer
    } else if (this.chord.code !== undefined && !doubleClick) {
      this.tell('press')
    }
    return true
  }

  /** `at` tells when it happened: a busy computer reads of it later. */
  onRelease(code: number, at: number): void {
    if (!this.isOwn(code) || !this.isPending) return
    const { longPress, doubleClick } = this.entry
    const wasLong = this.isLong
    this.cancel()
    if (longPress > 0) {
      if (wasLong) this.tell('release')
    } else if (doubleClick > 0) {
      // The server's clock starts anew every 49 days.
      const isSecond = Math.abs(at - this.lastTap) <= doubleClick
      this.lastTap = isSecond ? Number.NEGATIVE_INFINITY : at
      if (isSecond) this.tell('doubleClick')
    } else if (this.chord.code === undefined) {
      this.tell('press')
    }
  }

  cancel(): void {
    clearTimeout(this.timer)
    const isAbandoned = this.isPending && !this.isLong && this.entry.longPress > 0
    this.isPending = false
    this.isLong = false
    if (isAbandoned) this.tell('up')
  }

  /** Another key or a click makes it another combination, and parts two taps. A long press goes on. */
  interrupt(): void {
    if (!this.isLong) this.cancel()
    this.lastTap = Number.NEGATIVE_INFINITY
  }

  /** Whoever holds a key to dictate makes no combination of it. */
  holds(code: number): boolean {
    return this.isLong && this.isOwn(code)
  }

  private isOwn(code: number): boolean {
    return code === this.chord.code || this.chord.modifiers.some(({ codes }) => codes.includes(code))
  }

  private matches(code: number, held: ReadonlySet<number>): boolean {
    const { modifiers, code: key } = this.chord
    const wanted = modifiers.every(({ codes }) => codes.some((one) => held.has(one)))
    const allowed = new Set([...modifiers.flatMap(({ codes }) => codes), ...(key === undefined ? [] : [key])])
    const others = [...held].filter((one) => !allowed.has(one))
    const hasOthers = key === undefined ? others.length > 0 : others.some((one) => MODIFIER_CODES.includes(one))
    return wanted && !hasOthers && (key === undefined || key === code)
  }

  private tell(state: TriggerState): void {
    this.report(this.entry.id, this.entry.key, state)
  }
}

function readEntry(value: unknown): ShortcutFileEntry[] {
  if (!isRecord(value) || typeof value.id !== 'string' || typeof value.key !== 'string') return []
  const { id, key, longPress, doubleClick, enabled, interception } = value
  const milliseconds = (number: unknown) => Number(number) || 0
  return [
    {
      id,
      key,
      longPress: milliseconds(longPress),
      doubleClick: milliseconds(doubleClick),
      enabled: enabled === true,
      interception: interception !== false,
    },
  ]
}

/** Those that are to be bound. */
export async function readShortcutFile(path: string): Promise<ShortcutFileEntry[]> {
  const list: unknown = JSON.parse(await readFile(path, 'utf8'))
  return (Array.isArray(list) ? list : []).flatMap(readEntry).filter(({ enabled }) => enabled)
}
