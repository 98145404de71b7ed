import type { Bus, BusObject } from './bus'

const SUSPEND = 4

interface Keeper {
  object: BusObject
  inhibit: [signature: string, ...body: unknown[]]
  uninhibit: string
}

/** Who puts the computer to sleep when nobody touches it: GNOME and its kin, or KDE and Xfce. */
const keepers = (program: string, reason: string): Keeper[] => [
  {
    object: {
      destination: 'org.gnome.SessionManager',
      path: '/org/gnome/SessionManager',
      interface: 'org.gnome.SessionManager',
    },
    inhibit: ['susu', program, 0, reason, SUSPEND],
    uninhibit: 'Uninhibit',
  },
  {
    object: {
      destination: 'org.freedesktop.PowerManagement',
      path: '/org/freedesktop/PowerManagement/Inhibit',
      interface: 'org.freedesktop.PowerManagement.Inhibit',
    },
    inhibit: ['ss', program, reason],
    uninhibit: 'UnInhibit',
  },
]

/** Answers the function that takes the request back. */
function keepAwake(bus: Bus, { object, inhibit: [signature, ...body], uninhibit }: Keeper): () => void {
  let request: Promise<number>
  const ask = () => {
    request = bus.call<number>(object, 'Inhibit', signature, ...body)
    // A desktop has one of the keepers, or none.
    request.catch(() => {})
  }
  ask()
  // One that starts anew has forgotten us.
  const watching = bus.onOwnerChanged(object.destination, (isThere) => isThere && ask())
  watching.catch(() => {})
  return () => {
    watching.then((stop) => stop()).catch(() => {})
    request.then((cookie) => bus.call(object, uninhibit, 'u', cookie)).catch(() => {})
  }
}

/** Until the answer is called, or we end. Whoever closes the lid still puts the computer to sleep. */
export function stayAwake(bus: Bus, program: string, reason: string): () => void {
  const releases = keepers(program, reason).map((keeper) => keepAwake(bus, keeper))
  return () => {
    for (const release of releases) release()
  }
}
