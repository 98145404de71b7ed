/*
 * Drives the application from outside through a `TestApp`: requests go in by `app.action` and
 * `app.database`, page code runs by `app.page.evaluate`, and the outcome is read from answers,
 * events, files, windows and processes. The tests of the first group share one running
 * application, so what one of them picks, stores or opens is still there for the next. Tests that
 * kill it, start it in a special way or expect it to end have an instance of their own, disposed
 * when the test finishes. States that need time to settle are polled instead of read once.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { get } from 'node:http'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { toPageAddress } from '@shared/page-address'
import type { AppConfig } from '@shared/types/config'
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { type AppOptions, createApp, startApp, type TestApp } from './support/app'
import { shown } from './support/main-window'
import { tinyModel } from './support/models'
import { descendantsOf } from './support/processes'
import { waitFor } from './support/wait'

/**
 * `encodeURI` keeps the slashes and turns a space into `%20`, but it leaves `#` and `?` as they
 * are. The file names in these tests have neither, and one test adds a query of its own behind the
 * address.
 */
const mediaAddress = (file: string) => toPageAddress(`quillmere://media${encodeURI(file)}`)

/** A live runner that no longer notices anything, not even that its application has gone. */
async function hungRunner(folder: string): Promise<ChildProcess> {
  const runner = spawn(join(folder, 'quillmere-realtime-app-v3'), ['--model', await tinyModel()], { stdio: 'pipe' })
  // SIGKILL also ends a stopped process, whereas a gentler signal would stay pending until the
  // process was continued.
  onTestFinished(() => void runner.kill('SIGKILL'))
  // The first output shows that the runner is up. A stop sent sooner could freeze it before it had
  // begun its work.
  await once(runner.stdout, 'data')
  // SIGSTOP cannot be caught. The process stays alive but runs no more code, so it cannot react to
  // a closed pipe or a polite request to end.
  runner.kill('SIGSTOP')
  return runner
}

async function startForThisTest(options?: AppOptions) {
  const app = await startApp(options)
  // The disposal belongs to the test that is running, so this helper has to be called from within
  // a test and not from a `beforeAll`.
  onTestFinished(() => app.dispose())
  return app
}

describe('the running application', () => {
  let app: TestApp
  beforeAll(async () => {
    app = await startApp()
    await shown(app)
  })
  afterAll(() => app.dispose())

  // The fetch runs inside the page, so that it goes the way of the page's own requests. The bytes
  // come back as a plain array, which `toEqual` can compare with literals. Without `range` no such
  // header is sent and the whole file is asked for.
  const fetchInPage = (address: string, range?: string) =>
    app.page.evaluate(
      async (asked) => {
        const answer = await fetch(asked.address, { headers: asked.range ? { range: asked.range } : {} })
        const bytes = [...new Uint8Array(await answer.arrayBuffer())]
        return { status: answer.status, range: answer.headers.get('content-range'), bytes }
      },
      { address, range },
    )

  test('answers requests, and fails them with a translation key or a clear text', async () => {
    const space = await app.database<{ id: number }>('space.addOne', { name: 'Interviews' })
    expect(await app.database('space.getOne', space.id)).toMatchObject({ name: 'Interviews' })

    // The anchors demand the bare key: a message with anything before or after it would fail here.
    await expect(app.action('utils.openLink', 'file:///bin/sh')).rejects.toThrow(/^error\.pleaseTryAgain$/)
    await expect(app.action('utils.openPath', '/etc/passwd')).rejects.toThrow(/^error\.pathNotAllowed$/)
    // `constructor` is inherited by ordinary objects, so a lookup that went up the prototype chain
    // would find something to call. The last path names no method at all.
    for (const path of ['utils.nothing', 'utils.constructor', 'nothing']) {
      await expect(app.action(path)).rejects.toThrow('Invalid action')
    }
  })

  test('opens a child window with a bridge of its own, and sends an event when it closes', async () => {
    // Collecting starts before the window exists, so the event cannot slip by between the closing
    // and the first look.
    const closed = await app.collectEvents('window.closed')
    expect(await app.action('windows.openChildWindow', 'CaptionWindow')).toBe(true)
    const caption = await app.findPage(/caption\.html/)
    expect(await caption.evaluate(`api.action('feature.getTheme')`)).toBe('light')
    await expect.poll(() => caption.evaluate('[innerWidth, innerHeight]')).toEqual([900, 180])

    await app.action('windows.closeWindow', 'CaptionWindow')
    // The list fills as events arrive, with one array of arguments for each. An equal list
    // therefore also proves that the event came just once.
    await expect.poll(() => closed).toEqual([['CaptionWindow']])
  })

  test('streams a file by byte ranges, but only once the user has picked it', async () => {
    const file = join(app.home, 'long talk é.wav')
    execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=duration=300', file])
    const content = readFileSync(file)
    // The same address is asked for before and after the pick, so the pick alone makes the
    // difference between 502 and 206.
    expect((await fetchInPage(mediaAddress(file), 'bytes=0-9')).status).toBe(502)

    await app.pickFiles({}, file)
    // Both ends of a byte range are included, so 5000000-5000009 means ten bytes, while `subarray`
    // leaves its end out and needs 5_000_010.
    expect(await fetchInPage(mediaAddress(file), 'bytes=5000000-5000009')).toEqual({
      status: 206,
      range: `bytes 5000000-5000009/${content.length}`,
      bytes: [...content.subarray(5_000_000, 5_000_010)],
    })

    // More players than the browser has connections: none may keep one to itself.
    const firstPiece = app.page.waitForResponse((answer) => answer.request().resourceType() === 'media')
    const positions = await app.page.evaluate(async (address) => {
      // The number in the query gives each player an address of its own, so the browser cannot let
      // them share a single download.
      const players = Array.from({ length: 8 }, (_, index) => new Audio(`${address}?${index}`))
      const seek = (player: HTMLAudioElement) =>
        new Promise((resolve) => {
          // The position is set once the duration is known. Both handlers are attached in the same
          // turn in which the player was made, before any of its events can fire.
          player.onloadedmetadata = () => Object.assign(player, { currentTime: 150 })
          player.onseeked = () => resolve([player.currentTime, player.duration])
        })
      return Promise.all(players.map(seek))
    }, mediaAddress(file))
    // The tone has 44,100 samples of two bytes a second, so second 150 lies some 13 million bytes
    // into the file. A player gets there only by a new range request, not by what it loaded first.
    expect(positions).toEqual(Array(8).fill([150, 300]))
    // An answer of 512 KiB is about six seconds of this sound, so the file is handed out in
    // pieces. The wait for it was set up before the players were made, or the first answer could
    // have been missed.
    expect((await firstPiece).headers()).toMatchObject({ 'content-length': '524288', 'cache-control': 'no-store' })
  })

  test('serves a dropped file', async () => {
    const file = join(app.home, 'dropped.mp3')
    writeFileSync(file, 'abc')
    // An element takes a drop only if `dragover` is prevented. The zone covers the whole window
    // and removes itself after the drop, because the next tests use the same page.
    await app.page.evaluate(`document.body.append(Object.assign(document.createElement('div'), {
      id: 'zone',
      style: 'position: fixed; inset: 0; z-index: 99999',
      ondragover: (event) => event.preventDefault(),
      ondrop(event) {
        event.preventDefault()
        window.droppedPath = utils.webUtils.getPathForFile(event.dataTransfer.files[0])
        this.remove()
      },
    }))`)
    await app.dropFiles(app.page.locator('#zone'), [file])
    await expect.poll(() => app.page.evaluate('window.droppedPath')).toBe(file)
    // The numbers are the characters of "abc". No `pickFiles` came before, so dropping the file
    // and asking for its path is enough to have it served.
    expect((await fetchInPage(mediaAddress(file))).bytes).toEqual([97, 98, 99])
  })

  test('keeps foreign origins out, and opens their links in the browser', async () => {
    await app.page.evaluate(`location.href = 'https://example.org/help'`)
    await expect.poll(app.opened).toEqual(['https://example.org/help'])
    // The link went to the browser, while the page itself stayed where it was.
    expect(await app.page.evaluate('origin')).toBe('http://quillmere.localhost')

    const { server, dirs } = await app.page.evaluate<AppConfig>('api.config()')
    const file = join(dirs.audioLocation, 'private.wav')
    mkdirSync(dirs.audioLocation, { recursive: true })
    writeFileSync(file, 'a')
    const address = `http://localhost:${server.localServerPort}/files?path=${encodeURIComponent(file)}`
    // This success shows that the address and the file are right, so the refusals below must come
    // from the headers.
    expect((await fetchInPage(toPageAddress(address))).status).toBe(200)
    // These requests are sent from Node.js because a page may not set `Origin` or `Host` by
    // itself. Each round changes one of the two and leaves the other as usual.
    for (const headers of [{ origin: 'https://example.org' }, { host: 'example.org' }]) {
      const [answer] = await once(get(address, { headers }), 'response')
      // `resume` discards the body, which nobody reads, so that the response can end, and returns
      // the response itself.
      expect(answer.resume().statusCode).toBeGreaterThanOrEqual(400)
    }
  })

  test('leaves a page no way to others past its proxy', async () => {
    // A plain UDP socket plays the STUN server. Any datagram that reaches it would show that the
    // page can send past the proxy.
    const stranger = createSocket('udp4')
    onTestFinished(() => void stranger.close())
    const heard = vi.fn()
    stranger.on('message', heard).bind(0, '127.0.0.1')
    await once(stranger, 'listening')
    await app.page.evaluate(async (port) => {
      const connection = new RTCPeerConnection({ iceServers: [{ urls: `stun:127.0.0.1:${port}` }] })
      // Without a channel or a track there would be nothing to connect, and the browser would
      // gather no candidates.
      connection.createDataChannel('words')
      const isOver = new Promise((resolve) => {
        // An empty candidate marks the end of the gathering. The silence of the socket proves
        // something only after that.
        connection.onicecandidate = ({ candidate }) => candidate ?? resolve(undefined)
      })
      await connection.setLocalDescription()
      await isOver
    }, stranger.address().port)
    expect(heard).not.toHaveBeenCalled()
  })

  test('gives a page neither settings nor database nor browser data, even from a folder that the user picked', async () => {
    await app.pickFiles({ directory: true }, app.userData)
    writeFileSync(join(app.userData, 'plain.txt'), 'a')
    // Reading a plain file from the same folder succeeds first, which shows that the pick took
    // effect and that the refusals below are exceptions to it.
    expect(await app.action('file.readText', join(app.userData, 'plain.txt'))).toBe('a')
    for (const name of ['data/config.json', 'data/media-note.db', 'browser/Default/Preferences']) {
      const file = join(app.userData, name)
      await expect(app.action('file.readText', file)).rejects.toThrow('error.pathNotAllowed')
      expect((await fetchInPage(toPageAddress(`quillmere://media${encodeURI(file)}`))).status).toBe(502)
    }
  })

  test('survives a reload on any route', async () => {
    await app.page.goto('http://quillmere.localhost/some/route')
    await app.page.reload()
    expect(await app.action('feature.getTheme')).toBe('light')
  })
})

test('killed at any moment, it leaves no process and starts again with settings and database whole', async () => {
  const app = await startForThisTest()
  await app.action('feature.setTrayEnabled', true)
  await app.page.evaluate(`localStorage.setItem('kept', 'yes')`)
  // The kill must not come before the stored value has reached this file, because the last check
  // of the test depends on it.
  await expect.poll(() => readFileSync(join(app.userData, 'browser', 'stored.json'), 'utf8')).toContain('"kept"')
  await app.database('space.addOne', { name: 'Before the kill' })
  // Answers once the writing is well under way, and goes on until the kill.
  await app.page.evaluate(`new Promise(async (isBusy, fail) => {
    for (let round = 1; ; round++) {
      await Promise.all([api.database('space.addOne', { name: 'Busy' }), api.action('feature.setTheme', 'light')]).catch(fail)
      if (round === 20) isBusy()
    }
  })`)
  // The loop reports back at round 20 but has no end, so the kill falls amid writes to both the
  // database and the settings.
  await app.kill()

  // Three more starts are cut off at different ages, so that a kill can also hit an application
  // that is still coming up.
  for (const ms of [150, 400, 800]) {
    app.process = app.spawn([])
    await sleep(ms)
    await app.kill()
  }
  // All processes have to be gone before the storage folder is removed below, or a browser that is
  // still alive could write to it.
  await expect.poll(() => app.leftProcesses()).toEqual([])
  // After some writes that a full disk refuses, the browser throws away all that pages have stored.
  rmSync(join(app.userData, 'browser', 'Default', 'Local Storage'), { recursive: true })

  await app.start()
  expect(await app.action('feature.getTrayEnabled')).toBe(true)
  expect(await app.database('space.getAll')).toContainEqual(expect.objectContaining({ name: 'Before the kill' }))
  // The browser's own copy was deleted, so the value has been brought back from elsewhere.
  expect(await app.page.evaluate(`localStorage.getItem('kept')`)).toBe('yes')
})

test.runIf(process.platform === 'linux')('a speech runner that hung in a crash ends at the next start', async () => {
  const app = await startForThisTest()
  await app.kill()
  const scripts = join(app.userData, 'data', 'scripts', 'whisper-scripts')
  // That of another data folder belongs to a copy that may be in use.
  const elsewhere = join(app.home, 'whisper-scripts')
  // Both runners are the same program and differ only in their folder, which is thus the one thing
  // to tell them apart by.
  cpSync(scripts, elsewhere, { recursive: true })
  const others = await hungRunner(elsewhere)
  const leftover = await hungRunner(scripts)
  await app.start()
  // `signalCode` is set when the process has really ended. Checking the other runner only
  // afterwards gives the clean-up time to do wrong by it.
  await expect.poll(() => leftover.signalCode).toBe('SIGKILL')
  expect(others.signalCode).toBeNull()
})

describe.runIf(process.platform === 'linux')('on a display', () => {
  test('a second copy brings the first forward, and closing the window quits', async () => {
    const app = await startForThisTest({ display: 'x11' })
    const desktop = app.desktop!
    // The id is kept so that the later checks can tell the return of this window from the opening
    // of a new one.
    const id = await waitFor('the main window', () => desktop.findWindow('Quillmere'))
    await expect.poll(() => desktop.run('xdotool', 'getwindowgeometry', id)).toContain('1100x700')

    await app.action('windows.hideWindow', 'MainWindow')
    await expect.poll(() => desktop.findWindow('Quillmere')).toBe('')
    // The second copy hands over and ends without an error, while the first keeps running.
    expect((await app.run()).code).toBe(0)
    // Not the "active window", which the window manager goes on naming while it is hidden.
    await expect.poll(() => desktop.findWindow('Quillmere')).toBe(id)
    // `void` hides the value of the assignment, a function, which `evaluate` would otherwise try
    // to send back.
    await app.page.evaluate('void (onkeydown = () => { window.hadInput = true })')
    // The key is pressed anew at each try, since the first presses may come before the window has
    // the keyboard. Input that arrives proves the focus.
    await expect
      .poll(() => desktop.run('xdotool', 'key', 'shift').then(() => app.page.evaluate('window.hadInput')))
      .toBe(true)

    // A recording keeps a dialog over the window for hours, which leaves its buttons in reach.
    await app.page.getByRole('button', { name: 'Settings' }).click()
    // The open dialog hides what is behind it from the accessibility tree, so hidden buttons are
    // included in the search. `nth(1)` takes the second match.
    await app.page.getByRole('button', { name: 'Minimize', includeHidden: true }).nth(1).click()
    await expect.poll(() => desktop.findWindow('Quillmere')).toBe('')
    await app.run()
    await expect.poll(() => desktop.findWindow('Quillmere')).toBe(id)

    // There is no tray host here, so the window must not merely hide.
    await app.action('feature.setTrayEnabled', true)
    expect(await app.endBy(() => desktop.run('xdotool', 'key', 'alt+F4'))).toBe(0)
    await expect.poll(() => app.leftProcesses()).toEqual([])
  })

  test('a folder can be chosen on a bare X server', async () => {
    const app = await startForThisTest({ display: 'bare-x11' })
    expect(await app.pickFiles({ directory: true }, app.home)).toEqual([app.home])
  })

  test('without one, it says how to run headless', async () => {
    const app = await createApp({ display: 'bare-x11', env: { DISPLAY: '' } })
    onTestFinished(() => app.dispose())
    expect(await app.run()).toEqual({ code: 1, output: expect.stringContaining('--headless') })
  })
})

test('a browser that does not start ends the application with a reason', async () => {
  // The command exits at once with a failure, so the application waits for a window that cannot
  // come.
  const app = await createApp({ env: { QM_BROWSER: '/usr/bin/false' } })
  onTestFinished(() => app.dispose())
  expect(await app.run()).toEqual({ code: 1, output: expect.stringContaining('ended before it opened a window') })
})

test('opens no debugging port unless asked to', async () => {
  const app = await createApp()
  onTestFinished(() => app.dispose())
  app.process = app.spawn([])
  await waitFor('the page', () => app.output.includes('Page finished loading'))
  const commands = descendantsOf(app.process.pid!).map(({ command }) => command)
  // This check also proves that the browser is among the commands. Without it, an empty list would
  // satisfy the next one.
  expect(commands.join()).toContain('--remote-debugging-pipe')
  expect(commands.join()).not.toContain('--remote-debugging-port')
  expect(await app.quit()).toBe(0)
})
