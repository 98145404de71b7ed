import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { DictationSystemStatus } from '@shared/dictation/system'
import { buildFolder, cacheFolder } from '../../scripts/setup/folders.mjs'
import { isBuildFresh } from '../../scripts/setup/freshness.mjs'
import { type AppOptions, createApp, type TestApp } from './app'
import { startBus, type TestDisplay } from './desktop'
import type { Sentence } from './librivox'
import { shown } from './main-window'
import type { SoundServer } from './sound-server'
import { waitFor } from './wait'

export const HELPER = 'quillmere-cli'
export const WHISPER_RUNNER = 'quillmere-dictation-app-v4'
const ACCESSIBILITY = '/usr/libexec/at-spi-bus-launcher'

/** The application on a desktop where somebody works: with a window manager, a session bus and a microphone. */
export async function startAtDesk(sound: SoundServer, options: AppOptions = {}) {
  // A socket's path must be short.
  const folder = mkdtempSync('/tmp/qm-desk-')
  const bus = await startBus(folder)
  const env = { ...sound.env, DBUS_SESSION_BUS_ADDRESS: bus.address, ...options.env }
  const app = await createApp({ ...options, display: 'x11', env })
  const desktop = app.desktop!
  const programs: { stop(): void }[] = [bus]
  /** Starts a program of the user's, which ends with the desk. */
  const open: Opener = (program, ...args) => {
    const own = { ...process.env, ...desktop.env, ...env, HOME: folder, LANG: 'C.UTF-8', NO_AT_BRIDGE: '' }
    // Only a journey that plays such a desktop has one, and no program could show there.
    Object.assign(own, { WAYLAND_DISPLAY: undefined })
    const child = spawn(program, args, { env: own, stdio: 'ignore' })
    // The one that starts a bus of its own takes that along only when it is asked to end.
    const running = { stop: () => void child.kill(program === ACCESSIBILITY ? 'SIGTERM' : 'SIGKILL') }
    programs.push(running)
    return running
  }
  const desk = {
    app,
    desktop,
    busAddress: bus.address,
    /** A terminal that keeps what is typed into it, key by key, in a file. */
    openTerminal: (name: string) => openTerminal(desktop, open, join(folder, name)),
    /** An editor with an empty text, which has the keyboard. */
    openEditor: (name: string) => openEditor(desktop, open, join(folder, `${name}.txt`)),
    async dispose() {
      await app.dispose()
      for (const { stop } of programs.reverse()) stop()
      rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 })
    },
  }
  try {
    open(ACCESSIBILITY, '--launch-immediately')
    await waitFor('the desktop accessibility', async () =>
      (await desktop.run('xprop', '-root', 'AT_SPI_BUS')).includes('unix:'),
    )
    await app.start()
    await shown(app)
    return desk
  } catch (error) {
    await desk.dispose()
    throw error
  }
}

export type Desk = Awaited<ReturnType<typeof startAtDesk>>

type Opener = (program: string, ...args: string[]) => { stop(): void }

async function findProgram(desktop: TestDisplay, name: string) {
  const find = () => desktop.run('xdotool', 'search', '--onlyvisible', '--name', name).catch(() => '')
  const window = await waitFor(name, async () => (await find()).split('\n')[0])
  const focus = () => desktop.run('xdotool', 'windowactivate', '--sync', window)
  await focus()
  return { window, focus }
}

async function openTerminal(desktop: TestDisplay, open: Opener, file: string) {
  writeFileSync(file, '')
  const { stop } = open('xterm', '-u8', '-T', basename(file), '-e', `stty -icanon -echo; cat > '${file}'`)
  const place = await findProgram(desktop, basename(file))
  return { ...place, close: stop, read: async () => readFileSync(file, 'utf8') }
}

async function openEditor(desktop: TestDisplay, open: Opener, file: string) {
  writeFileSync(file, '')
  const { stop } = open('mousepad', '--disable-server', file)
  const place = await findProgram(desktop, basename(file))
  return {
    ...place,
    close: stop,
    /** What the user sees in it. */
    async read(): Promise<string> {
      await desktop.run('xdotool', 'key', 'ctrl+s')
      return readFileSync(file, 'utf8').trim()
    },
  }
}

export type Editor = Awaited<ReturnType<typeof openEditor>>

/** The windows that have had the keyboard since then. */
export async function watchFocus({ env }: TestDisplay) {
  const windows: string[] = []
  const watcher = spawn('xprop', ['-root', '-spy', '_NET_ACTIVE_WINDOW'], { env: { ...process.env, ...env } })
  watcher.stdout.on('data', (text) => windows.push(...(String(text).match(/0x[0-9a-f]+/g) ?? [])))
  await waitFor('the focused window', () => windows.length > 0)
  return () => {
    watcher.kill()
    return [...new Set(windows.map(Number))]
  }
}

/** The command by which people start Quillmere from its sources; whatever was built and fetched is not done again. */
export function startedFromSources() {
  // It would build anew, under the feet of all other journeys.
  if (!isBuildFresh(buildFolder())) throw new Error('Sources have changed since the last build: npm run build')
  const clean = 'env -u NODE_ENV -u QM_GITHUB_API_URL -u QM_SKIP_FIRST_MODEL'
  return {
    launcher: () => ['sh', '-c', `shift; exec ${clean} "$0" scripts/start.mjs "$@"`],
    env: { XDG_CACHE_HOME: dirname(cacheFolder()), QM_QUIET: '0' },
  }
}

/** By its place on the keyboard, as a person finds it. */
export const CONTROL_RIGHT = 105

/**
 * Chooses settings of dictation, switches it on, and starts anew. After a mere reload, the settings before would still
 * count for a while, and dictation seem ready.
 */
export async function configure({ app }: Desk, general: Record<string, unknown> = {}): Promise<void> {
  const saved = { state: { general: { language: 'en', model: 'Tiny', ...general }, system: { isEnabled: true } } }
  await app.page.evaluate(
    (value: string) => localStorage.setItem('dictation-config-storage-v2', value),
    JSON.stringify({ ...saved, version: 2 }),
  )
  await app.restart()
  await shown(app)
  await isReady(app)
}

/** Resolves when the key works. */
export async function isReady(app: TestApp): Promise<void> {
  const bindings = () => app.action<{ enabled: boolean }[]>('shortcut.getAllShortcutBindings')
  await waitFor('the dictation key', async () => (await bindings()).some(({ enabled }) => enabled))
  await waitFor('dictation', () => app.action<boolean>('dictationSystem.isInitialized'))
}

export const waitForStatus = (app: TestApp, ...wanted: DictationSystemStatus[]) =>
  waitFor(`dictation to be "${wanted.join('" or "')}"`, async () =>
    wanted.includes(await app.action('dictationSystem.getStatus')),
  )

const lastWord = ({ text }: Sentence) => text.split(' ').at(-1)!

/** Somebody who dictates into that editor, with right Ctrl unless they have another way to begin and end. */
export function speakInto(desk: Desk, editor: Pick<Editor, 'read'>, sound: SoundServer) {
  const tap = (): Promise<unknown> => desk.desktop.run('xdotool', 'key', CONTROL_RIGHT)
  const countTyped = () => desk.app.output.split('ipc.dictationSystem.inputProcessedText').length
  /** Answers what has come into the editor, once it ends with the last word. */
  return async (sentence: Sentence, { begin = tap, end = tap, last = lastWord(sentence) } = {}): Promise<string> => {
    const [before, typed] = [await editor.read(), countTyped()]
    await begin()
    await waitForStatus(desk.app, 'dictating')
    await sound.speak(sentence.path)
    await end()
    // To read some editors takes a key, which must not come between those of the text.
    await waitFor('the typing', () => countTyped() > typed)
    let text = ''
    return await waitFor(`"${last}"`, async () => {
      text = (await editor.read()).slice(before.length).trim()
      return new RegExp(`\\b${last}\\W*$`, 'i').test(text) && text
    }).catch(() => {
      throw new Error(`What came was: ${text}`)
    })
  }
}
