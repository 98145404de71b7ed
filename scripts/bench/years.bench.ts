/*
 * Runs the application on a filled library and on a new one, and reports how much slower or larger
 * the filled one is. Each is first started and quit repeatedly to time the list of notes, then
 * opened once and kept open for the measurements of memory, switching and events. Meanwhile a
 * module loaded into Node writes silences of the main process to a file. That file is read last,
 * so that it covers all the work since `openNotes` set `answersSince`.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { createApp, type TestApp } from '../../tests/support/app'
import { goTo, shown } from '../../tests/support/main-window'
import { waitFor } from '../../tests/support/wait'
import { ROOT } from '../setup/folders.mjs'
import { createLibrary, FILLED, NEW, newestNoteOf } from './filled-library'
import { timeSwitch } from './library-screen'
import { millisecondsOf, report, sideBySide } from './measure'

// Whoever has used the application for ten years must not notice it. A filled library stands beside a new one.

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 5)
/**
 * Both names are looked for in the output of the application, from the point where it ended before
 * the start, so that an earlier start cannot answer for this one.
 */
const LIST_IS_READ = 'media.list.load'
const FIRST_ANSWER = 'ipc.config.get'
const WATCHED_FILES = 3

/**
 * Serves the type checker only and loads nothing here. `timeEvent` imports the real stores inside
 * the page.
 */
type Stores = typeof import('../../renderer/windows/automation-stores')

interface Library {
  app: TestApp
  silences: string
  /** When its main process first had something to answer, in milliseconds since the epoch. */
  answersSince: number
}

/**
 * The path of the silences is known only when `createApp` hands over the user data folder, so the
 * callback writes it into the `env` object that was passed along.
 */
async function prepare(size: typeof NEW): Promise<Library> {
  let silences = ''
  const watch = pathToFileURL(join(ROOT, 'scripts', 'bench', 'silence-watch.mjs'))
  const env = { QM_E2E: '1', QM_SKIP_FIRST_MODEL: '1', NODE_OPTIONS: `--import=${watch}`, QM_BENCH_SILENCES: '' }
  const app = await createApp({
    env,
    prepare(userData) {
      createLibrary(userData, size)
      silences = join(userData, 'silences')
      env.QM_BENCH_SILENCES = silences
    },
  })
  // Zero would let every silence count. `openNotes` has to set the real moment before
  // `longestSilence` is asked.
  return { app, silences, answersSince: 0 }
}

/** Until the page has the list of notes. */
async function startToList({ app }: Library): Promise<number> {
  // Starts the application, waits for the marker and quits again. The two seconds before quitting
  // are not part of the answer, and looking every 2 ms limits how exact it is.
  const from = app.output.length
  const ms = await millisecondsOf(async () => {
    app.process = app.spawn([])
    while (!app.output.includes(LIST_IS_READ, from)) await sleep(2)
  })
  await sleep(2000)
  await app.quit()
  return ms
}

async function openNotes(library: Library): Promise<void> {
  const { app } = library
  const from = app.output.length
  // Begins to wait before the application starts, so that the moment is taken when the answer
  // appears and not when `start` is through.
  const answers = waitFor('the first answer', () => app.output.includes(FIRST_ANSWER, from))
  const noted = answers.then(() => {
    library.answersSince = Date.now()
  })
  await Promise.all([app.start(), noted])
  await shown(app)
  await goTo(app, 'Note')
}

/**
 * A line holds the end of a silence, its length by the clock and the part spent working. After
 * 5000, the lines "4000 900 700" and "6000 140 90" give 140 and 90, since the first ended too
 * early. The two maxima may come from different lines. A missing or empty file gives zero for
 * both.
 */
function longestSilence({ silences, answersSince }: Library) {
  const lines = existsSync(silences) ? readFileSync(silences, 'utf8').trim().split('\n') : []
  const found = lines.map((line) => line.split(' ').map(Number)).filter(([end = 0]) => end > answersSince)
  const longest = (column: number) => Math.max(0, ...found.map((silence) => silence[column] ?? 0))
  return { clock: longest(1), worked: longest(2) }
}

async function heapMegabytes({ app: { page } }: Library): Promise<number> {
  const session = await page.context().newCDPSession(page)
  // Without this, garbage that happens to be waiting would count as memory in use.
  await session.send('HeapProfiler.collectGarbage')
  return (await session.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024
}

/** Does what the page does when one thing has ended. Answers the time until that is drawn. */
function timeEvent({ app }: Library, work: (stores: Stores) => Promise<unknown>): Promise<number> {
  // The page receives a string with the source of `work` in it. Such a function may therefore use
  // its argument and the page's globals, but nothing from this module. The timeout inside the
  // animation frame lets the clock run until the frame is drawn.
  return app.page.evaluate(`(async () => {
    const [media, linkHistory] = await Promise.all(
      ['@renderer/store/media.store', '@renderer/store/link-transcription/history.store'].map(__E2E_IMPORT__),
    )
    const startedAt = performance.now()
    await (${work})({ media, linkHistory })
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
    return performance.now() - startedAt
  })()`)
}

/**
 * Really adds a finished run to the library, so each round leaves one more behind in both.
 */
const finishFile = async ({ media }: Stores): Promise<void> => {
  const { api } = globalThis as never as {
    api: { database(path: string, ...args: unknown[]): Promise<{ id: number }> }
  }
  const { id } = await api.database('runHistory.addOne', 1, { version: 0, model: 'Tiny' })
  await api.database('runHistory.finishRun', id, [{ text: 'Hello', start: 0, stop: 100 }])
  await media.useMediaStore.getState().actions.refreshListAfter(1)
}

/**
 * Stores nothing first, unlike `finishFile`: only the refresh of one task is timed.
 */
const finishLink = async ({ linkHistory }: Stores): Promise<void> => {
  await linkHistory.useLinkTranscriptionHistoryStore.getState().actions.refreshTask('link-1')
}

/**
 * Shared by both libraries and all rounds. Every file gets a new name, so an earlier one cannot be
 * mistaken for its news.
 */
let copies = 0

/** From the copy to the news in the window. The file holds no sound, so that no engine takes part. */
async function timeWatchedFile({ app }: Library): Promise<number> {
  const name = `late ${++copies}.mp3`
  // Also looks among the active tasks, so the file counts as soon as the window knows of it,
  // finished or not.
  const isThere = `__E2E_IMPORT__('@renderer/store/watch.store').then(({ useWatchStore }) => {
    const { tasks, activeTasks } = useWatchStore.getState()
    return [...tasks, ...activeTasks].some(({ fileName }) => fileName === ${JSON.stringify(name)})
  })`
  return millisecondsOf(async () => {
    writeFileSync(join(app.userData, 'watched', '0', name), name)
    await waitFor('the news of the file', () => app.page.evaluate<boolean>(isThere))
  })
}

const [filled, fresh] = [await prepare(FILLED), await prepare(NEW)]
try {
  // This time is thrown away, so that what only a very first start has to load does not burden a
  // measured one.
  await startToList(fresh)
  const starts = await sideBySide(
    ROUNDS,
    () => startToList(filled),
    () => startToList(fresh),
  )
  report('start to the first list of notes', { ...starts, unit: 'ms', ratioAtMost: 1.5 })

  for (const library of [filled, fresh]) await openNotes(library)
  await sleep(10_000)
  const heaps = { filled: await heapMegabytes(filled), fresh: await heapMegabytes(fresh) }
  report('memory of the main window: more than new', { ours: heaps.filled - heaps.fresh, unit: 'MB', atMost: 100 })

  // Reports a difference, not a ratio: 180 ms against 120 ms is 60 and stays within the limit of
  // 100.
  const compare = async (name: string, rounds: number, work: (library: Library) => Promise<number>) => {
    const { ours, bare } = await sideBySide(
      rounds,
      () => work(filled),
      () => work(fresh),
    )
    report(`${name}: longer than in a new library`, { ours: ours - bare, unit: 'ms', atMost: 100 })
  }
  for (const { app } of [filled, fresh]) await app.page.getByTestId('workspace-selector-open-button').click()
  // Only the way back to space 1 is reported. Ending there also gives the next round the same
  // beginning.
  await compare('a change of space', ROUNDS, async ({ app: { page } }) => {
    await timeSwitch(page, { id: 2, firstName: newestNoteOf(2) })
    await sleep(2000)
    return timeSwitch(page, { id: 1, firstName: newestNoteOf(1) })
  })
  // Until the folders have been looked through.
  await sleep(15_000)
  await compare('one finished file', ROUNDS, (library) => timeEvent(library, finishFile))
  await compare('one finished link', ROUNDS, (library) => timeEvent(library, finishLink))
  await compare('one watched file', WATCHED_FILES, timeWatchedFile)

  const silence = { ours: longestSilence(filled), bare: longestSilence(fresh) }
  const name = 'the main process answers nobody for'
  report(`${name}, by the clock`, { ours: silence.ours.clock, bare: silence.bare.clock, unit: 'ms', atMost: 100 })
  report(`${name}, at work`, { ours: silence.ours.worked, bare: silence.bare.worked, unit: 'ms', atMost: 100 })
} finally {
  await Promise.all([filled.app.dispose(), fresh.app.dispose()])
}
