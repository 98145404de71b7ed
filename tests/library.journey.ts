/*
 * Runs the app through a story about a library of notes: searching, renaming, moving between
 * spaces, transcribing again, rebinding a file and deleting. The tests share one app and build on
 * each other, so they have to run in order: the first renames apple to damson and sorts by name,
 * and later ones count on both. The helpers move the focus to a control by key presses and then
 * press Enter, while the expectations poll, because the interface updates some time after a key.
 */
import { copyFileSync, cpSync, existsSync, mkdirSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { AudioFileType, WhisperLanguage } from '@shared/types/enums'
import type { Media, RunHistory } from '@shared/types/records'
import type { Locator } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { segmentsOf } from './support/library'
import { recordSpeech, SENTENCES } from './support/librivox'
import { TEST_TRANSDUCER } from './support/ml-engine'
import { installTinyModel } from './support/models'
import { NotePage } from './support/note-page'
import { flawsOf } from './support/screen-checks'
import { waitFor } from './support/wait'

// One story, told with the keyboard alone: every control is reached by Tab or the arrow keys, never clicked.

const EARLIER_WORDS = 'Words of the earlier run'

let app: TestApp
let notes: NotePage
/**
 * Never emptied, so one uncaught error in the page fails the test it occurs in and each one after
 * it.
 */
const pageErrors: string[] = []

const inData = (...names: string[]) => join(app.userData, 'data', ...names)
const role = (kind: Parameters<Locator['getByRole']>[0], name?: string | RegExp) =>
  app.page.getByRole(kind, { name, exact: true })
const press = (key: string) => app.page.keyboard.press(key)
const listed = () => app.page.locator('[data-note-id] .font-medium.text-sm').allTextContents()

/** Presses the key until the target has the focus. */
async function reach(target: Locator, key = 'Tab'): Promise<void> {
  // Runs inside the page, so it can use only its argument and the page's globals.
  const hasFocus = () => target.evaluate((element) => element === document.activeElement)
  // For a target inside a popup, waits until the focus is in that popup or on nothing in
  // particular. For any other target the popup is the body, which contains whatever has the focus.
  const hasSettled = (element: Element) => {
    const popup = element.closest('[role$=dialog], [role=menu], [role=listbox]') ?? document.body
    return document.activeElement === document.body || popup.contains(document.activeElement)
  }
  // What has just opened takes the focus by itself, also after the first key.
  await waitFor('the focus', () => target.evaluate(hasSettled))
  // Focus is checked before each press, so a target that already has it gets none. After 80
  // presses without success the error names the element that has the focus instead.
  for (let presses = 0; !(await hasFocus()); presses++) {
    if (presses === 80) {
      const focused = await app.page.evaluate(() => document.activeElement?.outerHTML.slice(0, 600))
      throw new Error(`${key} does not lead to ${target}. The focus is on ${focused}`)
    }
    await press(key)
  }
}

async function activate(target: Locator, key = 'Tab'): Promise<void> {
  await reach(target, key)
  await press('Enter')
}

/**
 * Tab leads to the first entry of the list, and the arrow key goes down from there. Starting at
 * the top means that a note can be reached wherever it stands.
 */
async function reachNote(name: string): Promise<void> {
  await reach(app.page.locator('[data-note-id]').first())
  await reach(notes.listEntry(name), 'ArrowDown')
}

async function chooseInMenuOf(note: string, item: string): Promise<void> {
  await reachNote(note)
  // Opens the context menu of the focused entry from the keyboard.
  await press('Shift+F10')
  await activate(role('menuitem', item), 'ArrowDown')
}

/** A question has the focus, and keeps it when the menu that asked has faded out. */
async function confirm(): Promise<void> {
  await app.page.locator('[role=menu][data-base-ui-focusable]').waitFor({ state: 'detached' })
  // Waiting for the cancel button to take the focus gives the walk to the confirm button a known
  // starting point.
  await app.page.locator('[data-testid=global-alert-dialog-cancel-button]:focus').waitFor()
  await activate(app.page.getByTestId('global-alert-dialog-confirm-button'))
  await role('alertdialog').waitFor({ state: 'detached' })
}

async function leave(overlay: Locator): Promise<void> {
  // The first press may only close a tooltip.
  await expect.poll(() => press('Escape').then(() => overlay.count()), { interval: 400 }).toBe(0)
}

async function expectAccessible(): Promise<void> {
  expect(await flawsOf(app.page)).toEqual([])
}

/**
 * Writes a note straight to the database, with a finished run whose only text is EARLIER_WORDS.
 * Needs speech.mp3 in the clips folder, as each note gets its own copy.
 */
async function addNote(name: string): Promise<void> {
  const filePath = inData('clips', `${name}.mp3`)
  copyFileSync(inData('clips', 'speech.mp3'), filePath)
  const { id: spaceId } = await app.database<{ id: number }>('space.getDefault')
  const fields = { name, filePath, fileType: AudioFileType.File, spaceId }
  const media = await app.database<Media>('media.addOne', fields)
  // German is set although the speech is English, so that detecting the language later has
  // something to change.
  const params = { ...defaultWhisperParams, language: WhisperLanguage.German, file: filePath, name }
  const run = await app.database<RunHistory>('runHistory.addOne', media.id, params)
  await app.database('runHistory.finishRun', run.id, segmentsOf(EARLIER_WORDS))
}

beforeAll(async () => {
  app = await startApp()
  notes = new NotePage(app)
  mkdirSync(inData('clips'))
  // The clip must be there before the first addNote, which copies it.
  await Promise.all([recordSpeech(inData('clips', 'speech.mp3'), [SENTENCES[1]]), installTinyModel(inData('models'))])
  cpSync(join(import.meta.dirname, 'fixtures', 'models', TEST_TRANSDUCER), inData('models', TEST_TRANSDUCER), {
    recursive: true,
  })
  await addNote('Banana')
  await addNote('apple')
  await addNote('cherry')
  // The notes were added behind the page's back, so it is loaded again before the list is used.
  // The error listener comes after this and hears only what follows.
  await app.page.reload()
  app.page.on('pageerror', (error) => pageErrors.push(error.message))
  await activate(role('navigation').getByRole('button', { name: /^Notes?$/ }))
})

afterEach(() => expect(pageErrors).toEqual([]))
// The app is undefined if startApp failed, and then there is nothing to dispose of.
afterAll(() => app?.dispose())

test('notes are searched, sorted and renamed', async () => {
  // Newest first: the reverse of the order in which beforeAll added them.
  await expect.poll(listed).toEqual(['cherry', 'apple', 'Banana'])
  await notes.transcript.getByText(EARLIER_WORDS).waitFor()
  await expectAccessible()

  await reach(role('textbox', 'Search'))
  // Matches the middle of Banana in another case, so the search ignores case and position.
  await app.page.keyboard.type('NAN')
  await expect.poll(listed).toEqual(['Banana'])
  await press('Control+A')
  await press('Backspace')

  await activate(role('button', 'Sort'))
  await activate(role('menuitemradio', 'Name'), 'ArrowDown')
  // Sorting ignores case too; by character code, Banana would come before apple.
  await expect.poll(listed).toEqual(['apple', 'Banana', 'cherry'])

  await chooseInMenuOf('apple', 'Rename')
  await reach(role('alertdialog').getByRole('textbox'))
  await press('Control+A')
  // The line break presses Enter, which submits the new name. As damson sorts after cherry, the
  // list must also reorder.
  await app.page.keyboard.type('damson\n')
  await expect.poll(listed).toEqual(['Banana', 'cherry', 'damson'])
  await role('alertdialog').waitFor({ state: 'detached' })
  // After the dialog has closed, the focus is back on the renamed note.
  await expect.poll(() => app.page.locator(':focus').innerText()).toContain('damson')
})

test('a note moves to a new space, is found there, and comes back when that space is deleted', async () => {
  const dialog = role('dialog', 'Choose space')
  // Finds a button in the row of one space, since the rows share the same button names.
  const inRow = (space: string, button: string) =>
    dialog
      .getByRole('listitem')
      .filter({ has: role('heading', space) })
      .getByRole('button', { name: button })
  const openSpaces = () => activate(app.page.getByTestId('workspace-selector-open-button'))

  await openSpaces()
  await activate(role('button', 'New space'))
  await reach(role('textbox', /^Name/))
  await expectAccessible()
  await app.page.keyboard.type('Orchard\n')
  await role('dialog', 'New space').waitFor({ state: 'detached' })
  await inRow('Orchard', 'Choose space').waitFor()
  await expectAccessible()
  await leave(dialog)

  await chooseInMenuOf('damson', 'Move to space')
  await role('menuitem', 'Orchard').waitFor()
  await expectAccessible()
  await activate(role('menuitem', 'Orchard'), 'ArrowDown')
  await expect.poll(listed).toEqual(['Banana', 'cherry'])

  await openSpaces()
  // The dialog stays open after a choice, so the following steps use it without opening it again.
  await activate(inRow('Orchard', 'Choose space'))
  await expect.poll(listed).toEqual(['damson'])
  await activate(inRow('Default space', 'Choose space'))
  await expect.poll(listed).toEqual(['Banana', 'cherry'])
  await activate(inRow('Orchard', 'Delete'))
  await confirm()
  // Deleting the space does not delete its note, which returns to the default space.
  await expect.poll(listed).toEqual(['Banana', 'cherry', 'damson'])
  await leave(dialog)
})

test('the language is detected, another model transcribes again, and the earlier run is chosen', async () => {
  await chooseInMenuOf('cherry', 'Detect Language')
  await app.page.getByText('Language detected and updated: English').waitFor()
  await reachNote('cherry')
  await press('Enter')
  await role('heading', 'cherry').waitFor()

  await activate(role('button', 'Re-transcribe'))
  await activate(role('combobox', /model/i))
  // One letter: after a pause, the list would take the next for the beginning of another name.
  await activate(app.page.getByRole('option', { name: /English/ }).first(), 'E')
  await role('listbox').waitFor({ state: 'hidden' })
  await activate(app.page.getByTestId('qm-modal-confirm-button'))
  // These words come from the recording and not from EARLIER_WORDS, so they prove that a new run
  // has finished its text.
  await notes.transcript.getByText(/young man/i).waitFor()
  await notes.listEntry('cherry').getByRole('img', { name: 'Completed' }).waitFor()
  // The entry names the model of the run in use. Tiny goes away with the new run and returns when
  // the earlier one is chosen.
  await expect.poll(() => notes.listEntry('cherry').innerText()).not.toContain('Tiny')

  const history = role('dialog', 'Transcription history')
  await activate(role('button', 'Transcription history'))
  // The run written by addNote and the new one.
  await expect.poll(() => history.getByText('Finished', { exact: true }).count()).toBe(2)
  await expectAccessible()
  await activate(role('button', 'Use this transcription'))
  await expect.poll(() => notes.listEntry('cherry').innerText()).toContain('Tiny')
  await activate(history.getByRole('button', { name: 'Delete' }))
  await confirm()
  await expect.poll(() => history.getByText('Finished', { exact: true }).count()).toBe(1)
  await leave(history)
  // The earlier words are back, so the run that was deleted is the new one.
  await notes.transcript.getByText(EARLIER_WORDS).waitFor()
})

test('a file that was moved is missed, and bound again', async () => {
  const moved = join(app.home, 'moved.mp3')
  // Moved behind the app's back, so the stored path leads nowhere.
  renameSync(inData('clips', 'Banana.mp3'), moved)
  await reachNote('Banana')
  await press('Enter')
  await role('button', 'Rebind file').waitFor()
  await expectAccessible()

  await activate(role('button', 'Rebind file'))
  await confirm()
  await app.answerFileDialog(moved)
  await role('button', 'Rebind file').waitFor({ state: 'detached' })
  const player = app.page.locator('audio')
  // The duration is NaN until the audio has loaded, which fails the comparison and keeps the poll
  // going.
  await expect.poll(() => player.evaluate(({ duration }: HTMLAudioElement) => duration)).toBeGreaterThan(2)
})

test('deleting a note keeps its file, unless the file is to go too', async () => {
  await chooseInMenuOf('cherry', 'Delete')
  await confirm()
  await expect.poll(listed).toEqual(['Banana', 'damson'])
  await chooseInMenuOf('Banana', 'Delete (including file)')
  await confirm()
  await expect.poll(listed).toEqual(['damson'])
  await role('heading', 'damson').waitFor()
  // Cherry was deleted without its file, which remains. Banana had been bound to moved.mp3, so
  // that is the file that went with it.
  expect([inData('clips', 'cherry.mp3'), join(app.home, 'moved.mp3')].map(existsSync)).toEqual([true, false])
})
