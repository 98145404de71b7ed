/*
 * Leads one application from its first screens through a dropped audio file, its transcription,
 * the menus and a quit in mid-run. The tests share that application and its stored data. Two files
 * are made beforehand: a short one that is transcribed to the end, and a long one that is still
 * running when the application is told to quit. Errors thrown in the page are gathered throughout
 * and fail the test in which they occur, provided that `watchNewPage` is called after each start.
 */
import { join } from 'node:path'
import { app as appTexts } from '@shared/i18n/en/app'
import type { LightMedia, Media } from '@shared/types/records'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, goTo, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { flawsOf } from './support/screen-checks'
import { enginesOf } from './support/transcription'

/** A minute and a quarter: three pieces for the engine, which a quick machine hears within a second. */
const SAID = [...SENTENCES, ...SENTENCES, ...SENTENCES]

let app: TestApp
let pageErrors: Error[] = []

const button = (name: string | RegExp) => buttonOf(app)(name)
const transcript = () => app.page.getByRole('region', { name: 'Transcript', exact: true })
const flaws = () => flawsOf(app.page)

/**
 * The listener belongs to one page object. A reload keeps it, but a restarted application has a
 * new page and needs this call again.
 */
async function watchNewPage(): Promise<void> {
  app.page.on('pageerror', (error) => pageErrors.push(error))
  await shown(app)
}

async function choose(menu: string, entry: string | RegExp): Promise<void> {
  await app.page.getByRole('menubar').getByRole('menuitem', { name: menu }).click()
  await app.page.getByRole('menu').getByRole('menuitem', { name: entry }).click()
}

/**
 * Returns with the Confirm button in view but not pressed, so that a test can inspect the dialog
 * first.
 */
async function drop(name: string): Promise<void> {
  await button('Home').click()
  await app.dropFiles(app.page.getByTestId('home-dropzone'), [join(app.home, name)])
  await button('Confirm').waitFor()
}

/** Both in one look at the screen, so that the words cannot be those of the finished run. */
async function seeWordsAndProgress(name: string): Promise<void> {
  // The filters narrow a single element and must hold at the same moment. "Stop 7%" counts as
  // progress, "Stop 0%" does not.
  await app.page
    .getByRole('main')
    .filter({ has: app.page.getByRole('heading', { name }) })
    .filter({ has: button(/^Stop [1-9]\d*%$/) })
    .filter({ has: transcript().getByText(/young man/i) })
    .waitFor({ timeout: 0 })
}

/**
 * Takes two queries: the light list turns the name into an id, and the full record holds the run
 * with its transcripts.
 */
async function storedRun(name: string) {
  const listed = (await app.database<LightMedia[]>('media.getAllLight')).find((note) => note.name === name)
  return (await app.database<Media>('media.getOne', listed?.id)).currentRunHistory
}

beforeAll(async () => {
  app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  const reading = await recordSpeech(join(app.home, 'Reading.mp3'), SAID)
  // Thirty repeats after the first pass make 31 readings of 75 s, nearly 39 minutes. Copying the
  // stream spares encoding them.
  await ffmpeg('-stream_loop', '30', '-i', reading, '-c', 'copy', join(app.home, 'Audiobook.mp3'))
  await watchNewPage()
})

// Empties the list before checking it, so that an error fails its own test and not the next one as
// well.
afterEach(() => {
  const errors = pageErrors
  pageErrors = []
  expect(errors).toEqual([])
})

afterAll(() => app?.dispose())

test('the first screens can be used by everybody, in both themes, and each survives a reload', async () => {
  for (const [name, path] of [
    [appTexts.mediaNav, '/media'],
    [appTexts.homeNav, '/'],
  ] as const) {
    await button(name).click()
    await app.page.reload()
    await shown(app)
    await app.page.locator(`[data-keepalive-route="${path}"]`).getByRole('button').first().waitFor()
    expect(await button(name).getAttribute('aria-current')).toBe('page')
    // Expects the light theme at the start: the first toggle gives dark, the second light again,
    // which leaves the next screen the same start.
    for (const theme of ['dark', 'light']) {
      await button('Toggle Dark/Light').click()
      await app.page.locator(`html[data-theme=${theme}]`).waitFor()
      expect(await flaws()).toEqual([])
    }
  }
})

test('a dropped file becomes a finished note, which is there after a restart', async () => {
  await drop('Reading.mp3')
  expect(await flaws()).toEqual([])
  await button('Confirm').click()
  // This button stands for a finished run. How long that takes depends on the machine, so only the
  // test's own limit applies.
  await button('Re-transcribe').waitFor({ timeout: 0 })
  await app.page.getByRole('status').getByText('Completed').waitFor()

  await app.restart()
  await watchNewPage()
  await goTo(app, appTexts.mediaNav)
  await transcript()
    .getByText(/young man/i)
    .first()
    .waitFor()
  expect(await flaws()).toEqual([])
  // The screen could show words of an incomplete run, so the stored one is checked for its end and
  // its wording.
  const run = await storedRun('Reading.mp3')
  expect(run).toMatchObject({ isFinished: true, isFailed: false })
  expect(wordErrorRate(run?.transcripts ?? [], SAID)).toBeLessThan(0.35)

  // Escape closes what Export opened and hands the focus back to the button, whose tooltip then
  // appears.
  await button('Export').click()
  await app.page.keyboard.press('Escape')
  // It comes with the focus and stays.
  await app.page.getByRole('tooltip').waitFor()
  // A trial click checks that the button could be hit without hitting it, so it fails if the
  // tooltip lies over it.
  await button('Close').click({ trial: true })
})

test('the drawn menu edits the field that had the focus, and opens the settings', async () => {
  await goTo(app, appTexts.mediaNav)
  const field = app.page.getByRole('textbox', { name: 'Search' })
  await field.fill('audiobook')
  // Opening the menu takes the focus from the field, yet the command has to act on that field.
  await choose('Edit', /^Select All/)
  await expect.poll(() => app.page.evaluate(() => String(getSelection()))).toBe('audiobook')
  await choose('Edit', /^Cut/)
  await expect.poll(() => field.inputValue()).toBe('')
  // The text can come back only from the clipboard, so this proves that Cut put it there.
  await choose('Edit', /^Paste/)
  await expect.poll(() => field.inputValue()).toBe('audiobook')
  // Leaves no search text behind for the next test.
  await field.clear()

  await choose('Help', /^About/)
  const settings = app.page.getByRole('dialog', { name: 'Settings' })
  await settings
    .getByText(/\d+\.\d+\.\d+/)
    .first()
    .waitFor()
  expect(await flaws()).toEqual([])
  await app.page.keyboard.press('Escape')
  await settings.waitFor({ state: 'detached' })

  // The shortcut is pressed with the focus in the menu bar, where it has to work too.
  await app.page.getByRole('menuitem', { name: 'Help' }).press('Control+,')
  await settings.waitFor()
  await app.page.keyboard.press('Escape')
  await settings.waitFor({ state: 'detached' })
})

test('words show while a file runs; quitting in mid-run asks first, and the next start goes on from there', async () => {
  await drop('Audiobook.mp3')
  await button('Confirm').click()
  await seeWordsAndProgress('Audiobook.mp3')
  expect(await flaws()).toEqual([])

  await button('Close').click()
  // Cancel must leave the run going, which the next look at words and progress confirms.
  expect(await app.answerMessageBox('Cancel')).toContain('The current task will be stopped')
  await seeWordsAndProgress('Audiobook.mp3')
  // As "Add to the prompt" does, for the next transcription.
  await app.database('runHistory.updateParams', (await storedRun('Audiobook.mp3'))?.id, { prompts: ['Willoughby'] })

  await choose('File', /^Exit/)
  expect(await app.endBy(() => app.answerMessageBox('Confirm'))).toBe(0)
  // Quitting in mid-run must not leave an engine working on its own.
  await expect.poll(() => app.leftProcesses()).toEqual([])

  await app.start()
  await watchNewPage()
  // Read from the database after the new start: the words heard before the quit must have been
  // stored.
  const heardBefore = (await storedRun('Audiobook.mp3'))?.transcripts.map(({ text }) => text).join(' ')
  expect(heardBefore).toMatch(/young man/i)
  const engines = () => enginesOf(app).map(({ command }) => command)
  // Exactly one engine may run, and its offset must not begin with 0: " --offset-t 30000" passes,
  // " --offset-t 0" would mean starting over.
  await expect.poll(engines).toEqual([expect.stringMatching(/ --offset-t [1-9]/)])
})
