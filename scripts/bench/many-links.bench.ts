// A hundred links are pasted, read and downloaded, with scripted answers: the window must go on answering all the while.
import { copyFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { LinkMediaFormat, LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { startApp } from '../../tests/support/app'
import { buttonOf, shown } from '../../tests/support/main-window'
import { installTinyModel } from '../../tests/support/models'
import { waitFor } from '../../tests/support/wait'
import { cachedYtDlp } from '../setup/cached-downloader'
import { longestTaskDuring, report } from './measure'

/**
 * The same ids end the pasted addresses, key the scripted scenarios and ask for the tasks
 * afterwards. All three must agree, or `allAre` would wait for tasks that nobody made.
 */
const IDS = Array.from({ length: 100 }, (_, index) => `clip-${index}`)
/**
 * Every scenario carries the whole list, so a hundred links bring 100 × 45 = 4500 formats.
 */
const FORMATS: LinkMediaFormat[] = Array.from({ length: 45 }, (_, index) => ({
  ...{ formatId: `${index}`, displayName: `${index}p`, ext: 'mp4', height: index, hasAudio: true, hasVideo: true },
}))

const downloader = await cachedYtDlp()
const app = await startApp({
  env: { QM_E2E: '1', PLAYWRIGHT_E2E: '1' },
  prepare: async (userData) => {
    await installTinyModel(join(userData, 'data', 'models'))
    mkdirSync(join(userData, 'data', 'bin'), { recursive: true })
    copyFileSync(downloader, join(userData, 'data', 'bin', 'yt-dlp'))
  },
})

/**
 * Gives `waitFor` a check that asks the application anew at each call. The count is held against
 * `IDS.length`, so a short or empty answer counts as not yet done, where `every` would pass on an
 * empty list.
 */
const allAre = (status: Status) => async () =>
  (await app.action<LinkTask[]>('linkTranscription.getTasks', IDS)).filter((task) => task.status === status).length ===
  IDS.length

async function measure(name: string, work: () => Promise<unknown>): Promise<void> {
  const { cpu } = await longestTaskDuring(app.page, work)
  report(`a hundred links ${name}: longest task`, { ours: cpu, unit: 'ms', atMost: 200 })
}

try {
  await shown(app)
  const scenario = { recognition: { formats: FORMATS }, download: { delayMs: 100 }, transcription: { delayMs: 50 } }
  // The scripted answers must be in place before the links are pasted, because reading starts with
  // the click on "Transcribe".
  await app.action('linkTranscription.updateDownloadConfig', {
    __e2eScenario: { tasks: Object.fromEntries(IDS.map((id) => [id, scenario])) },
  })
  await buttonOf(app)('Link').click()
  await measure('are pasted and read', async () => {
    // Playwright refuses to fill or click when several elements match, so hidden ones are left
    // out.
    const box = app.page.getByRole('textbox', { name: /^Paste links/ }).filter({ visible: true })
    await box.fill(IDS.map((id) => `https://example.org/${id}`).join('\n'))
    await buttonOf(app)('Transcribe').filter({ visible: true }).click()
    await waitFor('all links to be read', allAre(Status.PrepareDownload))
  })
  // Saving the plans belongs to neither measurement: the first trace has ended and the second has
  // yet to begin.
  const plans = app.page.getByRole('dialog', { name: 'Transcribe these links' })
  await plans.getByRole('button', { name: 'Save' }).click()
  await plans.waitFor({ state: 'hidden' })
  await measure('are downloaded and transcribed', async () => {
    // Not awaited, because the tasks' own status decides when the work is over. The empty catch
    // keeps a rejection from ending the process. A failed start then shows as tasks that do not
    // reach `Completed`.
    void app.action('linkTranscription.startDownload', IDS, FORMATS[0]).catch(() => {})
    await waitFor('all links to be transcribed', allAre(Status.Completed))
  })
} finally {
  await app.dispose()
}
