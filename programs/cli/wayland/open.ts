import { Bus } from '@platform/linux/bus'
import { findKeyWay } from '@platform/linux/desktop-keys'
import { introduceTo, onPortalGone } from '@platform/linux/portal'
import type { XServer } from '@platform/linux/x11-server'
import { APP_ID } from '@shared/constants/app-id'
import { CONSENT_VARIABLE } from '@shared/dictation/helper-protocol'
import type { Report } from '../binding'
import { WaylandCommands } from './commands'
import { LentKeyboard } from './lent-keyboard'
import { LentKeys } from './lent-keys'
import { SettingsKeys } from './settings-keys'

/** Nothing where only programs that run through the desktop's X server can be reached, as on X11. */
export async function openWayland(x: XServer, report: Report): Promise<WaylandCommands | undefined> {
  if (!process.env.WAYLAND_DISPLAY) return undefined
  const bus = new Bus('session')
  // Before anything is asked, or the desktop takes us for nobody.
  await introduceTo(bus, APP_ID).catch(() => {})
  const way = await findKeyWay(bus)
  if (way === 'none') return undefined
  // The helper that is started in place of this one introduces itself anew, and borrows the keys again.
  await onPortalGone(bus, () => process.exit(1))
  const keyboard = new LentKeyboard(bus, process.env[CONSENT_VARIABLE])
  const keys = way === 'portal' ? new LentKeys(bus, report, keyboard) : new SettingsKeys(bus, report)
  return new WaylandCommands(x, bus, keys, keyboard)
}
