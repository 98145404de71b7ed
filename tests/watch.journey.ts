/*
 * Uses the Watch page as a person would: adds a folder, chooses files, reads and exports
 * transcripts, and then restarts, removes the folder and changes the space. The tests share one
 * app and one Recordings folder, and each counts on the files, tasks and notes of those before it.
 * Statuses are read from the labels on the page, while files and notes are checked on disk and in
 * the database. Errors thrown in the page are gathered and checked after each test.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { LightMedia } from '@shared/types/records'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { ffmpeg, recordSpeech, SENTENCES } from './support/librivox'
import { buttonOf, goTo, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { flawsOf, untranslatedTexts } from './support/screen-checks'

/**
 * Takes the second, third and fifth sentence; the gaps in the pattern skip the others.
 */
const [, YOUNG_MAN, SECOND, , THIRD] = SENTENCES

let app: TestApp
let pageErrors: Error[] = []

/**
 * Without a name this is the folder itself, since join() ignores the empty part.
 */
const recordings = (name = '') => join(app.home, 'Recordings', name)
const dialog = (name: string) => app.page.getByRole('dialog', { name })
const button = (name: string | RegExp) => buttonOf(app)(name)
/**
 * Several notices may be on screen with the same text, and a locator that matches more than one
 * would fail when waited for.
 */
const notice = (text: string) => app.page.locator('[data-sonner-toast]').filter({ hasText: text }).first()
/**
 * A row's state is shown by an image, and its accessible label is the word that seeStatus
 * compares.
 */
const status = (name: string) => app.page.locator('[data-explorer-row]', { hasText: name }).getByRole('img')
const row = (name: string) => app.page.getByTestId('watch-history-row').filter({ hasText: name })
const flaws = () => flawsOf(app.page)
const notes = async () => (await app.database<LightMedia[]>('media.getAllLight')).length

async function watchNewPage(): Promise<void> {
  // The listener belongs to one page object, so it has to be attached again after a restart, or
  // errors in the new window would go unnoticed.
  app.page.on('pageerror', (error) => pageErrors.push(error))
  await shown(app)
}

/** Waits for as long as it takes: a file must lie still for eight seconds, and then be heard. */
async function seeStatus(name: string, wanted: string): Promise<void> {
  // The image must be in the file's row and carry exactly this label. A timeout of 0 lifts the
  // locator's own limit, so the limit of the whole test is what ends a vain wait.
  await status(name)
    .and(app.page.getByLabel(wanted, { exact: true }))
    .waitFor({ timeout: 0 })
}

async function choose(answer: string): Promise<void> {
  await dialog('This transcript is already a note').getByRole('button', { name: answer, exact: true }).click()
}

beforeAll(async () => {
  app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  mkdirSync(recordings('Interviews'), { recursive: true })
  await recordSpeech(recordings('talk.mp3'), [YOUNG_MAN])
  await recordSpeech(recordings('Interviews/old.mp3'), [SECOND])
  await watchNewPage()
})

afterEach(() => {
  // The list is emptied before the check. An error then fails the test it occurred in and isn't
  // held against the next one.
  const errors = pageErrors
  pageErrors = []
  expect(errors).toEqual([])
})

afterAll(() => app?.dispose())

test('a folder is added, some of its files are chosen, and a new one is transcribed without a click', async () => {
  await goTo(app, 'Watch')
  expect(await flaws()).toEqual([])
  await button('Add Folder Watch').click()
  await app.answerFileDialog(recordings())
  // The later steps rely on this: new.mp3 and old.mp3 lie in a subfolder and would not be seen
  // without it.
  await app.page.getByRole('switch', { name: 'Recursive Monitoring' }).click()
  await app.page.getByRole('switch', { name: 'Auto Export' }).click()
  await app.page.getByRole('combobox', { name: 'Export Format' }).click()
  await app.page.getByRole('option', { name: 'Srt' }).click()
  expect(await flaws()).toEqual([])
  await button('Next').click()
  await dialog('Add Folder Watch').getByRole('button', { name: 'Add Watch', exact: true }).click()

  // Just one of the two existing files is ticked, which the count in the button confirms. The
  // other, old.mp3, must end up as skipped.
  await dialog('Existing Files Found').getByRole('checkbox', { name: 'talk.mp3' }).click()
  expect(await flaws()).toEqual([])
  await button('Process Files (1)').click()
  await seeStatus('talk.mp3', 'Completed')

  // Leaves the Watch page, so the new file has to be noticed and transcribed while another page is
  // open.
  await goTo(app, 'Home')
  await recordSpeech(recordings('Interviews/new.mp3'), [THIRD])
  await notice('new.mp3 has been transcribed successfully.').waitFor({ timeout: 0 })
  await goTo(app, 'Watch')
  await app.page.locator('[data-explorer-row]', { hasText: 'Interviews' }).click()
  await seeStatus('new.mp3', 'Completed')
  await seeStatus('old.mp3', 'Skipped')
  expect(readFileSync(recordings('talk.srt'), 'utf8')).toMatch(/young man/i)
  // Polled, unlike the line above, because new.mp3 has only just been finished and its export may
  // follow a moment later.
  await expect.poll(() => existsSync(recordings('Interviews/new.srt'))).toBe(true)
  expect(await flaws()).toEqual([])
})

test('a transcript is read, and becomes a note in each of the ways', async () => {
  await app.page.locator('[data-explorer-row]', { hasText: 'talk.mp3' }).click()
  const details = dialog('Transcript Details')
  await details.getByText(/young man/i).waitFor()
  await details.getByText('Export file is ready').waitFor()
  expect(await flaws()).toEqual([])
  await details.getByRole('button', { name: 'Export to Notes' }).click()
  await notice('Exported to notes').waitFor()
  await app.page.getByRole('heading', { name: 'talk.mp3' }).waitFor()
  expect(await notes()).toBe(1)

  // The order matters, as the counts build on each other: opening and replacing leave the single
  // note alone, and keeping both makes it two.
  for (const [answer, expected] of [
    ['Open the note', 1],
    ['Replace', 1],
    ['Keep both', 2],
  ] as const) {
    await goTo(app, 'Watch')
    await app.page.getByRole('radio', { name: 'History Tasks' }).check()
    await row('talk.mp3').getByRole('button', { name: 'Export to Notes' }).click()
    await choose(answer)
    await app.page.getByRole('heading', { name: 'talk.mp3' }).waitFor()
    expect(await notes()).toBe(expected)
  }
})

test('a transcript is written to a file, and another file is replaced only with consent', async () => {
  await goTo(app, 'Watch')
  const exportDialog = dialog('Export the transcript')
  async function writeFile(): Promise<void> {
    // The history rows are used without choosing that view again, so the page must have kept the
    // choice made in the test before.
    await row('talk.mp3').getByRole('button', { name: 'Export', exact: true }).click()
    await exportDialog.getByRole('button', { name: 'Export', exact: true }).click()
  }
  // Puts a foreign file where the export wants to write, which is what brings up the question.
  writeFileSync(recordings('talk.md'), 'My own notes')
  await writeFile()
  await app.page
    .getByRole('alertdialog', { name: 'Replace the existing file?' })
    .getByRole('button', { name: 'Cancel' })
    .click()
  expect(readFileSync(recordings('talk.md'), 'utf8')).toBe('My own notes')
  // Refusing to replace leaves the export dialog open, so it is closed by hand. Its going is
  // awaited, or the next export would click into the old dialog.
  await exportDialog.getByRole('button', { name: 'Cancel' }).click()
  await exportDialog.waitFor({ state: 'detached' })

  rmSync(recordings('talk.md'))
  await writeFile()
  // With nothing in the way, no question comes and the dialog closes by itself once the export is
  // done.
  await exportDialog.waitFor({ state: 'detached' })
  expect(readFileSync(recordings('talk.md'), 'utf8')).toMatch(/young man/i)
})

test('all is there after a restart, and files that came meanwhile are offered once', async () => {
  await app.quit()
  // Recorded while the app isn't running, so no watcher can have seen the file arrive.
  await recordSpeech(recordings('meanwhile.mp3'), [SECOND])
  await app.start()
  await watchNewPage()
  const question = dialog('New Files Detected')
  await question.getByRole('checkbox', { name: 'meanwhile.mp3' }).waitFor()
  expect(await flaws()).toEqual([])
  await question.getByRole('button', { name: 'Skip All & Resume' }).click()
  await question.waitFor({ state: 'detached' })

  await goTo(app, 'Watch')
  await seeStatus('talk.mp3', 'Completed')
  await seeStatus('meanwhile.mp3', 'Skipped')
  await app.page.reload()
  await watchNewPage()
  await seeStatus('meanwhile.mp3', 'Skipped')
  // isVisible() answers at once and doesn't wait. The status awaited before it gives the page time
  // to load, and with it the question a chance to appear wrongly.
  expect(await question.isVisible()).toBe(false)
})

test('a folder that has gone is reported and paused, and is watched again by itself once it is back', async () => {
  const folder = app.page.getByTestId('watch-config-row-1')
  // Renaming takes the folder from its path and keeps the content, so it can be brought back
  // unchanged below.
  renameSync(recordings(), `${recordings()}-away`)
  await notice('Watch folder does not exist or was removed').waitFor()
  await folder.getByRole('button', { name: 'Start' }).waitFor()
  expect(await flaws()).toEqual([])

  renameSync(`${recordings()}-away`, recordings())
  // Not the row itself, which says "(Paused)" until the folder is watched.
  await folder.getByRole('button', { name: 'Pause', exact: true }).waitFor({ timeout: 0 })
  // A fresh file proves that the folder is really watched again, and not merely shown as such.
  await recordSpeech(recordings('back.mp3'), [THIRD])
  await seeStatus('back.mp3', 'Completed')
})

test('a change of space stops the running file only with consent, and on the way back it goes on by itself', async () => {
  const spaces = dialog('Choose space')
  const chooseSpace = (id: number) => spaces.getByTestId(`workspace-selector-select-button-${id}`).click()
  // The row of the space must itself be marked as selected; that it is listed would not be enough.
  const seeSpace = (id: number) =>
    spaces.getByTestId(`workspace-selector-row-${id}`).and(spaces.locator('[data-selected="1"]')).waitFor()
  const minute = await recordSpeech(join(app.home, 'minute.mp3'), Array(12).fill(SECOND))
  // An hour: the fastest machine must not be done with it before the space changes.
  await ffmpeg('-stream_loop', '59', '-i', minute, '-c', 'copy', recordings('long.mp3'))
  await seeStatus('long.mp3', 'Transcribing')

  await app.database('space.addOne', { name: 'Work' })
  // The space was added through the database, so the page is loaded again to get to know it.
  await app.page.reload()
  await watchNewPage()
  await app.page.getByTestId('workspace-selector-open-button').click()
  await chooseSpace(2)
  // The refusal must leave everything as it was, which is why space 1 is looked for before the
  // second attempt.
  await button('Stay here').click()
  await seeSpace(1)
  await chooseSpace(2)
  expect(await untranslatedTexts(app.page)).toEqual([])
  await button('Stop them and change').click()
  await seeSpace(2)
  // Attached is enough here, because the dialog for choosing a space is still open in front of the
  // page.
  await app.page.getByText('No folder watch configured').waitFor({ state: 'attached' })

  await chooseSpace(1)
  await seeSpace(1)
  await spaces.getByRole('button', { name: 'Close' }).click()
  await spaces.waitFor({ state: 'detached' })
  // No click on the task itself: returning to the space is enough to set the stopped file going.
  await seeStatus('long.mp3', 'Transcribing')
  await recordSpeech(recordings('after.mp3'), [YOUNG_MAN, THIRD])
  // The new file is seen but has to wait, since long.mp3 is still being heard.
  await seeStatus('after.mp3', 'Pending')
})
