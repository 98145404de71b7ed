import { Bus, variant } from '@platform/linux/bus'
import { XServer } from '@platform/linux/x11-server'
import dbus, { type InterfaceDefinition } from 'dbus-native'
import type { TestDisplay } from './desktop'
import { waitFor } from './wait'

const NAME = 'org.freedesktop.portal.Desktop'
const PATH = '/org/freedesktop/portal/desktop'
/** X counts keys from here. */
const FIRST_KEY = 8
const LOOK_MS = 20
const [GRANTED, REFUSED] = [0, 1]

type Options = Record<string, unknown>
type Shortcut = [id: string, properties: Record<string, unknown>]

/**
 * Plays a Wayland desktop that lends keys and a keyboard, with a user who answers its questions. Programs on the display
 * get what is typed. Like GNOME it remembers what was allowed, and keeps a copy of whatever is copied.
 */
export async function startPortals(display: TestDisplay, address: string) {
  const bus = new Bus(address as `unix:${string}`)
  const connection = await bus.connect()
  process.env.DISPLAY = display.env.DISPLAY
  const x = await XServer.connect()
  const questions: string[] = []
  const answers: boolean[] = []
  const allowed = new Set<string>()
  let keySession = ''
  let shortcuts: Shortcut[] = []

  let copied = 0
  const copying = setInterval(() => {
    x.client.GetSelectionOwner(x.atoms.CLIPBOARD, (_error, owner) => {
      if (owner && owner !== copied) display.run('xclip', '-selection', 'clipboard', '-o').catch(() => {})
      copied = owner
      return true
    })
  }, LOOK_MS)

  /** Asks the user, unless that was allowed before. */
  function decide(question: string, isRemembered: boolean): number {
    if (isRemembered && allowed.has(question)) return GRANTED
    questions.push(question)
    if (!answers.shift()) return REFUSED
    allowed.add(question)
    return GRANTED
  }

  const method = (names: string, answer: (args: Options, handle: string) => [code: number, results: Options]) => ({
    in: Object.fromEntries(names.split(' ').map((name) => name.split(':'))),
    out: { handle: 'o' },
    handler(args: Options, { sender = '' }: { sender?: string }) {
      const { handle_token: token } = args.options as Options
      const caller = sender.slice(1).replaceAll('.', '_')
      const handle = `${PATH}/request/${caller}/${token}`
      const [code, results] = answer(args, caller)
      const body = [code, Object.entries(results)]
      connection.sendSignal(handle, 'org.freedesktop.portal.Request', 'Response', 'ua{sv}', body)
      return handle
    },
  })
  const openSession = method('options:a{sv}', ({ options }, caller) => {
    const path = `${PATH}/session/${caller}/${(options as Options).session_handle_token}`
    void connection.export(
      path,
      dbus.defineInterface({ name: 'org.freedesktop.portal.Session', methods: { Close: { handler() {} } } }),
    )
    return [GRANTED, { session_handle: variant('s', path) }]
  })
  const offer = (name: string, version: number, methods: InterfaceDefinition['methods']) =>
    connection.export(
      PATH,
      dbus.defineInterface({
        name: `org.freedesktop.portal.${name}`,
        properties: { version: { type: 'u', value: version } },
        methods: { CreateSession: openSession, ...methods },
      }),
    )
  const listShortcuts = (): Options => ({
    shortcuts: variant(
      'a(sa{sv})',
      shortcuts.map(([id]) => [id, [['trigger_description', variant('s', 'Press <Control><Alt>v')]]]),
    ),
  })

  await offer('GlobalShortcuts', 1, {
    BindShortcuts: method('session:o shortcuts:a(sa{sv}) parent:s options:a{sv}', (args) => {
      keySession = String(args.session)
      const code = decide('keys', true)
      shortcuts = code === GRANTED ? (args.shortcuts as Shortcut[]) : []
      return [code, {}]
    }),
    ListShortcuts: method('session:o options:a{sv}', () => [GRANTED, listShortcuts()]),
  })
  let token: unknown
  await offer('RemoteDesktop', 2, {
    SelectDevices: method('session:o options:a{sv}', ({ options }) => {
      token = (options as Options).restore_token
      return [GRANTED, {}]
    }),
    Start: method('session:o parent:s options:a{sv}', () => {
      const code = decide('typing', token === 'remembered')
      return [code, { devices: variant('u', 1), restore_token: variant('s', 'remembered') }]
    }),
    NotifyKeyboardKeycode: {
      in: { session: 'o', options: 'a{sv}', key: 'i', state: 'u' },
      handler: ({ key, state }: { key: number; state: number }) =>
        display.run('xdotool', state ? 'keydown' : 'keyup', key + FIRST_KEY).then(() => undefined),
    },
  })
  await offer('ScreenCast', 5, {})
  await connection.ownName(NAME)

  const signal = (name: string, id: string, at: number) =>
    connection.sendSignal(PATH, 'org.freedesktop.portal.GlobalShortcuts', name, 'osta{sv}', [keySession, id, at, []])
  return {
    /** What the user was asked. */
    questions,
    /** What the user will say, one after the other. */
    answer: (...next: boolean[]) => void answers.push(...next),
    /** Another portal in place of this one, which has lent nothing yet. Resolves once it has lent keys. */
    async restart() {
      keySession = ''
      await connection.releaseName(NAME)
      await connection.ownName(NAME)
      await waitFor('the keys', () => keySession)
    },
    /** Taps the keys that were lent. They repeat, as a keyboard does. GNOME tells no end when Ctrl is let go first. */
    tap(id: string, { isCtrlFirst = false } = {}) {
      const now = Date.now()
      for (const later of [0, 500, 530]) signal('Activated', id, now + later)
      if (!isCtrlFirst) signal('Deactivated', id, now + 560)
    },
    stop() {
      clearInterval(copying)
      x.close()
    },
  }
}
