/*
 * Measures watched folders in one running application. First comes an archive of 20000 files that
 * are already known: the time to watch it beside bare chokidar, the memory and load of the main
 * process, and the smoothness of scrolling. Then comes the time from a copied recording to its
 * finished transcript, beside the bare conversion and engine. The memory figure needs an idle size
 * taken before the archive is registered, so the large folder comes first.
 */
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { app as texts } from '@shared/i18n/en/app'
import type { ActionResult } from '@shared/types/ipc'
import type { ScannedFile, WatchConfig, WatchTaskBrief, WatchTaskBriefList } from '@shared/types/watch'
import { watch } from 'chokidar'
import { startApp } from '../../tests/support/app'
import { recordSpeech } from '../../tests/support/librivox'
import { installTinyModel } from '../../tests/support/models'
import { enginesOf } from '../../tests/support/transcription'
import { waitFor } from '../../tests/support/wait'
import { longestTaskDuring, millisecondsOf, report, sideBySide } from './measure'
import { megabytesOf, processorTime } from './processes'
import { compareWithBareRun, fiveMinutesOfSpeech } from './speech'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 5)
/** Half a second until a burst of files is over, and eight until a file counts as still. */
const FIXED_WAITING_MS = 8500
const KNOWN_FILES = 20_000
/**
 * Files are spread by the remainder of their number, which puts 100 into each subfolder.
 */
const SUBFOLDERS = 200

const app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
const file = (name: string) => join(app.home, name)

/**
 * Makes the folder and registers it in space 1. Files passed as already scanned are handed over
 * with the new configuration.
 */
async function watchFolder(name: string, allScannedFiles: ScannedFile[] = []): Promise<WatchConfig> {
  mkdirSync(file(name), { recursive: true })
  // Both run together: awaited alone, the choice of files would wait for a dialog that nobody has
  // answered yet.
  await Promise.all([app.action('file.selectFiles', { directory: true }), app.answerFileDialog(file(name))])
  const answer = await app.action<ActionResult<WatchConfig>>('watch.configCreate', {
    folderPath: file(name),
    name,
    spaceId: 1,
    recursive: true,
    whisperParams: defaultWhisperParams,
    selectedFilePaths: [],
    allScannedFiles,
  })
  // The action tells of a failure in its answer, so it is turned into an exception here.
  if (answer.type === 'error') throw new Error(answer.message)
  return answer.value
}

async function measureTranscribing(): Promise<void> {
  await watchFolder('inbox')
  const talk = await recordSpeech(file('talk.mp3'), fiveMinutesOfSpeech(), '-ar', '44100')
  // Undefined until the task is finished. Every round has a name of its own, so the first match is
  // the task of that round.
  const finished = async (name: string): Promise<WatchTaskBrief | undefined> =>
    (await app.action<WatchTaskBriefList>('watch.taskListBrief', { search: name })).finished[0]
  let round = 0

  async function ours(): Promise<number> {
    const name = `talk ${++round}.mp3`
    copyFileSync(talk, file(`inbox/${name}`))
    const copiedAt = Date.now()
    // A poll a second costs the run nothing.
    let task: WatchTaskBrief | undefined
    // Sleeps before it asks, for as long as there is no finished task. The second between polls
    // does not blur the figure, because the end is taken from the task's own `completedAt`.
    for (; !task; task = await finished(name)) await sleep(1000)
    if (task.status !== 'completed') throw new Error(`The run failed: ${task.errorMessage}`)
    // The fixed waits are taken off, since the bare run has none: a task completed 48500 ms after
    // the copy counts as 40000 ms.
    return Date.parse(task.completedAt ?? '') - copiedAt - FIXED_WAITING_MS
  }

  // A first run warms the caches, and shows the very command line that the application uses.
  const warmingUp = ours()
  // The command line can be read only while the engine runs, so the warming run is awaited after
  // this and not before.
  const { command: commandLine } = await waitFor('the runner', () => enginesOf(app)[0])
  await warmingUp
  const bare = { source: talk, wavPath: file('bare.wav'), commandLine }
  await compareWithBareRun('from a copied file of 5 minutes to its words', ROUNDS, ours, bare)
}

async function measureLargeFolder(): Promise<void> {
  // Each file holds just its own name, so the size is known without asking the disk: number 201 is
  // `archive/1/201.mp3` with 7 bytes. The sizes given to the application thus match the files
  // written below.
  const files = Array.from({ length: KNOWN_FILES }, (_, index) => {
    const name = `${index}.mp3`
    return { name, path: file(`archive/${index % SUBFOLDERS}/${name}`), size: name.length }
  })
  for (let folder = 0; folder < SUBFOLDERS; folder++) mkdirSync(file(`archive/${folder}`), { recursive: true })
  for (const { path, name } of files) writeFileSync(path, name)
  const { pid = 0 } = app.process
  // Read before the folder is registered, as the base for the growth reported further down.
  const idle = megabytesOf(pid)
  const { id } = await watchFolder('archive', files)

  const times = await sideBySide(
    ROUNDS,
    async () => {
      // Leaving space 1 is not timed. Without it the timed call would find the folder watched
      // already.
      await app.action('watch.switchSpaceWatchers', 1, 2)
      return millisecondsOf(() => app.action('watch.switchSpaceWatchers', 2, 1))
    },
    async () => {
      const options = { ignoreInitial: true, followSymlinks: false, alwaysStat: true }
      const watcher = watch(file('archive'), options)
      // chokidar sends "ready" once its first scan is over, so this is the time for the whole
      // tree.
      const time = await millisecondsOf(() => new Promise<void>((resolve) => watcher.once('ready', () => resolve())))
      await watcher.close()
      return time
    },
  )
  report(`watch ${KNOWN_FILES} known files`, { ...times, unit: 'ms', ratioAtMost: 3 })
  // `sideBySide` runs ours last in each round, so the application is back in space 1 here, and the
  // figures below hold its watchers.
  const before = processorTime([pid])
  await sleep(10_000)
  report('the main process above its idle size', { ours: megabytesOf(pid) - idle, unit: 'MB', atMost: 200 })
  // Seconds of work in ten seconds, times ten, are percent: 0.3 seconds make 3 %.
  report('its load while nothing comes', { ours: (processorTime([pid]) - before) * 10, unit: '% of a core' })
  await measureScrolling(id)
}

async function measureScrolling(configId: number): Promise<void> {
  const { page } = app
  // The window loads its folders at the start.
  await page.reload()
  await page.getByRole('navigation').getByRole('button', { name: texts.watchNav, exact: true }).click()
  await page.getByRole('radio', { name: 'Grid view' }).click()
  const list = page.locator(`#watch-config-files-${configId}`)
  // Wheel turns go to whatever lies under the pointer, so it is put on the list first. The hover
  // also waits until a row is there.
  await list.locator('[data-explorer-row]').first().hover()
  const longest = await longestTaskDuring(page, async () => {
    // Sixty turns of 400 pixels go down, 24000 in all, and sixty come back up, with a pause of
    // about one frame after each.
    for (let turn = 0; turn < 120; turn++) {
      await page.mouse.wheel(0, turn < 60 ? 400 : -400)
      await page.waitForTimeout(16)
    }
  })
  report(`the longest frame while ${KNOWN_FILES} files are scrolled`, { ours: longest.cpu, unit: 'ms', atMost: 50 })
}

try {
  await app.page.locator('#loading-screen').waitFor({ state: 'hidden' })
  // Space 1 is set up before any folder is registered in it.
  await app.action('watch.initWatchForSpace', 1)
  await measureLargeFolder()
  await measureTranscribing()
} finally {
  await app.dispose()
}
