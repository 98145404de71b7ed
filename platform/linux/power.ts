/*
 * Turns D-Bus signals into power events: sleep and waking from the login manager on the system
 * bus, locking from the screen savers on the session bus. A subscription that fails is logged, and
 * the others go on.
 */
import type { HostLog } from '../common/app-events'
import type { Emitter } from '../common/emitter'
import type { PowerEventName } from '../types/services'
import type { Bus } from './bus'

const LOGIN_MANAGER = { destination: 'org.freedesktop.login1', interface: 'org.freedesktop.login1.Manager' }
const SCREEN_SAVERS = ['org.freedesktop', 'org.gnome', 'org.cinnamon', 'org.mate', 'org.xfce']

export function watchPower(system: Bus, session: Bus, power: Emitter<Record<PowerEventName, []>>, log: HostLog): void {
  system
    .onSignal<[boolean]>(LOGIN_MANAGER, 'PrepareForSleep', (isGoing) => power.emit(isGoing ? 'suspend' : 'resume'))
    .catch((error) => log.logAbsence('power.sleep', 'Sleep and waking will go unnoticed', error))

  // Some desktops announce a lock under two names.
  let wasLocked = false
  const onLockChanged = (isLocked: boolean) => {
    // Only a change counts, so a second announcement of the same lock emits nothing. The names
    // share `wasLocked` for this reason.
    if (isLocked !== wasLocked) power.emit(isLocked ? 'lock-screen' : 'unlock-screen')
    wasLocked = isLocked
  }
  for (const name of SCREEN_SAVERS.map((maker) => `${maker}.ScreenSaver`)) {
    session
      .onSignal({ destination: name, interface: name }, 'ActiveChanged', onLockChanged)
      .catch((error) => log.logAbsence('power.lock', 'A locked screen will go unnoticed', error))
  }
}
