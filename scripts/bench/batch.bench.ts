import { linkSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { execa } from 'execa'
import { startApp } from '../../tests/support/app'
import { BatchScreens } from '../../tests/support/batch-screens'
import { ffmpeg, recordSpeech, SENTENCES } from '../../tests/support/librivox'
import { installTinyModel } from '../../tests/support/models'
import { enginesOf } from '../../tests/support/transcription'
import { waitFor } from '../../tests/support/wait'
import { millisecondsOf, report, sideBySide } from './measure'
import { compareWithBareRun, fiveMinutesOfSpeech } from './speech'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 5)
const DROPPED_FILES = 200

const app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
const screens = new BatchScreens(app)
const file = (name: string) => join(app.home, 'bench', name)
const paths = Array.from({ length: DROPPED_FILES }, (_, index) => file(`part ${index}.mp3`))

/**
 * The longest that a timer of the page had to wait beyond its time, since the last asking. The turns that bring a drag
 * are counted apart: before any page hears of one, the browser holds it up to look up the type of each file.
 */
async function watchWindow(): Promise<(during?: 'work' | 'drag') => Promise<number>> {
  await app.page.evaluate(`{
    let last = performance.now()
    let during = 'work'
    globalThis.longestWaits = { work: 0, drag: 0 }
    for (const type of ['dragenter', 'drop']) addEventListener(type, () => (during = 'drag'), true)
    setInterval(() => {
      longestWaits[during] = Math.max(longestWaits[during], performance.now() - last - 10)
      during = 'work'
      last = performance.now()
    }, 10)
  }`)
  return (during = 'work') =>
    app.page.evaluate<number>(`{ const longest = longestWaits.${during}; longestWaits.${during} = 0; longest }`)
}

async function measureChecking(): Promise<void> {
  // Each is a little quieter than the last, so that none is a duplicate.
  await ffmpeg('-i', SENTENCES[0].path, ...paths.flatMap((path, index) => ['-af', `volume=${1 - index / 400}`, path]))
  const times = await sideBySide(
    ROUNDS,
    async () => {
      const time = await millisecondsOf(() => screens.drop(paths))
      await screens.dialog.getByText(`${DROPPED_FILES} in all`).waitFor()
      await screens.dialog.press('Escape')
      await screens.dialog.waitFor({ state: 'detached' })
      return time
    },
    () =>
      millisecondsOf(async () => {
        for (const path of paths) await execa('ffmpeg', ['-i', path], { reject: false })
      }),
  )
  report(`check ${DROPPED_FILES} dropped files`, { ...times, unit: 'ms', ratioAtMost: 1.2 })
}

async function measureTranscribing(): Promise<void> {
  const talk = await recordSpeech(file('talk.mp3'), fiveMinutesOfSpeech(), '-ar', '44100')
  let round = 0

  /** The same file under a new name, so that it is converted anew. Dropped twice, it opens the batch dialog alone. */
  async function ours(whileRunning?: () => Promise<void>): Promise<number> {
    const name = `talk ${++round}.mp3`
    linkSync(talk, file(name))
    await screens.drop([file(name), talk])
    const startedAt = Date.now()
    await screens.start()
    await whileRunning?.()
    await screens.finish()
    const run = (await screens.note(name))?.currentRunHistory
    if (!run?.isFinished) throw new Error(`The run failed: ${run?.failedLog}`)
    return Date.parse(run.endDate ?? '') - startedAt
  }

  // A first run warms the caches, and shows the very command line that the application uses.
  let commandLine = ''
  await ours(async () => {
    commandLine = (await waitFor('the runner', () => enginesOf(app)[0])).command
  })
  const bare = { source: talk, wavPath: file('bare.wav'), commandLine }
  await compareWithBareRun('from "start" to a stored run of 5 minutes', ROUNDS, ours, bare)
}

/** Two hours of speech come first, so that all the others wait. */
async function fillTaskCentre(): Promise<void> {
  await ffmpeg('-stream_loop', '23', '-i', file('talk.mp3'), '-c', 'copy', file('long.mp3'))
  await screens.drop([file('long.mp3'), ...paths.slice(1)])
  await screens.start()
  const rows = screens.taskCentre.getByTestId('task-row')
  await rows.first().hover()
  await rows.nth(DROPPED_FILES - 1).waitFor()
  for (let turn = 0; turn < 40; turn++) await app.page.mouse.wheel(0, 200)
}

try {
  mkdirSync(file(''))
  await app.page.getByTestId('home-dropzone').hover()
  const longestWait = await watchWindow()
  await measureChecking()
  report('the window answers while files are checked', { ours: await longestWait(), unit: 'ms', atMost: 100 })
  report(`the browser hands ${DROPPED_FILES} files to the page`, { ours: await longestWait('drag'), unit: 'ms' })
  await measureTranscribing()
  report('the window answers while a file is transcribed', { ours: await longestWait(), unit: 'ms', atMost: 100 })
  // Every file is converted before it is queued.
  app.page.setDefaultTimeout(0)
  await fillTaskCentre()
  report(`the window answers with ${DROPPED_FILES} tasks`, { ours: await longestWait(), unit: 'ms', atMost: 100 })
} finally {
  await app.dispose()
}
