import { setTimeout as sleep } from 'node:timers/promises'
import { type Bus, variant } from '@platform/linux/bus'
import { type KeyRepeat, readKeyRepeat, untilAnswered } from '@platform/linux/desktop-keys'
import { Portal, type PortalSession } from '@platform/linux/portal'
import { findQuestionParent } from '@platform/linux/question-parent'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { ShortcutActionId } from '@shared/dictation/keys'
import { Binding, type Report } from '../binding'
import type { KeyLender } from './key-lender'
import type { LentKeyboard } from './lent-keyboard'
import { readTrigger, wishFor } from './triggers'

/** Nobody lets go of keys and presses them anew as quickly. */
const QUICKEST_MS = 100
/** GNOME repeats a key at the right moment also when it is busy, but for a few milliseconds. */
const LATE_MS = 20
/** On a very busy computer, it takes longer. Two sentences in one are better than one that is cut in two. */
const LATE_WHILE_HEARD_MS = 250
/** Its news of that may take so long, unless it stands still. */
const NEWS_MS = 250

/** How they came last. */
interface HeldKeys {
  /** By the desktop's clock. */
  at: number
  isRepeated: boolean
}

/** The desktop counts the milliseconds since the computer's start, and begins anew every 49 days. */
const toOurTime = (at: number) => Date.now() - ((Number(process.hrtime.bigint() / 1_000_000n) - at) | 0)

type Shortcut = [id: string, properties: { trigger_description?: string }]

/** The keys that the desktop lends, once its user agrees. It keeps them in its own settings, and asks only once. */
export class LentKeys implements KeyLender {
  private readonly portal: Portal
  private session?: PortalSession
  private bindings = new Map<string, Binding>()
  private readonly held = new Map<string, HeldKeys>()
  private repeat?: KeyRepeat
  private readingRepeat?: Promise<void>
  private hearing?: Promise<unknown>
  releasedAt = 0

  constructor(
    private readonly bus: Bus,
    private readonly report: Report,
    private readonly keyboard: Pick<LentKeyboard, 'meantBy' | 'wasUsedSince'>,
  ) {
    this.portal = new Portal(bus, 'GlobalShortcuts')
  }

  async bind(entries: readonly ShortcutFileEntry[], names: Record<string, string>): Promise<Map<string, string>> {
    this.unbind()
    if (entries.length === 0) return new Map()
    this.hearing ??= this.hear()
    await this.hearing
    await this.readRepeat()
    const session = await this.portal.openSession()
    this.session = session
    // A key has a number where it is heard directly. Here it has a name, so any number will do.
    this.bindings = new Map(
      entries.map((entry, index) => [entry.id, new Binding(entry, { modifiers: [], code: index + 1 }, this.report)]),
    )
    const wishes = entries.map((entry) => [
      entry.id,
      Object.entries({
        description: variant('s', names[entry.id] ?? entry.id),
        preferred_trigger: variant('s', wishFor(entry)),
      }),
    ])
    // GNOME calls it a failure when it has bound them all, so only the list counts.
    await this.portal.ask('BindShortcuts', 'oa(sa{sv})s', [session.path, wishes, await findQuestionParent()])
    const [, { shortcuts = [] }] = await this.portal.ask<{ shortcuts: Shortcut[] }>('ListShortcuts', 'o', [
      session.path,
    ])
    const given = shortcuts.map(([id, properties]) => [id, readTrigger(properties.trigger_description ?? '')] as const)
    return new Map(given.filter(([, keys]) => keys))
  }

  unbind(): void {
    for (const binding of this.bindings.values()) binding.cancel()
    this.bindings.clear()
    this.held.clear()
    void this.session?.close()
    this.session = undefined
  }

  isHeld(): boolean {
    return this.held.size > 0
  }

  private hear(): Promise<unknown> {
    type Press = [session: string, id: string, at: unknown]
    const isOurs = (session: string) => session === this.session?.path
    const press = (id: string, at: unknown) => this.press(this.keyboard.meantBy(id, toOurTime(Number(at))), Number(at))
    // They are let go under the name that they were pressed by.
    const release = (id: string, at: unknown) =>
      this.release(this.held.has(id) ? id : ShortcutActionId.DICTATION_TOGGLE, Number(at))
    return Promise.all([
      this.portal.onSignal<Press>('Activated', (session, id, at) => isOurs(session) && press(id, at)),
      this.portal.onSignal<Press>('Deactivated', (session, id, at) => isOurs(session) && release(id, at)),
    ])
  }

  /**
   * It comes again and again while the keys are held, at the pace of the desktop's settings. GNOME does not tell of their end
   * when Ctrl or Alt is let go before the letter. Then they come no more, or at another pace: somebody has pressed them anew.
   */
  private press(id: string, at: number): void {
    const [held, binding] = [this.held.get(id), this.bindings.get(id)]
    const isRepeated = held !== undefined && this.isInPace(held, at)
    const goesOn = isRepeated || (held && binding?.isLong && this.mayGoOn(held, at))
    if (held && !goesOn) {
      const wasLong = binding?.isLong
      this.release(id, held.at)
      // Without repetitions, nobody could tell that they had been let go, and this press is to end what goes on.
      if (wasLong && !this.repeat) return
    }
    const keys = { at, isRepeated }
    this.held.set(id, keys)
    const code = this.codeOf(id)
    if (!goesOn) {
      // Its user may have changed that since.
      this.readingRepeat = this.readRepeat()
      binding?.onPress(code, new Set([code]))
    }
    void this.watch(id, keys)
  }

  private isInPace(held: HeldKeys, now: number, lateMs = LATE_MS): boolean {
    const passedMs = now - held.at
    const dueMs = this.dueMs(held)
    return passedMs < QUICKEST_MS || (this.repeat !== undefined && passedMs >= dueMs && passedMs < dueMs + lateMs)
  }

  /** After one that came late, nobody knows whether it was a repetition or the first press of the next hold. */
  private mayGoOn(held: HeldKeys, now: number): boolean {
    const paces = held.isRepeated ? [true] : [false, true]
    return paces.some((isRepeated) => this.isInPace({ ...held, isRepeated }, now, LATE_WHILE_HEARD_MS))
  }

  /** Another key, as those that paste a text, ends the repetitions. */
  private isRepeating({ at }: HeldKeys): boolean {
    return this.repeat !== undefined && !this.keyboard.wasUsedSince(toOurTime(at))
  }

  /** After how long they come again. */
  private dueMs({ isRepeated }: HeldKeys): number {
    return (isRepeated ? this.repeat?.interval : this.repeat?.delay) ?? 0
  }

  private async readRepeat(): Promise<void> {
    this.repeat = await readKeyRepeat()
  }

  /** Lets go of them unless they come again. */
  private async watch(id: string, keys: HeldKeys): Promise<void> {
    const isLast = () => this.held.get(id) === keys
    await this.readingRepeat
    await sleep(this.dueMs(keys) + NEWS_MS)
    if (!isLast()) return
    // A desktop that stood still tells of them as soon as it answers.
    await untilAnswered(this.bus)
    await sleep(NEWS_MS)
    if (isLast() && (this.isRepeating(keys) || !this.bindings.get(id)?.isLong)) this.release(id, keys.at)
  }

  private release(id: string, at: number): void {
    if (!this.held.delete(id)) return
    this.releasedAt = Date.now()
    this.bindings.get(id)?.onRelease(this.codeOf(id), at)
  }

  private codeOf(id: string): number {
    return [...this.bindings.keys()].indexOf(id) + 1
  }
}
