// A ten-hour note of 20,000 segments in the real application: opening, scrolling, following, typing and replacing.
import { truncateSync } from 'node:fs'
import { join } from 'node:path'
import { WavWriter } from '../../programs/common/wav'
import { createApp } from '../../tests/support/app'
import { NotePage } from '../../tests/support/note-page'
import { longestBlockDuring, longestTaskDuring, median, report } from './measure'

const SEGMENTS = 20_000
/** Hundredths of a second. */
const SEGMENT_LENGTH = 180
const SECONDS = (SEGMENTS * SEGMENT_LENGTH) / 100

const app = await createApp()
const notes = new NotePage(app)

/** Silence that takes no room on the disk. */
function writeSilence(path: string): void {
  const frames = SECONDS * 8000
  new WavWriter(path, { sampleRate: 8000, channels: 1, frames }).close()
  truncateSync(path, 44 + frames * 2)
}

async function fillLibrary(): Promise<void> {
  // The database opens when its module loads, so the folder must be named first.
  process.env.QM_APP_USER_DATA_DIR = app.userData
  const { sqlite } = await import('@main/core/database/db')
  const { runMigrations } = await import('@main/core/database/migrate')
  const { seedMedia, seedRun, segmentsOf } = await import('../../tests/support/library')
  await runMigrations()
  const filePath = join(app.home, 'long.wav')
  writeSilence(filePath)
  const long = Array.from({ length: SEGMENTS }, (_, n) => ({
    text: `Sentence ${n} of a ${n % 4 ? 'long' : 'tedious'} talk${', which goes on and on'.repeat(n % 7)}.`,
    start: n * SEGMENT_LENGTH,
    stop: (n + 1) * SEGMENT_LENGTH,
  }))
  for (const [name, transcripts] of Object.entries({ 'Ten hours': long, Short: segmentsOf('One line.') })) {
    seedRun({ mediaId: seedMedia({ name, filePath, fileDuration: SECONDS, spaceId: 1 }).id, transcripts })
  }
  sqlite.exec('update media set current_run_history_id = id')
  sqlite.close()
}

/** From a click to the first frame that shows the text, by the page's own clock. */
function clickUntilShown(target: ReturnType<NotePage['button']>, text: string): Promise<number> {
  return target.evaluate(async (element: HTMLElement, wanted) => {
    const startedAt = performance.now()
    element.click()
    // biome-ignore lint/performance/useDomNodeTextContent: rows are built hidden, and count only once they show
    while (!document.querySelector<HTMLElement>('[data-content-menu] [role=region]')?.innerText.includes(wanted)) {
      await new Promise(requestAnimationFrame)
    }
    return performance.now() - startedAt
  }, text)
}

async function measureOpening(): Promise<void> {
  const times = []
  for (let round = 0; round < 5; round++) {
    await notes.open('Short')
    times.push(await clickUntilShown(notes.listEntry('Ten hours'), 'Sentence 2 '))
  }
  report('open 20,000 segments', { ours: median(times), unit: 'ms', atMost: 500 })
}

/** The traced pass comes first, so that it meets the code cold. */
async function measureTasks(name: string, work: () => Promise<unknown>): Promise<void> {
  const { clock } = await longestTaskDuring(app.page, work)
  report(`${name}: longest task`, { ours: clock, unit: 'ms', atMost: 50 })
  report(`${name}: longest wait of a timer`, { ours: await longestBlockDuring(app.page, work), unit: 'ms' })
}

async function scroll(): Promise<void> {
  for (let step = 0; step < 150; step++) {
    await app.page.mouse.wheel(0, step < 100 ? 120 : 2000)
    await app.page.waitForTimeout(16)
  }
}

async function typeInBursts(): Promise<void> {
  for (let burst = 0; burst < 8; burst++) {
    await app.page.keyboard.type('some words ', { delay: 60 })
    await app.page.waitForTimeout(380 + burst * 20)
  }
}

/** From the key to the end of the frame's work, without the wait for the screen's next refresh. Some keys meet a save. */
async function measureTyping(): Promise<void> {
  await notes.transcript.getByRole('textbox').nth(4).click()
  const times = await app.page.evaluateHandle(() => {
    const all: number[] = []
    let handling = 0
    addEventListener('keydown', ({ timeStamp }) =>
      addEventListener(
        'input',
        () => {
          handling = performance.now() - timeStamp
          requestAnimationFrame(() => {
            const frameAt = performance.now()
            setTimeout(() => all.push(handling + performance.now() - frameAt))
          })
        },
        { once: true },
      ),
    )
    return all
  })
  await typeInBursts()
  const sorted = (await times.jsonValue()).toSorted((a, b) => a - b)
  report('show a keystroke, median', { ours: median(sorted), unit: 'ms', atMost: 16 })
  report('show a keystroke, slowest', { ours: sorted.at(-1) ?? Number.NaN, unit: 'ms', atMost: 16 })
  const { cpu } = await longestTaskDuring(app.page, typeInBursts)
  report('type: costliest task, CPU', { ours: cpu, unit: 'ms', atMost: 16 })
}

try {
  await fillLibrary()
  await app.start()
  await measureOpening()
  await app.page.waitForTimeout(2000)

  await notes.transcript.hover()
  await measureTasks('scroll', scroll)
  await app.page.getByTestId('note-voicebar-play-button').click()
  // Long enough to meet the collection with which the browser tidies up after the scrolling.
  await measureTasks('follow playback', () => app.page.waitForTimeout(20_000))
  await notes.transcript.locator('[data-highlight-row=true]:not([data-index="0"])').waitFor()
  await app.page.getByTestId('note-voicebar-play-button').click()

  await notes.setEditing(true)
  await measureTyping()
  await notes.search('tedious', 'gripping')
  const ours = await clickUntilShown(notes.button('Replace all'), 'gripping')
  report('replace 5,000 matches', { ours, unit: 'ms', atMost: 1000 })
} finally {
  await app.dispose()
}
