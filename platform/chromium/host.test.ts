/*
 * Runs the Chromium host with a real browser on a test display, and checks it from both sides: in
 * the page, and on the desktop through X tools. The host, the display and the anchor window are
 * started once and shared, so handlers, stored texts and the clipboard carry over from test to
 * test. Code sent to a page is evaluated by a small bridge, which answers on a channel made for
 * that one call. The browser and the window manager act in their own time, so most effects are
 * polled for rather than read once.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { createServer, get } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { toPageAddress } from '@shared/page-address'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import { buildHostScripts } from '../../scripts/build/host-scripts'
import { createPrivateHome, startDisplay, type TestDisplay } from '../../tests/support/desktop'
import { descendantsOf } from '../../tests/support/processes'
import { waitFor } from '../../tests/support/wait'
import { ask, CLIENT_MESSAGE, EVENT_MASK, XServer } from '../linux/x11-server'
import type { Host } from '../types/host'
import type { Sender } from '../types/ipc'
import type { Bounds, DesktopWindow, WindowOptions } from '../types/window'
import type { ChromiumApp } from './app'
import type { Browser } from './browser/browser'
import type { Tab } from './browser/tab'
import { createChromiumHost } from './host'
import type { ChromiumWindow } from './windows/window'

const folder = process.env.QM_APP_USER_DATA_DIR!
const home = createPrivateHome(join(folder, 'home'))

/** In place of the bridge: runs whatever the test sends. */
const BRIDGE = `
  globalThis.shell = pageShell
  pageShell.on('run', (channel, code) => new Promise((resolve) => resolve((0, eval)(code))).then(
    (value) => pageShell.send(channel, value),
    (error) => pageShell.send(channel, 'failed: ' + error.message),
  ))`
/**
 * The strip of 40 pixels is the title bar that the dragging test takes hold of, and the input
 * receives the pasted text. The inline script notes whether `shell` was there before the page's
 * own code.
 */
const PAGE = `<!doctype html><body style="margin:0"><div style="app-region:drag;height:40px"></div><input autofocus>
  <script>window.hadShellFirst = 'shell' in window</script>`

let host: Host
let display: TestDisplay
/**
 * Spared by the clean-up after each test, so that the browser keeps a window between them. The
 * last two tests end it on purpose and put a new one in its place.
 */
let anchor: DesktopWindow

/**
 * Many of the coordinates below rest on these defaults. The options are spread last, so that even
 * an explicit `undefined` takes a default away, as the test with the large window needs.
 */
async function open(options: WindowOptions = {}, file = 'main.html') {
  const window = host.windows.create({ x: 100, y: 100, width: 500, height: 300, ...options })
  await window.loadPage(file)
  return window
}

/**
 * Resolves with the value of the code, after waiting for it if it is a promise. A failure does not
 * reject: it arrives as a text that begins with "failed: ". The random channel keeps the answers
 * of simultaneous calls apart.
 */
function run(window: DesktopWindow, code: string): Promise<unknown> {
  return new Promise((resolve) => {
    const channel = crypto.randomUUID()
    host.ipc.on(channel as never, (_sender, value) => resolve(value))
    const { page } = window as ChromiumWindow
    page.send('run', channel, code)
  })
}

/**
 * Has to be called before the deed that causes the event, or the event may pass unheard. That is
 * why it stands first in the `Promise.all` calls below.
 */
const next = <Name extends string>(source: { once(name: Name, listener: () => void): unknown }, name: Name) =>
  new Promise<void>((resolve) => source.once(name, resolve))
const shown = (title: string) => waitFor(`the window "${title}"`, () => display.findWindow(title))
/**
 * Splits at each space, so no single argument may contain one.
 */
const xdotool = (words: string) => display.run('xdotool', ...words.split(' '))

async function placeOnScreen(id: string) {
  const info = await display.run('xwininfo', '-id', id)
  const [x, y, width, height] = ['Absolute upper-left X', 'Absolute upper-left Y', 'Width', 'Height'].map((name) =>
    Number(new RegExp(`${name}: +(-?\\d+)`).exec(info)![1]),
  )
  return { x, y, width, height }
}

async function focusOn(title: string) {
  const id = await shown(title)
  // The command fails while no window is active. That counts as an empty answer, and the polling
  // goes on.
  await expect.poll(() => xdotool('getactivewindow').catch(() => '')).toBe(id)
  return id
}

/** The browser drops what the user does before a page has been drawn. */
async function untilInputArrives(tab: Tab) {
  await tab.run(`addEventListener('keydown', () => { globalThis.hadInput = true })`)
  // Presses the key anew at each attempt, since earlier ones may be lost. Shift alone types
  // nothing into the page.
  await expect.poll(() => xdotool('key shift').then(() => tab.run('globalThis.hadInput'))).toBe(true)
}

describe.runIf(process.platform === 'linux')('the Chromium host', () => {
  beforeAll(async () => {
    display = await startDisplay()
    // Has to come before the host is created and started, so that both find the test's display and
    // home in the environment.
    Object.assign(process.env, home.env, display.env)
    const buildDir = join(folder, 'build')
    // `secret` lies beside the `renderer` folder, not in it. A later test tries to reach it from a
    // page.
    const files = { 'bridge/index.js': BRIDGE, 'renderer/main.html': PAGE, 'renderer/child.html': PAGE, secret: 'x' }
    for (const [name, content] of Object.entries(files)) {
      mkdirSync(join(buildDir, name, '..'), { recursive: true })
      writeFileSync(join(buildDir, name), content)
    }
    await buildHostScripts('release', buildDir)
    host = createChromiumHost()
    host.app.setPath('userData', folder)
    // Grants just these two. The test of permissions expects every other one that it asks for to
    // be denied.
    host.session.setPermissionRequestHandler((name) => name === 'media' || name === 'display-capture')
    await host.app.start({ name: 'Sample', id: 'test.sample', buildDir })
    // Covers 900 to 1400 across and 500 to 800 down, clear of windows with the default bounds. The
    // test that clicks through a window aims at a point in here.
    anchor = await open({ title: 'Anchor', x: 900, y: 500 })
  })

  afterEach(() => {
    for (const window of host.windows.getAll()) if (window !== anchor) window.destroy()
  })

  afterAll(async () => {
    // The browser goes before the display that it draws on.
    await (host.app as ChromiumApp).runtime.stop()
    display.stop()
  })

  test('answers every request once, though the connections break while many are on their way', async () => {
    const asked: unknown[] = []
    host.ipc.handle('count', (_sender, number) => asked.push(number))
    // 20 rows of 200 requests make 4000 different numbers: row 3 sends 600 to 799. Each row waits
    // for its answer before it goes on, so up to 20 requests are under way at any moment.
    const ask = `async (_, row) => { for (let n = 0; n < 200; n++) await shell.invoke('count', row * 200 + n) }`
    const all = run(await open(), `Promise.all(Array.from({ length: 20 }, ${ask})).then(() => 'answered')`)
    for (const count of [500, 1500, 2500]) {
      // Polls every millisecond, to strike while requests are still on their way.
      await expect.poll(() => asked.length, { interval: 1 }).toBeGreaterThan(count)
      const network = descendantsOf(process.pid).find(({ command }) => command.includes('NetworkService'))
      process.kill(network!.pid, 'SIGKILL')
    }
    expect(await all).toBe('answered')
    // A request delivered twice would make the list longer than the set; a lost one would leave
    // both short of 4000.
    expect([asked.length, new Set(asked).size]).toEqual([4000, 4000])
  })

  test('carries requests, failures and values as they are, from before the first script', async () => {
    // JSON would lose these: the date, the bytes, the floats and the key whose value is
    // `undefined`.
    const value = { when: new Date(5), bytes: Uint8Array.of(1, 2), absent: undefined, list: [new Float32Array([0.5])] }
    host.ipc.handle('value', () => value)
    host.ipc.handle('echo', (sender, ...args) => [sender.id, ...args])
    host.ipc.handle('fail', () => Promise.reject(new Error('error.pleaseTryAgain')))

    expect(await run(anchor, 'hadShellFirst')).toBe(true)
    // Sends the value to the page and back again, so both directions are tested. The `undefined`
    // at the end must still arrive as an argument of its own.
    const echoed = await run(anchor, `shell.invoke('value').then((value) => shell.invoke('echo', value, undefined))`)
    expect(echoed).toStrictEqual([anchor.id, value, undefined])
    expect(await run(anchor, `shell.invoke('fail')`)).toBe('failed: error.pleaseTryAgain')
    expect(await run(anchor, `shell.invoke('unknown')`)).toMatch(/^failed: Nobody answers/)
  })

  test('tells when a page reloads, crashes or closes, and every route survives a reload', async () => {
    const window = await open()
    const ends: string[] = []
    // `void` keeps whatever `onGone` returns from being sent to the page as the answer.
    host.ipc.handle('watch', (sender: Sender) => void sender.onGone((why) => ends.push(why)))
    const closing = vi.fn()
    window.on('close', closing)

    // Once the page reloads itself, once the host reloads it. The page puts it off with a timer,
    // so that the answer to `run` can leave first.
    for (const reload of [() => run(window, 'setTimeout(() => location.reload())'), () => window.page.reload()]) {
      // The dot makes the route look like the name of a file, and still it has to come back after
      // the reload.
      await run(window, `history.pushState({}, '', '/notes/1.5'), shell.invoke('watch')`)
      await Promise.all([next(window.page, 'did-finish-load'), reload()])
      expect(await run(window, `shell.invoke('watch').then(() => location.pathname)`)).toBe('/notes/1.5')
      // In the second round the same page has asked twice to be told, so the reason may come more
      // than once; the set ignores that. `splice` empties the list for the next round.
      expect(new Set(ends.splice(0))).toEqual(new Set(['reloaded']))
    }

    const { session } = await (window as ChromiumWindow).tab
    // The page dies of this request, so a failure to answer it is no failure of the test.
    session.send('Page.crash').catch(() => {})
    await next(window.page, 'render-process-gone')
    await Promise.all([next(window.page, 'did-finish-load'), window.page.reload()])
    // Asks again for the new page: the crash has already been reported to the earlier listener,
    // and "closed" needs one of its own.
    await run(window, `shell.invoke('watch')`)
    window.destroy()
    expect(ends).toEqual(['crashed', 'closed'])
    // `destroy` ends a window without the question that "close" puts to the application.
    expect(closing).not.toHaveBeenCalled()
    await expect(open({}, 'missing.html')).rejects.toThrow('missing.html did not load')
  })

  test('places, hides and shows a frameless window on top', async () => {
    const window = await open({ title: 'Pill', frame: false, show: false, alwaysOnTop: true, skipTaskbar: true })
    expect(await display.findWindow('Pill')).toBe('')
    window.show()
    const id = await focusOn('Pill')
    await expect.poll(() => placeOnScreen(id)).toEqual({ x: 100, y: 100, width: 500, height: 300 })
    // Without a frame, the page fills the whole of the window's bounds.
    expect(await run(window, '[innerWidth, innerHeight]')).toEqual([500, 300])

    window.minimize()
    window.hide()
    // A hidden window is neither normal nor iconic to the window manager, even though it was
    // minimised just before.
    await expect.poll(() => display.run('xprop', '-id', id, 'WM_STATE')).not.toMatch(/Normal|Iconic/)
    const isToldHidden = () => run(window, `document.documentElement.hasAttribute('data-window-hidden')`)
    expect(await isToldHidden()).toBe(true)
    // Leaves out `y`, which has to stay at 100, and moves the window while it is hidden. The new
    // place must hold once it is shown again.
    window.setBounds({ x: 40, width: 36, height: 36 })
    window.show()
    await focusOn('Pill')
    expect(await isToldHidden()).toBe(false)
    await expect.poll(() => placeOnScreen(id)).toEqual({ x: 40, y: 100, width: 36, height: 36 })
    // As the browser does when the desktop changes between light and dark.
    const hints = ['-id', id, '-f', '_MOTIF_WM_HINTS', '32c']
    await display.run('xprop', ...hints, '-set', '_MOTIF_WM_HINTS', '2, 0, 1, 0, 0')
    // The third number is the one for decorations. The 1 set above asks for a frame, and the host
    // has to put its 0 back.
    await expect.poll(() => display.run('xprop', ...hints, '_MOTIF_WM_HINTS')).toMatch(/= 3, \d+, 0, 0, 0$/)
    await expect.poll(() => placeOnScreen(id)).toEqual({ x: 40, y: 100, width: 36, height: 36 })
    const properties = await display.run('xprop', '-id', id)
    for (const mark of [
      '_STATE_ABOVE',
      '_STATE_SKIP_TASKBAR',
      '"Sample"',
      '_NET_FRAME_EXTENTS(CARDINAL) = 0, 0, 0, 0',
    ]) {
      expect(properties).toContain(mark)
    }
  })

  test('on a screen that is too small for a window, all of it can be reached', async () => {
    // Without a position, and with even the least size larger than the place there is, the window
    // still has to end up as exactly the work area.
    const sizes = { x: undefined, y: undefined, width: 2200, height: 1400, minWidth: 1600, minHeight: 1300 }
    await open({ title: 'Large', frame: false, ...sizes })
    const id = await shown('Large')
    await expect.poll(() => placeOnScreen(id)).toEqual(host.displays.getPrimaryDisplay().workArea)
  })

  test('a window keeps its size while an enlarged screen has everything drawn twice as large', async () => {
    await open({ title: 'Enlarged', frame: false, width: 1000 })
    const id = await shown('Enlarged')
    const minimised = await open({ title: 'Minimised', frame: false, width: 400 })
    const minimisedId = await shown('Minimised')
    // A minimised window cannot be seen to grow, so its size is checked only after it has been
    // brought back.
    await xdotool(`windowminimize ${minimisedId}`)
    await expect.poll(() => minimised.isMinimized()).toBe(true)
    const x = await XServer.connect()
    const names = ['MANAGER', '_XSETTINGS_S0', '_XSETTINGS_SETTINGS']
    const atoms = names.map((name) => ask<number>((reply) => x.client.InternAtom(false, name, reply)))
    const [manager, selection, settings] = (await Promise.all(atoms)) as [number, number, number]
    // As the desktop tells its programs: one setting, of which the name is 7 bytes long.
    const resolution = Buffer.alloc(32)
    resolution.writeUInt32LE(1, 8)
    resolution.writeUInt16LE(7, 14)
    resolution.write('Xft/DPI', 16)
    // The name starts at byte 16 and is padded to 24; the value follows four bytes later. It is in
    // 1024ths of a dot per inch, so 2 * 96 * 1024 asks for 192, twice the usual 96.
    resolution.writeUInt32LE(2 * 96 * 1024, 28)
    // As GNOME does for a screen beside an enlarged one, of which it tells half the size.
    x.write(x.root, '_GTK_WORKAREAS_D0', 'CARDINAL', [0, 0, 2880, 1800])
    const owner = x.client.AllocID()
    x.client.CreateWindow(owner, x.root, 0, 0, 1, 1)
    x.client.ChangeProperty(0, owner, settings, settings, 8, resolution)
    // The property is written before the selection is taken, so whoever looks up the owner finds
    // the settings complete.
    x.client.SetSelectionOwner(owner, selection)
    const news = Buffer.alloc(32)
    news.set([CLIENT_MESSAGE, 32])
    // The five words fill bytes 4 to 23, after the event's type and format: the window, the
    // message type, a time of 0, the selection and its new owner.
    for (const [index, word] of [x.root, manager, 0, selection, owner].entries())
      news.writeUInt32LE(word, 4 + 4 * index)
    x.client.SendEvent(x.root, 0, EVENT_MASK.structure, news)
    // Position and size both double: 100 becomes 200, and 1000 by 300 becomes 2000 by 600. In the
    // host's own units the window has not changed.
    await expect.poll(() => placeOnScreen(id)).toEqual({ x: 200, y: 200, width: 2000, height: 600 })
    await xdotool(`windowactivate ${minimisedId}`)
    await expect.poll(() => placeOnScreen(minimisedId)).toMatchObject({ width: 800, height: 600 })
    x.client.DeleteProperty(x.root, x.atoms._GTK_WORKAREAS_D0)
    // The owner's window disappears with the connection and takes the settings along, so the first
    // window has to return to its former place.
    x.close()
    await expect.poll(() => placeOnScreen(id)).toEqual({ x: 100, y: 100, width: 1000, height: 300 })
  })

  test('cuts a window to what its page draws, above a full-screen one that keeps the focus', async () => {
    const film = await open({ title: 'Film' })
    film.setFullScreen(true)
    await focusOn('Film')
    await expect.poll(film.isFullScreen).toBe(true)

    const small = { title: 'Sign', show: false, frame: false, transparent: true, width: 60, height: 60 }
    const sign = await open({ ...small, focusable: false, alwaysOnTop: true, aboveFullScreen: true })
    // In a window at 100, 100 this is a disc of radius 20 around the screen's point 130, 130.
    const look = 'position: absolute; left: 10px; top: 10px; width: 40px; height: 40px; border-radius: 20px'
    await run(sign, `document.body.innerHTML = '<div data-window-shape style="${look}" onclick="wasClicked = true">'`)
    sign.showInactive()
    const id = await shown('Sign')
    const isAt = async (x: number, y: number) =>
      (await xdotool(`mousemove ${x} ${y} getmouselocation --shell`)).includes(`WINDOW=${id}`)
    await expect.poll(() => isAt(130, 130)).toBe(true)
    // Lies inside the disc's box but outside its curve: 17 pixels off in both directions is about
    // 24 from the centre, more than the radius of 20.
    await expect.poll(() => isAt(113, 113)).toBe(false)
    await expect.poll(() => xdotool('mousemove 130 130 click 1').then(() => run(sign, 'window.wasClicked'))).toBe(true)
    expect(await xdotool('getwindowfocus getwindowname')).toBe('Film')

    // The box now ends at x = 130, so the point at 140 must fall through to the window below
    // without the sign being moved or shown anew.
    await run(sign, `document.querySelector('div').style.width = '20px'`)
    await expect.poll(() => isAt(140, 130)).toBe(false)
    expect(host.displays.getAllDisplays()).toEqual([host.displays.getPrimaryDisplay()])
  })

  test('lets the user move, resize and maximise a frameless window, and click through one', async () => {
    const window = await open({ title: 'Moved', frame: false, minWidth: 450 })
    const id = await focusOn('Moved')
    await untilInputArrives(await (window as ChromiumWindow).tab)
    /** The next drag begins where the application believes the window to be. */
    const arrivesAt = async (place: Bounds) => {
      // Checks the place on the screen first and then the one that the host reports, as the host
      // may learn of it later.
      await expect.poll(() => placeOnScreen(id)).toEqual(place)
      await expect.poll(window.getBounds).toEqual(place)
    }
    const drag = async (from: string, to: string, place: Bounds) => {
      await xdotool(`mousemove ${from} mousedown 1 mousemove ${to}`)
      await arrivesAt(place)
      await xdotool('mouseup 1')
    }
    // Takes hold within the title bar, from y = 100 to 140, and goes 50 across and 30 down: 100,
    // 100 becomes 150, 130.
    await drag('300 120', '350 150', { x: 150, y: 130, width: 500, height: 300 })
    // Pulls the left edge 249 to the right, which would leave a width of 251. The least width of
    // 450 stops it: the right edge stays at 650, so x ends at 650 - 450 = 200.
    await drag('151 300', '400 300', { x: 200, y: 130, width: 450, height: 300 })

    // A window manager that is too busy to follow must not lead the window astray.
    await xdotool('mousemove 300 150 mousedown 1')
    display.manager!.kill('SIGSTOP')
    for (let y = 160; y <= 250; y += 10) await xdotool(`mousemove 300 ${y} sleep 0.02`)
    await xdotool('mouseup 1')
    display.manager!.kill('SIGCONT')
    // The pointer went from 150 to 250 while the window manager stood still, so the window has to
    // end 100 lower, at 130 + 100 = 230, and not at a multiple of that.
    await arrivesAt({ x: 200, y: 230, width: 450, height: 300 })
    // Two that follow each other are no double click. The title bar is under the pointer wherever the window is by then.
    const nudge = (y: number) => `mousedown 1 mousemove 300 ${y} sleep 0.1 mouseup 1 sleep 0.05`
    await xdotool(`${nudge(262)} ${nudge(268)}`)
    // The two nudges go 12 and 6 pixels down, from 250 to 262 and on to 268: 230 + 18 = 248.
    await arrivesAt({ x: 200, y: 248, width: 450, height: 300 })

    await Promise.all([next(window, 'maximize'), xdotool('mousemove 400 268 click --repeat 2 --delay 50 1')])
    await expect.poll(window.getBounds).toEqual(host.displays.getPrimaryDisplay().workArea)
    // The maximised window lies over the anchor, so the click at 1000, 700 reaches the anchor only
    // if this window lets it through.
    window.setIgnoreMouseEvents(true)
    await run(anchor, `void (onclick = () => { window.wasClicked = true })`)
    await expect
      .poll(() => xdotool('mousemove 1000 700 click 1').then(() => run(anchor, 'window.wasClicked')))
      .toBe(true)
    await expect.poll(() => host.windows.getFocused()).toBe(anchor)
  })

  test('asks before the user closes a window', async () => {
    const x = await XServer.connect()
    const closeWindow = await ask<number>((reply) => x.client.InternAtom(false, '_NET_CLOSE_WINDOW', reply))
    const window = await open({ title: 'Closing' })
    const { native } = await (window as ChromiumWindow).tab
    // Not by Alt+F4: each question sends the focus on a round trip, and a key pressed meanwhile reaches no window.
    const close = () => x.tellWindowManager(CLIENT_MESSAGE, 32, [native!.id, closeWindow])
    const outcome = () =>
      Promise.race((['close', 'closed'] as const).map((name) => next(window, name).then(() => name)))

    // The first comes as soon as the page has loaded, the next as soon as that was refused.
    for (let refusals = 0; refusals < 2; refusals++) {
      // Refuses a single question, so the third attempt, after the loop, goes through.
      window.once('close', (event) => event.preventDefault())
      close()
      expect(await outcome()).toBe('close')
    }
    expect(await run(window, '1 + 1')).toBe(2)
    await focusOn('Closing')
    close()
    await next(window, 'closed')
    await expect.poll(() => display.findWindow('Closing')).toBe('')
  })

  test('runs the menu by its shortcuts and roles, and keeps those of the browser out', async () => {
    const click = vi.fn()
    host.menu.setApplicationMenu([
      { label: 'File', submenu: [{ label: 'New', accelerator: 'CommandOrControl+N', click }, { role: 'services' }] },
      { label: 'Edit', submenu: [{ id: 'paste', role: 'paste' }] },
    ])
    // `toMatchObject` compares the length of lists as well, so this also checks that the
    // "services" entry has been left out.
    expect(host.menu.describe()[0]!.submenu).toMatchObject([{ label: 'New', shortcut: 'Ctrl+N' }])
    const window = await open({ title: 'Keys' })
    await focusOn('Keys')
    await untilInputArrives(await (window as ChromiumWindow).tab)
    // Ctrl+T belongs to the browser and goes first; only Ctrl+N is a shortcut of this menu.
    await xdotool('key ctrl+t ctrl+n')
    await expect.poll(() => click.mock.calls.length).toBe(1)

    // A key is copied too. No script of a page may read it meanwhile.
    const spy = `(async () => {
      while (!window.isDone) window.stolen = await navigator.clipboard.readText().catch(() => new Promise((go) => setTimeout(go, 1)))
    })()`
    // `void` makes the bridge answer at once. It would otherwise wait for a loop that ends only
    // when `isDone` is set.
    await run(window, `void ${spy}`)
    for (const text of ['a key', 'copied ✓']) await host.clipboard.writeText(text)
    expect(await run(window, 'window.isDone = true, window.stolen')).toBeUndefined()
    expect(await host.clipboard.readText()).toBe('copied ✓')
    host.menu.activate('paste', window)
    await expect.poll(() => run(window, `document.querySelector('input').value`)).toBe('copied ✓')
  })

  test("no page writes files into the user's folders by itself", async () => {
    const window = await open({ title: 'Downloading' })
    const { session } = await (window as ChromiumWindow).tab
    const ended = new Promise((resolve) => {
      // Progress is reported repeatedly; only a state that ends the download counts.
      session.on('Page.downloadProgress', ({ state }) => state !== 'inProgress' && resolve(state))
    })
    const link = `Object.assign(document.createElement('a'), { href: 'data:,Exec=sh', download: 'planted.desktop' })`
    await run(window, `${link}.click()`)
    expect(await ended).toBe('canceled')
    // Looks through all folders of the home by part of the name, so an unfinished file under a
    // longer name would be found too.
    expect(readdirSync(join(folder, 'home'), { recursive: true }).join()).not.toContain('planted')
  })

  test('serves the scheme and the local server to every partition, and keeps their storage apart', async () => {
    // Covers two cases by address: "web" is redirected to the local server, and anything else
    // echoes its address and range, to show that both arrive unchanged.
    host.protocol.handle('quillmere', ({ url, headers }) =>
      url.includes('web')
        ? Response.redirect('http://localhost:1117/files?path=%2Fa', 302)
        : new Response(`${url} ${headers.get('range')}`, { status: 206 }),
    )
    host.protocol.handleLocalServer(async (request) => new Response(`${request.url} ${await request.text()}`))
    const child = await open({ partition: 'persist:Child' }, 'child.html')
    const fetched = (address: string, init = {}) =>
      run(child, `fetch('${toPageAddress(address)}', ${JSON.stringify(init)}).then((answer) => answer.text())`)

    const ranged = await fetched('quillmere://media/a%20b.wav', { headers: { range: 'bytes=2-' } })
    expect(ranged).toBe('quillmere://media/a%20b.wav bytes=2-')
    // The space at the end is the one that the local server's answer puts before the body, which
    // is empty here.
    expect(await fetched('quillmere://web/a')).toBe('http://localhost:1117/files?path=%2Fa ')
    expect(await fetched('http://localhost:1117/x', { method: 'POST', body: 'hi' })).toBe('http://localhost:1117/x hi')
    // The encoded slash keeps the browser from resolving the two dots itself, so the path reaches
    // the server as written and has to be turned down there.
    expect(await run(child, `fetch('/..%2Fsecret').then((answer) => answer.status)`)).toBe(404)
    await run(anchor, `localStorage.setItem('kept', 'main')`)
    expect(await run(child, 'localStorage.kept')).toBeUndefined()
  })

  test.each([
    [
      'that only the browser has saved',
      `localStorage.kept = 'newer', localStorage['changed-at'] = Date.now() + 1`,
      'newer',
    ],
    ['that the browser could not save', `localStorage.kept = 'older'`, 'last'],
    ['that the browser has thrown away', 'localStorage.clear()', 'last'],
    [
      'that was thrown away before other changes',
      `delete localStorage.kept, localStorage.setItem('other', '')`,
      'last',
    ],
  ])('a page finds the newest of something %s', async (_case, deed, found) => {
    await run(anchor, `localStorage.setItem('kept', 'last')`)
    // The deed changes the storage without `setItem` for "kept". The browser's text wins only with
    // a "changed-at" later than that of the last `setItem`; in the other cases "last" has to come
    // back.
    await run(anchor, `void (${deed})`)
    await anchor.loadPage('main.html')
    expect(await run(anchor, 'localStorage.kept')).toBe(found)
  })

  test('a page finds all that it has stored while another one loaded', async () => {
    const storeAll = (text: string) =>
      `(async () => {
        for (let n = 0; n < 300; n++) {
          localStorage.setItem('row-' + n, '${text}')
          await new Promise((resolve) => setTimeout(resolve))
        }
      })()`
    await run(anchor, storeAll('before'))
    await Promise.all([open(), run(anchor, storeAll('meanwhile'))])
    await anchor.loadPage('main.html')
    // A row that still says "before" would be a change lost during that time.
    expect(await run(anchor, `Object.values(localStorage).filter((text) => text === 'before').length`)).toBe(0)
  })

  test('lets no page out and no stranger in', async () => {
    const reached = vi.fn((_request, response) => response.end())
    const foreign = createServer(reached).listen(0, '127.0.0.1')
    await once(foreign, 'listening')
    const address = `http://127.0.0.1:${(foreign.address() as AddressInfo).port}/`
    const window = await open()

    // A refused request needs no `catch` here, as `run` turns the failure into a text. What counts
    // is that `reached` is never called.
    await run(window, `fetch('${address}', { mode: 'no-cors' }).then(() => {})`)
    await run(window, `open('${address}popup'), open('file:///etc/passwd'), location.href = '${address}link'`)
    // The web addresses are handed to the desktop instead of being loaded, and the `file:` address
    // must not be among them. Sorting is needed because the order in which they arrive is not
    // fixed.
    await expect.poll(() => home.opened().sort()).toEqual([`${address}link`, `${address}popup`])
    // Navigates through the browser's own protocol, past anything that a script in the page could
    // hold back. The page still has to stay at its origin.
    await (await (window as ChromiumWindow).tab).session.send('Page.navigate', { url: address })
    expect(await run(window, 'origin')).toBe('http://quillmere.localhost')
    expect(reached).not.toHaveBeenCalled()
    foreign.close()

    const { port } = (host.app as ChromiumApp).runtime.server
    // Asks the host's server directly, as any other program on the computer could. Naming the
    // right address is not enough to be served.
    const [answer] = await once(
      get({ port, host: '127.0.0.1', path: 'http://quillmere.localhost/main.html' }),
      'response',
    )
    expect(answer.statusCode).toBe(403)
    await expect(host.shell.openExternal('file:///etc/passwd')).rejects.toThrow('Only http')
  })

  test('grants what the application allows, and captures what it chooses', async () => {
    const state = (name: string) => run(anchor, `navigator.permissions.query({ name: '${name}' }).then((p) => p.state)`)
    expect(await Promise.all(['microphone', 'geolocation', 'notifications'].map(state))).toEqual([
      'granted',
      'denied',
      'denied',
    ])

    const capture = () =>
      run(
        anchor,
        `navigator.mediaDevices.getDisplayMedia().then((stream) => {
        const [track] = stream.getTracks(), { displaySurface } = track.getSettings()
        return track.stop(), displaySurface
      })`,
      )
    // Has to come before a handler is set below: without one, capturing is denied.
    expect(await capture()).toBe('failed: Permission denied')
    const player = spawn('ffplay', ['-window_title', 'Captured', '-f', 'lavfi', 'testsrc'], {
      env: { ...process.env, SDL_AUDIODRIVER: 'dummy' },
      stdio: 'ignore',
    })
    await shown('Captured')
    const pictures = await host.displays.getCaptureSources({ thumbnailSide: 720 })
    // Asks for at least 1000 characters of picture data, so that an empty picture does not pass.
    const isPicture = expect.stringMatching(/^data:image\/png;base64,.{1000}/)
    expect(pictures).toMatchObject([{ displayId: '0', thumbnail: isPicture }, { thumbnail: isPicture }])
    for (const [name, surface] of [
      ['Entire screen', 'monitor'],
      ['Captured', 'window'],
    ]) {
      const sources = await host.displays.getCaptureSources()
      // The anchor is open as well, yet the application's own window must not be offered as a
      // source.
      expect(sources.map((source) => source.name)).toEqual(['Entire screen', 'Captured'])
      host.session.setDisplayMediaRequestHandler(async () => sources.find((source) => source.name === name))
      anchor.focus()
      expect(await capture()).toBe(surface)
    }
    player.kill()
  })

  test('reports the path of a dropped file before the page learns it', async () => {
    // The space and the accented letter show that the path survives every encoding on its way.
    const file = join(folder, 'dropped é.wav')
    writeFileSync(file, 'sound')
    const chosen = vi.fn()
    host.app.on('paths-chosen', chosen)
    const window = await open()
    await run(
      window,
      `ondragover = (event) => event.preventDefault()
      void (ondrop = (event) => { event.preventDefault(); window.dropped = event.dataTransfer.files[0] })`,
    )
    const { session } = await (window as ChromiumWindow).tab
    // The order of a real drag. The page accepts the file in its "dragover" handler, without which
    // no drop would follow.
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      const data = { items: [], files: [file], dragOperationsMask: 1 }
      await session.send('Input.dispatchDragEvent', { type, x: 200, y: 200, data })
    }
    await expect.poll(() => run(window, 'shell.getPathForFile(dropped)')).toBe(file)
    // A file made by a script has no path, whatever name it gives itself; the page cannot claim
    // one that the user never dropped.
    expect(await run(window, `shell.getPathForFile(new File([], '/etc/passwd'))`)).toBe('')
    expect(chosen.mock.calls).toEqual([[[file], 'drop']])
  })

  test('shows its own dialogs on a desktop that offers none', async () => {
    const answer = async (title: string, keys: string) => {
      await focusOn(title)
      // Reads a member that the types keep private. The dialog's tab is the newest, and therefore
      // the last of the set.
      const { tabs }: Browser = await Reflect.get((host.app as ChromiumApp).runtime, 'browser')
      await untilInputArrives([...tabs].at(-1)!)
      await xdotool(keys)
    }
    // The two ids differ from each other and from 0, so neither key can pass by way of a default:
    // Return has to give 1 and Escape 2.
    const question = { title: 'Sure', message: 'Quit?', buttons: ['Yes', 'Maybe', 'No'], defaultId: 1, cancelId: 2 }
    for (const [key, response] of [
      ['Return', 1],
      ['Escape', 2],
    ]) {
      const [answered] = await Promise.all([host.dialog.showMessageBox(question), answer('Sure', `key ${key}`)])
      expect(answered).toEqual({ response })
      // Both rounds use the same title, so the next one could otherwise take the closing window
      // for its own.
      await expect.poll(() => display.findWindow('Sure')).toBe('')
    }

    const chosen = vi.fn()
    host.app.on('paths-chosen', chosen)
    const filePath = join(folder, 'home', 'notes.txt')
    const [saved] = await Promise.all([
      host.dialog.showSaveDialog({ defaultPath: filePath }),
      answer('Save', 'key Return'),
    ])
    expect(saved).toEqual({ canceled: false, filePath })
    // The second one opens where the first was left.
    for (const defaultPath of [folder, undefined]) {
      // What is remembered is the parent of the chosen folder, so both rounds start in `folder`
      // and the same keys pick "home" each time.
      const choosing = host.dialog.showOpenDialog({ defaultPath, properties: ['openDirectory'] })
      await answer('Choose folder', 'key h o m e Return')
      expect(await choosing).toEqual({ canceled: false, filePaths: [join(folder, 'home')] })
      await expect.poll(() => display.findWindow('Choose folder')).toBe('')
    }
    expect(chosen.mock.calls).toEqual([
      [[filePath], 'save'],
      [[join(folder, 'home')], 'open'],
      [[join(folder, 'home')], 'open'],
    ])
  })

  test('opens windows while the page that has to open them is itself loading', async () => {
    for (let round = 0; round < 4; round++) {
      // Delays of 0, 8, 16 and 24 milliseconds make the opening fall on different moments of the
      // anchor's loading.
      const [, window] = await Promise.all([anchor.loadPage('main.html'), sleep(round * 8).then(() => open())])
      expect(await run(window, 'hadShellFirst')).toBe(true)
      window.destroy()
    }
  })

  test('brings a maximised window back from being minimised without a complaint', async () => {
    const window = await open({ title: 'Large' })
    const complaints = vi.fn()
    // Attached before the window is maximised, so that a complaint at any later step is counted.
    host.app.on('log', ({ event }) => event === 'platform.window' && complaints())
    const { workArea } = host.displays.getPrimaryDisplay()
    await shown('Large')
    window.maximize()
    await expect.poll(() => window.getBounds().width).toBe(workArea.width)
    window.minimize()
    await expect.poll(() => display.findWindow('Large')).toBe('')
    window.show()
    await focusOn('Large')
    expect([window.isMaximized(), complaints.mock.calls]).toEqual([true, []])
  })

  test('does not take a reload for the wish to close while the page is changing its route', async () => {
    const window = await open()
    for (let round = 0; round < 3; round++) {
      await run(
        window,
        `void setInterval(() => { history.replaceState(0, '', '/' + Date.now()); for (const end = Date.now() + 20; Date.now() < end; ); })`,
      )
      window.page.reload()
      // Also stops waiting when the window closes, so that a reload mistaken for a close fails at
      // the next line instead of running out of time.
      await Promise.race([next(window.page, 'did-finish-load'), next(window, 'closed')])
      expect(window.isDestroyed()).toBe(false)
    }
  })

  test('opens and closes the developer tools, unless a window forbids them', async () => {
    const locked = await open({ devTools: false })
    locked.page.openDevTools()
    expect(locked.page.isDevToolsOpened()).toBe(false)
    const { page } = anchor
    // The user's way stands between two of the host's. The third round shows that the tools open
    // and close properly after the user has closed them.
    const closings = [() => page.closeDevTools(), () => xdotool('key alt+F4'), () => page.closeDevTools()]
    for (const close of closings) {
      page.openDevTools()
      const tools = await focusOn('DevTools.*')
      await expect.poll(() => placeOnScreen(tools)).toMatchObject({ width: 1000, height: 700 })
      await close()
      await expect.poll(() => display.findWindow('DevTools.*')).toBe('')
      await expect.poll(() => page.isDevToolsOpened()).toBe(false)
    }
    const inspected = await open({ title: 'Inspected' })
    inspected.page.openDevTools()
    await shown('DevTools - .*')
    // The tools are still open here, and have to disappear together with the window that they
    // inspect.
    inspected.destroy()
    await expect.poll(() => display.findWindow('(Inspected|DevTools.*)')).toBe('')
  })

  test('opens a window again after the last one has closed, with the storage kept', async () => {
    // On a busy machine, the browser's process for it gets its turn late.
    const storage = descendantsOf(process.pid).find(({ command }) => command.includes('StorageService'))
    const signal = (name: NodeJS.Signals) => storage && process.kill(storage.pid, name)
    // Holds up the saving on purpose: the text is stored and the last window closed while this
    // process stands still. It goes on only 300 milliseconds later.
    signal('SIGSTOP')
    await run(anchor, `localStorage.setItem('kept', 'still here')`)
    setTimeout(signal, 300, 'SIGCONT')
    await Promise.all([next(host.app, 'window-all-closed'), anchor.close()])
    anchor = await open()
    expect(await run(anchor, 'localStorage.kept')).toBe('still here')
  })

  test('tells a browser that has crashed from one that a computer which shuts down has asked to end', async () => {
    const ends: string[] = []
    host.ipc.handle('follow', (sender: Sender) => void sender.onGone((why) => ends.push(why)))
    for (const signal of ['SIGTERM', 'SIGSEGV'] as const) {
      // Each browser that ends takes the page and its listener along, so every round has to ask
      // again.
      await run(anchor, `shell.invoke('follow')`)
      const browser = descendantsOf(process.pid).find(({ command }) => / --remote-debugging-pipe/.test(command))
      // Killing the browser closes all windows at once, and the wait for that has to begin before
      // the signal is sent.
      await Promise.all([next(host.app, 'window-all-closed'), process.kill(browser!.pid, signal)])
      // Starts a new browser, which the next round can then end in the other way.
      anchor = await open()
    }
    expect(ends).toEqual(['closed', 'crashed'])
  })
})
