import { ask, type XServer } from '@platform/linux/x11-server'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { Binding, type Report, readShortcutFile } from './binding'
import { type Chord, ESCAPE, MODIFIER_CODES, readChord } from './key-names'
import { type Keyboard, LOCK } from './keyboard'

const ASYNCHRONOUS = 1
/** Caps Lock and Num Lock count as modifiers where combinations are grabbed. */
const LOCKS = [0, LOCK.caps, LOCK.num, LOCK.caps | LOCK.num]

const maskOf = ({ modifiers }: Chord) => modifiers.reduce((mask, modifier) => mask | modifier.mask, 0)
/** A lone modifier serves other combinations, and Escape the program in front: nobody may take them away. */
const isShared = ({ code }: Chord) => code === undefined || code === ESCAPE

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
      await this.replace(await readShortcutFile(path))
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
    const held = new Set([...this.held].filter((one) => !this.bindings.some((binding) => binding.holds(one))))
    const isShortcut = this.bindings.map((binding) => binding.onPress(code, held)).includes(true)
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
