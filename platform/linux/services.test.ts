/*
 * Exercises the Linux desktop services over a real message bus that the suite starts itself. Two
 * bus objects share it: `ours` goes to the code under test, while `desktop` offers the services
 * that a desktop would, with handlers that record what they are asked. The tests depend on order
 * within themselves: several first check the answer while no service is there, then offer one and
 * check again. Results that arrive through signals are polled for, since no promise tells when
 * they are in.
 */
import { execFileSync } from 'node:child_process'
import dbus, { type InterfaceDefinition } from 'dbus-native'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { startBus } from '../../tests/support/desktop'
import { AppEmitter } from '../common/app-events'
import { Emitter } from '../common/emitter'
import type { PowerEventName } from '../types/services'
import { stayAwake } from './awake'
import { Bus, DAEMON, variant } from './bus'
import { FilePortal, type PortalRequest } from './file-portal'
import { BusNotifications } from './notifications'
import { watchPower } from './power'
import { BusTray } from './tray'

/**
 * The pixmap check below holds only while this picture measures 64 by 64 pixels.
 */
const ICON = 'static/icons/logo-tray.png'
const identity = () => ({ id: 'test.sample', name: 'Sample' })
const ours = new Bus('session')
/** The other side: it plays the desktop's services. */
const desktop = new Bus('session')
let stopBus: () => void

/**
 * Exports the object before it takes the name, so whoever reacts to the name finds something that
 * answers. The connection is returned for sending signals and for giving the name up again.
 */
async function offer(name: string, path: string, definition: InterfaceDefinition) {
  const connection = await desktop.connect()
  await connection.export(path, dbus.defineInterface(definition))
  await connection.ownName(name)
  return connection
}

describe.runIf(process.platform === 'linux')('the services of a Linux desktop', () => {
  beforeAll(async () => {
    const { address, stop } = await startBus(process.env.QM_APP_USER_DATA_DIR!)
    // Must be set before the first call on either bus, as both were constructed without an
    // address.
    process.env.DBUS_SESSION_BUS_ADDRESS = address
    stopBus = stop
  })
  // Wrapped in a function because `stopBus` has no value yet when this hook is registered.
  afterAll(() => stopBus())

  test('a tray icon waits for its host, shows its picture and menu, and leaves', async () => {
    const heard = vi.fn()
    const tray = new BusTray(ours, identity, new AppEmitter().on('log', heard))
    const [click, quit] = [vi.fn(), vi.fn()]
    const icon = tray.create(ICON).on('click', click)
    icon.setContextMenu([
      { label: 'Recent', submenu: [{ label: 'a_b', enabled: false }] },
      { label: 'Quit', click: quit },
    ])
    // Nobody owns the watcher's name yet, so the registration is refused: the wait still ends,
    // with false and a single log entry.
    expect(await tray.whenAnswered()).toBe(false)
    expect(heard).toHaveBeenCalledOnce()

    // Filled in by the handler below with the bus name under which the icon registers; the later
    // calls reach the icon through it.
    let destination = ''
    const watcher = 'org.kde.StatusNotifierWatcher'
    // The icon listens for an owner of this name and registers anew when one appears, without
    // being created again.
    await offer(watcher, '/StatusNotifierWatcher', {
      name: watcher,
      properties: { IsStatusNotifierHostRegistered: { type: 'b', value: true } },
      methods: { RegisterStatusNotifierItem: { in: { name: 's' }, handler: ({ name }) => (destination = name) } },
    })
    await expect.poll(() => tray.isShown()).toBe(true)

    const item = { destination, path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' }
    const properties = { ...item, interface: 'org.freedesktop.DBus.Properties' }
    const { IconPixmap } = await desktop.call<{ IconPixmap: unknown }>(properties, 'GetAll', 's', item.interface)
    // A second decoder supplies the expected bytes, so the check does not rest on the tray's own
    // PNG code.
    const argb = execFileSync('ffmpeg', ['-v', 'error', '-i', ICON, '-f', 'rawvideo', '-pix_fmt', 'argb', '-'])
    expect(IconPixmap).toEqual([[64, 64, argb]])

    type Layout = [id: number, properties: object, children: Layout[]]
    const menu = { destination, path: '/MenuBar', interface: 'com.canonical.dbusmenu' }
    // A depth of -1 asks for the whole tree. The pattern skips the revision and the root's own id
    // and properties, and takes the root's two children.
    const [, [, , [recent, last]]] = await desktop.call<[number, Layout]>(menu, 'GetLayout', 'iias', 0, -1, [])
    // Index 2 holds the children of `Recent`, and index 1 of the first child its properties. The
    // underscore arrives doubled.
    expect(recent![2][0]![1]).toEqual({ label: 'a__b', enabled: false })
    // The id comes from the layout just read, as a host would send it back.
    await desktop.call(menu, 'Event', 'isvu', last![0], 'clicked', variant('s', ''), 0)
    await desktop.call(item, 'Activate', 'ii', 0, 0)
    expect([click.mock.calls.length, quit.mock.calls.length]).toEqual([1, 1])

    icon.destroy()
    // This turns false at once, whereas the name leaves the bus only after a round trip, hence the
    // poll below.
    expect(tray.isShown()).toBe(false)
    await expect.poll(() => desktop.call(DAEMON, 'NameHasOwner', 's', destination)).toBe(false)
  })

  test('a notification says whether it showed, and reports its click', async () => {
    const notifications = new BusNotifications(ours, identity, new AppEmitter())
    // Without a notification service the answer is false rather than an error.
    expect(await notifications.show({ title: 'Unseen' })).toBe(false)

    const name = 'org.freedesktop.Notifications'
    const path = '/org/freedesktop/Notifications'
    // The handler returns 7 as the notification's id, and the signal below has to carry the same 7
    // to reach `onClick`.
    const [handler, onClick] = [vi.fn((_args: unknown) => 7), vi.fn()]
    const args = { app: 's', replaces: 'u', icon: 's', title: 's', body: 's', actions: 'as', hints: 'a{sv}', ms: 'i' }
    const service = await offer(name, path, { name, methods: { Notify: { in: args, out: { id: 'u' }, handler } } })
    expect(await notifications.show({ title: 'Done', body: '<b>.wav', silent: true, onClick })).toBe(true)
    // The body is markup to the service, so the angle brackets of a plain file name must arrive
    // escaped.
    expect(handler.mock.calls[0]![0]).toMatchObject({ body: '&lt;b&gt;.wav', hints: { 'suppress-sound': true } })
    service.sendSignal(path, name, 'ActionInvoked', 'us', [7, 'default'])
    await expect.poll(() => onClick.mock.calls.length).toBe(1)
  })

  // The two services differ in the spelling of the release method and in the arguments of
  // `Inhibit`; the order of the keys in each row sets the order of the arguments on the bus.
  test.each([
    [
      'org.gnome.SessionManager',
      '/org/gnome/SessionManager',
      'Uninhibit',
      { app: 's', window: 'u', why: 's', what: 'u' },
    ],
    [
      'org.freedesktop.PowerManagement',
      '/org/freedesktop/PowerManagement/Inhibit',
      'UnInhibit',
      { app: 's', why: 's' },
    ],
  ])('%s keeps the computer awake for as long as it is asked to', async (service, path, release, args) => {
    const [begin, end] = [vi.fn((_args: unknown) => 7), vi.fn()]
    // Turns `/org/freedesktop/PowerManagement/Inhibit` into
    // `org.freedesktop.PowerManagement.Inhibit`, an interface whose name is longer than that of
    // its service.
    const name = path.slice(1).replaceAll('/', '.')
    const methods = {
      Inhibit: { in: args, out: { cookie: 'u' }, handler: begin },
      [release]: { in: { cookie: 'u' }, handler: end },
    }
    const connection = await offer(service, path, { name: path.endsWith('Inhibit') ? name : service, methods })
    const letSleep = stayAwake(ours, 'Sample', 'Recording')
    await expect.poll(() => begin.mock.calls.length).toBe(1)
    expect(begin.mock.calls[0]![0]).toMatchObject({
      app: 'Sample',
      why: 'Recording',
      ...('what' in args && { what: 4 }),
    })
    // As when it crashed.
    await connection.releaseName(service)
    // A service that comes back has forgotten its cookies, so a second `Inhibit` must follow
    // without a new call of `stayAwake`.
    await connection.ownName(service)
    await expect.poll(() => begin.mock.calls.length).toBe(2)
    letSleep()
    // Before the release arrives there is no first call and this reads undefined, so the poll goes
    // on. The 7 is what `begin` returned.
    await expect.poll(() => end.mock.calls[0]?.[0]).toEqual({ cookie: 7 })
    // Leaves the bus without this service, so the next row meets only its own.
    await connection.releaseName(service)
  })

  test('the portal tells a choice from a cancellation, and both from having no chooser', async () => {
    const portal = new FilePortal(ours, new AppEmitter())
    const filters = [{ name: 'Sound', extensions: ['mp3'] }]
    const request: PortalRequest = { mode: 'file', isMultiple: true, title: 'Open', folder: '/a', name: '', filters }
    // Undefined stands for no chooser at all, unlike the empty list that a cancellation gives at
    // the end.
    expect(await portal.choose(request)).toBeUndefined()

    const path = '/org/freedesktop/portal/desktop'
    // One code for each request: 0 for a choice, then 1 for a cancellation. The results are the
    // same both times, so the code alone must decide.
    const codes = [0, 1]
    let asked: unknown
    const service = await offer('org.freedesktop.portal.Desktop', path, {
      name: 'org.freedesktop.portal.FileChooser',
      methods: {
        OpenFile: {
          in: { parent: 's', title: 's', options: 'a{sv}' },
          out: { handle: 'o' },
          handler({ options }, { sender }) {
            asked = options
            // The path follows from the caller's bus name and its token: `:1.5` with the token `t`
            // gives `/request/1_5/t` below the portal's path.
            const handle = `${path}/request/${sender!.slice(1).replace('.', '_')}/${options.handle_token}`
            const results = [['uris', variant('as', ['file:///a/b%20c.mp3'])]]
            // The response goes out before the handle is returned, so the portal has to be
            // listening before it asks.
            service.sendSignal(handle, 'org.freedesktop.portal.Request', 'Response', 'ua{sv}', [codes.shift(), results])
            return handle
          },
        },
      },
    })
    expect(await portal.choose(request)).toEqual(['/a/b c.mp3'])
    // The extension `mp3` becomes a pattern that matches either case of each letter.
    expect(asked).toMatchObject({ multiple: true, filters: [['Sound', [[0, '*.[mM][pP]3']]]] })
    expect(await portal.choose(request)).toEqual([])
  })

  test('sleep and the screen lock become power events', async () => {
    const power = new Emitter<Record<PowerEventName, []>>()
    const seen: string[] = []
    for (const name of ['suspend', 'resume', 'lock-screen'] as const) power.on(name, () => seen.push(name))
    const service = await desktop.connect()
    await Promise.all(['org.freedesktop.login1', 'org.gnome.ScreenSaver'].map((name) => service.ownName(name)))
    // The one test bus takes the place of both buses that this expects.
    watchPower(ours, ours, power, new AppEmitter())
    // Two round trips: by then the bus has taken every subscription.
    for (const _ of [1, 2]) await ours.call(DAEMON, 'GetId')

    service.sendSignal('/', 'org.gnome.ScreenSaver', 'ActiveChanged', 'b', [true])
    // The same signal announces both ends of a sleep: true becomes `suspend`, false `resume`.
    for (const isGoing of [true, false]) {
      service.sendSignal('/', 'org.freedesktop.login1.Manager', 'PrepareForSleep', 'b', [isGoing])
    }
    await expect.poll(() => seen).toEqual(['lock-screen', 'suspend', 'resume'])
  })
})
