import { type Bus, variant } from '@platform/linux/bus'
import { Portal, type PortalSession } from '@platform/linux/portal'
import { findQuestionParent } from '@platform/linux/question-parent'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { Binding, type Report } from '../binding'
import type { KeyLender } from './key-lender'
import { readTrigger, wishFor } from './triggers'

type Shortcut = [id: string, properties: { trigger_description?: string }]

/** The keys that the desktop lends, once its user agrees. It keeps them in its own settings, and asks only once. */
export class LentKeys implements KeyLender {
  private readonly portal: Portal
  private session?: PortalSession
  private bindings = new Map<string, Binding>()
  private readonly held = new Set<string>()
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
    return Promise.all([
      this.portal.onSignal<Press>('Activated', (session, id) => isOurs(session) && this.press(id)),
      this.portal.onSignal<Press>('Deactivated', (session, id, at) => isOurs(session) && this.release(id, Number(at))),
    ])
  }

  /** It comes again and again while the keys are held. */
  private press(id: string): void {
    if (this.held.has(id)) return
    this.held.add(id)
    const code = this.codeOf(id)
    this.bindings.get(id)?.onPress(code, new Set([code]))
  }

  private release(id: string, at: number): void {
    this.held.delete(id)
    this.releasedAt = Date.now()
    this.bindings.get(id)?.onRelease(this.codeOf(id), at)
  }

  private codeOf(id: string): number {
    return [...this.bindings.keys()].indexOf(id) + 1
  }
}
