import { type Bus, variant } from '@platform/linux/bus'
import { type KeyRepeat, readKeyRepeat } from '@platform/linux/desktop-keys'
import { Portal, type PortalSession } from '@platform/linux/portal'
import { findQuestionParent } from '@platform/linux/question-parent'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { Binding, type Report } from '../binding'
import type { KeyLender } from './key-lender'
import { readTrigger, wishFor } from './triggers'

/** Nobody lets go of keys and presses them anew as quickly. */
const QUICKEST_MS = 100
/** GNOME repeats a key at the right moment also when it is busy, but for a few milliseconds. */
const LATE_MS = 10
/** Its news of that may take so long. */
const NEWS_MS = 500

interface HeldKeys {
  /** When they came last, by the desktop's clock, and after how long they come again. */
  at: number
  dueMs: number
  timer: NodeJS.Timeout
}

type Shortcut = [id: string, properties: { trigger_description?: string }]

/** The keys that the desktop lends, once its user agrees. It keeps them in its own settings, and asks only once. */
export class LentKeys implements KeyLender {
  private readonly portal: Portal
  private session?: PortalSession
  private bindings = new Map<string, Binding>()
  private readonly held = new Map<string, HeldKeys>()
  private repeat?: KeyRepeat
  private hearing?: Promise<unknown>
  releasedAt = 0

  constructor(
    bus: Bus,
    private readonly report: Report,
  ) {
    this.portal = new Portal(bus, 'GlobalShortcuts')
  }

  async bind(entries: readonly ShortcutFileEntry[], names: Record<string, string>): Promise<Map<string, string>> {
    this.unbind()
    if (entries.length === 0) return new Map()
    this.hearing ??= this.hear()
    await this.hearing
    this.repeat = await readKeyRepeat()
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
    for (const { timer } of this.held.values()) clearTimeout(timer)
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
    return Promise.all([
      this.portal.onSignal<Press>('Activated', (session, id, at) => isOurs(session) && this.press(id, Number(at))),
      this.portal.onSignal<Press>('Deactivated', (session, id, at) => isOurs(session) && this.release(id, Number(at))),
    ])
  }

  /**
   * It comes again and again while the keys are held, at the pace of the desktop's settings. GNOME does not tell of their end
   * when Ctrl or Alt is let go before the letter. Then they come no more, or at another pace: somebody has pressed them anew.
   */
  private press(id: string, at: number): void {
    const [held, binding] = [this.held.get(id), this.bindings.get(id)]
    const isRepeated = held !== undefined && this.isInPace(held, at)
    if (held && !isRepeated) {
      const wasLong = binding?.isLong
      this.release(id, at)
      // Without repetitions, nobody could tell that they had been let go, and this press is to end what goes on.
      if (wasLong && !this.repeat) return
    }
    clearTimeout(held?.timer)
    const dueMs = (isRepeated ? this.repeat?.interval : this.repeat?.delay) ?? 0
    this.held.set(id, { at, dueMs, timer: setTimeout(() => this.miss(id, at), dueMs + NEWS_MS) })
    const code = this.codeOf(id)
    if (!isRepeated) binding?.onPress(code, new Set([code]))
  }

  private isInPace({ at, dueMs }: HeldKeys, now: number): boolean {
    const passedMs = now - at
    return passedMs < QUICKEST_MS || (this.repeat !== undefined && passedMs >= dueMs && passedMs < dueMs + LATE_MS)
  }

  /** They have not come again. */
  private miss(id: string, at: number): void {
    if (this.repeat || !this.bindings.get(id)?.isLong) this.release(id, at)
  }

  private release(id: string, at: number): void {
    clearTimeout(this.held.get(id)?.timer)
    if (!this.held.delete(id)) return
    this.releasedAt = Date.now()
    this.bindings.get(id)?.onRelease(this.codeOf(id), at)
  }

  private codeOf(id: string): number {
    return [...this.bindings.keys()].indexOf(id) + 1
  }
}
