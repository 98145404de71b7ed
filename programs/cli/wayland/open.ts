import { Bus } from '@platform/linux/bus'
import { introduceTo, Portal } from '@platform/linux/portal'
import type { XServer } from '@platform/linux/x11-server'
import { APP_ID } from '@shared/constants/app-id'
import { CONSENT_VARIABLE } from '@shared/dictation/helper-protocol'
import type { Report } from '../binding'
import { WaylandCommands } from './commands'
import { LentKeyboard } from './lent-keyboard'
import { LentKeys } from './lent-keys'

/** Nothing where the desktop lends no keys: then only programs that run through its X server can be reached, as on X11. */
export async function openWayland(x: XServer, report: Report): Promise<WaylandCommands | undefined> {
  if (!process.env.WAYLAND_DISPLAY) return undefined
  const bus = new Bus('session')
  // Before anything is asked, or the desktop takes us for nobody.
  await introduceTo(bus, APP_ID).catch(() => {})
  const portals = ['GlobalShortcuts', 'RemoteDesktop'].map((name) => new Portal(bus, name).readVersion())
  if ((await Promise.all(portals)).includes(0)) return undefined
  return new WaylandCommands(x, new LentKeys(bus, report), new LentKeyboard(bus, process.env[CONSENT_VARIABLE]))
}
