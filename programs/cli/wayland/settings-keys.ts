import { type Bus, DAEMON } from '@platform/linux/bus'
import { addToSettings, readKeyRepeat, removeFromSettings } from '@platform/linux/desktop-keys'
import { APP_ID } from '@shared/constants/app-id'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { ShortcutActionId } from '@shared/dictation/keys'
import type { Report } from '../binding'
import type { KeyLender } from './key-lender'
import { readTrigger, toAccelerator, wishFor } from './triggers'

const NAME = `${APP_ID}.Keys`
/** Nobody is told when they are let go. */
const USUAL_PRESS_MS = 200
/** On a busy computer, calls are late by up to that. */
const LATE_MS = 200

/** Shortcuts of GNOME's own settings, which run a command that calls us. They know no long press. */
export class SettingsKeys implements KeyLender {
  releasedAt = 0
  private listening?: Promise<unknown>
  private entries: readonly ShortcutFileEntry[] = []
  private calledAt = 0
  /** Held keys call again and again. Calls that follow each other so soon are one press. */
  private repeatMs = 0

  constructor(
    private readonly bus: Bus,
    private readonly report: Report,
  ) {}

  async bind(entries: readonly ShortcutFileEntry[], names: Record<string, string>): Promise<Map<string, string>> {
    this.entries = entries
    if (entries.length === 0) {
      await removeFromSettings(Object.values(ShortcutActionId).map(toSettingsId))
      return new Map()
    }
    this.listening ??= this.listen()
    await Promise.all([this.listening, this.readRepeat()])
    const keys = await addToSettings(
      entries.map((entry) => ({
        id: toSettingsId(entry.id),
        name: names[entry.id] ?? entry.id,
        command: `gdbus call --session --dest ${NAME} --object-path / --method ${NAME}.Press ${entry.id}`,
        keys: toAccelerator(wishFor(entry)),
      })),
    )
    return new Map(entries.map(({ id }, index) => [id, readTrigger(keys[index] ?? '')]))
  }

  /** They stay in the settings for the next start, and do nothing until then. */
  unbind(): void {
    this.entries = []
  }

  isHeld(): boolean {
    return false
  }

  private async listen(): Promise<void> {
    const [connection, { default: dbus }] = await Promise.all([this.bus.connect(), import('dbus-native')])
    const handler = ({ id }: { id: string }) => this.press(id)
    const methods = { Press: { in: { id: 's' }, handler } }
    await connection.export('/', dbus.defineInterface({ name: NAME, methods }))
    await this.bus.call(DAEMON, 'RequestName', 'su', NAME, 0)
  }

  private press(id: string): void {
    const entry = this.entries.find((one) => one.id === id)
    if (!entry) return
    const now = Date.now()
    const isRepeated = now - this.calledAt < this.repeatMs
    this.calledAt = now
    this.releasedAt = now + USUAL_PRESS_MS
    if (isRepeated) return
    // Its user may have changed that since.
    void this.readRepeat()
    this.report(entry.id, entry.key, 'press')
  }

  private async readRepeat(): Promise<void> {
    const repeat = await readKeyRepeat()
    this.repeatMs = repeat ? Math.max(repeat.delay, repeat.interval) + LATE_MS : 0
  }
}

const toSettingsId = (id: string) => id.replaceAll('.', '-')
