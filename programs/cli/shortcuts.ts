import { readFile } from 'node:fs/promises'
import { ask, type XServer } from '@platform/linux/x11-server'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { isRecord } from '@shared/utils/is-record'
import { type Chord, ESCAPE, MODIFIER_CODES, readChord } from './key-names'
import { type Keyboard, LOCK } from './keyboard'

/** A key that may be held long tells at once that it is "down", and "up" when it was let go before, or led elsewhere. */
export type TriggerState = 'press' | 'doubleClick' | 'down' | 'up' | 'longPress' | 'release'
type Report = (id: string, key: string, state: TriggerState) => void

const ASYNCHRONOUS = 1
/** Caps Lock and Num Lock count as modifiers where combinations are grabbed. */
const LOCKS = [0, LOCK.caps, LOCK.num, LOCK.caps | LOCK.num]

const maskOf = ({ modifiers }: Chord) => modifiers.reduce((mask, modifier) => mask | modifier.mask, 0)
/** A lone modifier serves other combinations, and Escape the program in front: nobody may take them away. */
const isShared = ({ code }: Chord) => code === undefined || code === ESCAPE

/** One shortcut, and how far the user has got with it. */
class Binding {
  private isPending = false
  private isLong = false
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

/** Watches the keyboard for the shortcuts that are bound. */
export class Shortcuts {
  /** Grows with each key or click of the user's that may have changed a text, or moved its cursor. */
  inputCount = 0
  private readonly held = new Set<number>()
  private bindings: Binding[] = []
  private grabbed: { code: number; mask: number }[] = []
  private work: Promise<unknown> = Promise.resolve()

  /** `grabber` is a connection of its own: whoever grabs a combination hears no release of it. */
  constructor(
    private readonly keyboard: Keyboard,
    private readonly grabber: XServer,
    private readonly report: Report,
  ) {
    keyboard.listen(
      (code, isDown, at) => (isDown ? this.press(code) : this.release(code, at)),
      () => {
        this.inputCount += 1
        for (const binding of this.bindings) binding.interrupt()
      },
    )
  }

  /** Puts the shortcuts of a file in the place of those bound before. Rejects when any cannot be bound. */
  bindFile(path: string): Promise<void> {
    return this.inTurn(async () => {
      const list: unknown = JSON.parse(await readFile(path, 'utf8'))
      const entries = (Array.isArray(list) ? list : []).flatMap(readEntry)
      await this.replace(entries.filter(({ enabled }) => enabled))
    })
  }

  bind(entries: readonly ShortcutFileEntry[]): Promise<void> {
    return this.inTurn(() => this.replace(entries))
  }

  /** Whether another program, or the desktop itself, holds the combination. */
  isTaken(key: string): Promise<boolean> {
    return this.inTurn(async () => {
      const chord = readChord(key, await this.keyboard.readMap())
      if (!chord) throw new Error(`This keyboard has no key for ${key}`)
      if (isShared(chord)) return false
      const mask = maskOf(chord)
      if (this.grabbed.some((one) => one.code === chord.code && one.mask === mask)) return false
      const isFree = await this.grab(chord)
      if (isFree) this.letGo(this.grabbed.pop())
      return !isFree
    })
  }

  unbindAll(): void {
    for (const binding of this.bindings) binding.cancel()
    this.bindings = []
    for (const grab of this.grabbed) this.letGo(grab)
    this.grabbed = []
  }

  /** Two at once would bind a key twice. */
  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = this.work.then(work)
    this.work = turn.catch(() => {})
    return turn
  }

  private async replace(entries: readonly ShortcutFileEntry[]): Promise<void> {
    this.unbindAll()
    const map = await this.keyboard.readMap()
    const refused: string[] = []
    for (const entry of entries) {
      const chord = readChord(entry.key, map)
      const isFree = chord && (isShared(chord) || !entry.interception || (await this.grab(chord)))
      if (isFree) this.bindings.push(new Binding(entry, chord, this.report))
      else refused.push(`${entry.id} (${entry.key})`)
    }
    if (refused.length > 0) throw new Error(`These shortcuts could not be bound: ${refused.join(', ')}`)
  }

  private press(code: number): void {
    this.held.add(code)
    const isShortcut = this.bindings.map((binding) => binding.onPress(code, this.held)).includes(true)
    if (!isShortcut && !MODIFIER_CODES.includes(code)) this.inputCount += 1
  }

  private release(code: number, at: number): void {
    this.held.delete(code)
    for (const binding of this.bindings) binding.onRelease(code, at)
  }

  private async grab(chord: Chord): Promise<boolean> {
    const grab = { code: chord.code ?? 0, mask: maskOf(chord) }
    const { client, root } = this.grabber
    const answers = await Promise.allSettled(
      LOCKS.map((locks) =>
        ask((reply) => client.GrabKey(root, 1, grab.mask | locks, grab.code, ASYNCHRONOUS, ASYNCHRONOUS, reply)),
      ),
    )
    const isFree = answers.every(({ status }) => status === 'fulfilled')
    if (isFree) this.grabbed.push(grab)
    else this.letGo(grab)
    return isFree
  }

  private letGo(grab?: { code: number; mask: number }): void {
    if (!grab) return
    for (const locks of LOCKS) this.grabber.client.UngrabKey(this.grabber.root, grab.code, grab.mask | locks)
  }
}
