/*
 * Plays, edits, searches, exports and copies transcripts in the running application, by mouse, by
 * keyboard and through the browser's own interfaces. The setup builds two notes: a short film that
 * is really transcribed, and a note of three thousand rows written straight into the database. The
 * list of expected rows is shared, and the editing tests change it together with the film's text,
 * so they work only in this order. Later tests also look for marks that earlier ones typed, and
 * rely on where the long list was left. Errors thrown in the page are gathered on the side and
 * fail the test during which they came up.
 */
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { CaptionOptions, getCaptionFileExtension } from '@shared/export/formats'
import { AudioFileType, WhisperLanguage } from '@shared/types/enums'
import type { Media, RunHistory } from '@shared/types/records'
import type { Locator } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { segmentsOf } from './support/library'
import { ffmpeg, recordSpeech, SENTENCES } from './support/librivox'
import { installTinyModel } from './support/models'
import { NotePage } from './support/note-page'
import { seriousFindings } from './support/screen-checks'
import { PageRun } from './support/transcription'

// The tests tell one story, in one start of the application and one restart.

const [, FIRST, SECOND, , THIRD] = SENTENCES
/**
 * Far more rows than the list keeps built at once, which the tests on scrolling, searching and
 * copying need.
 */
const LONG_NOTE_ROWS = 3000

let app: TestApp
let notes: NotePage
/**
 * The film's transcript as the engine gave it. It supplies the times of the rows, and is never
 * changed by the edits.
 */
let heard: RunHistory
/** What the film's rows should read by now. */
let expected: string[]
const pageErrors: string[] = []

const clip = (name: string) => join(app.userData, 'data', 'clips', name)
const video = () => app.page.locator('video')
/**
 * The attribute counts from 0, while the rows of the note page count from 1: the third row has
 * index 2.
 */
const currentIndex = async () => Number(await notes.currentRow.getAttribute('data-index'))
/**
 * Unlike a plain evaluate, this doesn't wait for the element to exist: without a match the answer
 * is false, and the caller can poll or press on.
 */
const hasFocus = (target: Locator) =>
  target.evaluateAll((elements) => elements.includes(document.activeElement as HTMLElement))
const activeCaption = () =>
  video().evaluate(({ textTracks }: HTMLVideoElement) =>
    [...textTracks].flatMap((track) => [...(track.activeCues ?? [])].map((cue) => (cue as VTTCue).text)).join(),
  )

/** In one look: a row that leaves the view may be taken down. */
const isInView = (row: Locator) =>
  row.evaluateAll(([element]) => {
    // Measures the row and the scrolling region around it. Both edges must lie inside, so a row
    // that is cut off doesn't count, and neither does one that isn't built.
    const [list, box] = [element?.closest('[role=region]'), element].map((each) => each?.getBoundingClientRect())
    return Boolean(list && box && box.top >= list.top && box.bottom <= list.bottom)
  })

async function pressInRow(number: number, name: string): Promise<void> {
  await notes.row(number).hover()
  await notes.row(number).getByRole('button', { name }).click()
}

/**
 * The click may land anywhere in the text, so the cursor is sent to the end afterwards. The field
 * keeps the focus, and with empty text that is the whole effect.
 */
async function typeAtEnd(number: number, text: string): Promise<void> {
  await notes.field(number).click()
  await app.page.keyboard.press('Control+End')
  await app.page.keyboard.type(text)
}

/**
 * Looks before each press, so a target that already has the focus costs none. After sixty presses
 * it gives up, and the check at the end turns that into a failure.
 */
async function tabTo(target: Locator, key = 'Tab'): Promise<void> {
  for (let presses = 0; presses < 60 && !(await hasFocus(target)); presses++) await app.page.keyboard.press(key)
  expect(await hasFocus(target)).toBe(true)
}

/** Five rows a second, so that playing soon leaves the first screen. */
async function addLongNote(): Promise<void> {
  // Written straight into the database, without an engine. Each call needs the one before it: the
  // run belongs to the media, and the rows to the run.
  const note = { name: 'Long', filePath: clip('long.wav'), fileType: AudioFileType.File, spaceId: 1 }
  const media = await app.database<Media>('media.addOne', note)
  const run = await app.database<RunHistory>('runHistory.addOne', media.id, defaultWhisperParams)
  // Three thousand rows at five a second last 600 seconds, the same length as the silent recording
  // made in the setup.
  const rows = segmentsOf(...Array.from({ length: LONG_NOTE_ROWS }, (_, index) => `Line ${index + 1}.`))
  await app.database(
    'runHistory.finishRun',
    run.id,
    rows.map((row) => ({ ...row, start: row.start / 5, stop: row.stop / 5 })),
  )
}

beforeAll(async () => {
  app = await startApp()
  notes = new NotePage(app)
  // Must exist before the recordings are written into it.
  mkdirSync(clip(''))
  await Promise.all([
    installTinyModel(join(app.userData, 'data', 'models')),
    recordSpeech(clip('speech.wav'), [FIRST, 2, SECOND, 2, THIRD, 2, FIRST]),
    recordSpeech(clip('long.wav'), [LONG_NOTE_ROWS / 5]),
  ])
  // Waits for the speech above, which becomes the sound of the film. The test picture has no end
  // of its own, so the film is cut where the speech stops.
  await ffmpeg(
    '-f',
    'lavfi',
    '-i',
    'testsrc=s=320x180:r=5',
    '-i',
    clip('speech.wav'),
    '-shortest',
    '-pix_fmt',
    'yuv420p',
    clip('film.mp4'),
  )
  const params = { ...defaultWhisperParams, language: WhisperLanguage.English }
  heard = await (await (await PageRun.add(app, clip('film.mp4'), params)).start()).finish()
  expected = heard.transcripts.map(({ text }) => text)
  // The note is now called Film, while its file remains film.mp4; the export test takes either
  // name.
  await app.database('media.updateName', heard.mediaId, 'Film')
  await addLongNote()
  app.page.on('pageerror', (error) => pageErrors.push(error.message))
  // The name and the long note were changed behind the page's back, so it has to load them afresh.
  await app.page.reload()
})

// Taking the errors out also empties the list, so one error fails one test and not those after it.
afterEach(() => expect(pageErrors.splice(0)).toEqual([]))
afterAll(() => app?.dispose())

test('a film plays with its words following along and its captions showing, and a row leads to its time', async () => {
  // Later tests merge rows 2 and 3 and then delete the third of those left, which takes four rows
  // at the start.
  expect(expected.length).toBeGreaterThanOrEqual(4)
  await notes.open('Film')
  expect(await notes.texts()).toEqual(expected)

  await pressInRow(3, 'Go to this row')
  await expect
    .poll(() => video().evaluate((film: HTMLVideoElement) => film.currentTime))
    .toBeCloseTo(heard.transcripts[2]!.start / 100)
  expect(await currentIndex()).toBe(2)

  await pressInRow(1, 'Go to this row')
  // Times are hundredths of a second, so (start + stop) / 200 is the middle of the row in seconds:
  // 400 and 800 give 6.
  const { start, stop } = heard.transcripts[1]!
  // The page itself stops in the second row, which would else be over for whoever looks late.
  const stopped = video().evaluate(
    async (film: HTMLVideoElement, middle) => {
      // Set up before playback starts and awaited after it. Each timeupdate wakes the loop, which
      // compares the time again.
      while (film.currentTime < middle)
        await new Promise((go) => film.addEventListener('timeupdate', go, { once: true }))
      film.pause()
    },
    (start + stop) / 200,
  )
  // The player hides its controls while nothing points at it.
  await app.page.locator('.plyr').hover()
  await app.page.locator('.plyr__controls [data-plyr=play]').click()
  await stopped
  await expect.poll(currentIndex).toBe(1)
  // Compared with the row in the list: the caption has to show the same words as the row that is
  // marked as current.
  await expect.poll(() => app.page.locator('.plyr__captions').innerText()).toBe(expected[1]!.trim())
})

test('a film plays on in every layout, and listens to the keys after a click on it', async () => {
  // Counts the films that play, so the expected 1 rules out both a film that stopped and a second
  // one playing beside it.
  const isPlaying = () =>
    video().evaluateAll((films: HTMLVideoElement[]) => films.filter(({ paused }) => !paused).length)
  await pressInRow(1, 'Go to this row')
  await app.page.locator('.plyr__video-wrapper').click()
  // Each button is pressed twice, so that every layout is entered and left again while the film
  // runs.
  for (const change of ['Show or hide the note list', 'Show video']) {
    for (const _way of ['there', 'back']) {
      // On a slow machine it would end meanwhile.
      await video().evaluateAll((films: HTMLVideoElement[]) => {
        for (const film of films) film.currentTime = 0
      })
      // By a key, since the button moves along while the list folds.
      await notes.button(change).press('Enter')
      await expect.poll(isPlaying).toBe(1)
    }
  }
  // The click pauses the film and leaves the focus on the player, which is why the keys that
  // follow reach it and not a text field.
  await app.page.locator('.plyr__video-wrapper').click()
  await expect.poll(isPlaying).toBe(0)
  await app.page.keyboard.press('Space')
  await expect.poll(isPlaying).toBe(1)
  await app.page.keyboard.press('m')
  await expect.poll(() => video().evaluate(({ muted }: HTMLVideoElement) => muted)).toBe(true)
  await app.page.keyboard.press('m')
  await app.page.keyboard.press('Space')
  await expect.poll(isPlaying).toBe(0)
})

test('an input method and pasted rich text give plain text, which can be undone', async () => {
  await notes.setEditing(true)
  // The ordinary keyboard calls cannot compose. The browser's protocol can send half-finished
  // words as an input method does.
  const input = await app.page.context().newCDPSession(app.page)
  await typeAtEnd(1, ' ')
  for (const [steps, text] of [
    [['n', 'ni', 'ni hao'], '你好'],
    [['に', 'にほん'], '日本'],
  ] as const) {
    // Each step replaces the one before it in the field, with the cursor behind it: "ni" takes the
    // place of "n".
    for (const step of steps) {
      await input.send('Input.imeSetComposition', {
        text: step,
        selectionStart: step.length,
        selectionEnd: step.length,
      })
    }
    // A save in the middle of a word must not break it off.
    await expect
      .poll(async () => JSON.stringify(await app.database('runHistory.getOne', heard.id)))
      .toContain(steps.at(-1))
    // Ends the composition: the finished word takes the place of the last step.
    await input.send('Input.insertText', { text })
  }
  // The space was typed first, and both composed words follow it with nothing left of their steps.
  expected[0] += ' 你好日本'

  await app.page.evaluate(() => {
    // Lets the page itself fill the clipboard with rich and plain text at the next copy. Without
    // preventDefault the browser would put the selection there, and the listener serves only once,
    // so later copies are normal.
    const offer = (event: ClipboardEvent) => {
      event.preventDefault()
      event.clipboardData!.setData('text/html', '<h1> <b>bold</b></h1><p>R&amp;D<img src="x"></p>')
      event.clipboardData!.setData('text/plain', ' bold\r\n\r\nR&D\n')
    }
    document.addEventListener('copy', offer, { once: true })
  })
  await app.page.keyboard.press('Control+c')
  await typeAtEnd(2, '')
  // Line breaks in the pasted text turn into one space, the last one falls away, and Enter adds
  // none: " bold\r\n\r\nR&D\n" ends up as " bold R&D".
  for (const key of ['Control+v', 'Enter']) await app.page.keyboard.press(key)
  expect(await notes.field(2).textContent()).toBe(`${expected[1]} bold R&D`)
  expect(await notes.field(2).locator('b, h1, p, img, br').count()).toBe(0)
  // A single undo takes back the whole paste. It is then pasted once more, so that later tests
  // find it.
  await app.page.keyboard.press('Control+z')
  expect(await notes.texts()).toEqual(expected)
  await app.page.keyboard.press('Control+v')
  expected[1] += ' bold R&D'
})

test('a character typed just before switching notes or merging stays in its row', async () => {
  await typeAtEnd(3, '§')
  expected[2] += '§'
  // Not a real click, which would first take the focus from the field and so save it.
  await notes.listEntry('Long').dispatchEvent('click')
  // Only the beginning is compared, as the long list doesn't keep all its rows built.
  await expect.poll(async () => (await notes.texts()).slice(0, 3)).toEqual(['Line 1.', 'Line 2.', 'Line 3.'])
  await notes.open('Film')
  expect(await notes.texts()).toEqual(expected)

  await notes.setEditing(true)
  await notes.field(2).click()
  // Emptying the row and typing it again leaves it with the same words, but with two changes that
  // an undo could bring back after the merge.
  for (const key of ['Control+a', 'Backspace']) await app.page.keyboard.press(key)
  await app.page.keyboard.type(expected[1]!)
  await typeAtEnd(3, '¶')
  await notes.row(3).getByRole('button', { name: 'Merge with the row above' }).dispatchEvent('click')
  // Two rows become one, joined by a single space: "A" and " B" with the new character give "A
  // B¶". Both old texts are read before splice removes them.
  expected.splice(1, 2, `${expected[1]} ${expected[2]!.trimStart()}¶`)
  await expect.poll(() => notes.texts()).toEqual(expected)
  // What was deleted before the merge does not come back beside its words.
  await notes.field(2).click()
  // One press for each change made before the merge. If the old steps were still in force, the row
  // would lose the words that it took over.
  for (const _change of ['typing', 'deleting']) await app.page.keyboard.press('Control+z')
  expect(await notes.texts()).toEqual(expected)
})

test('undo changes no row but the one that has the focus', async () => {
  await typeAtEnd(2, '~')
  // Types nothing and only moves the focus to the first row.
  await typeAtEnd(1, '')
  await app.page.keyboard.press('Control+z')
  // The newest change of all is in row 2, yet undoing in row 1 leaves it there. The expectation is
  // a copy, since the shared list must stay without the mark.
  expect(await notes.texts()).toEqual(expected.with(1, `${expected[1]}~`))
  await notes.field(2).click()
  await app.page.keyboard.press('Control+z')
  expect(await notes.texts()).toEqual(expected)
})

test('all matches are replaced, a row is deleted, and the captions follow', async () => {
  // In a JavaScript replacement string, $& means the match itself. Here it has to arrive
  // literally.
  await notes.search('was', 'WAS$&')
  await notes.field(1).click()
  // The dialog is already open, and the focus is in a row: the shortcut has to bring it back to
  // the search field.
  await app.page.keyboard.press('Control+f')
  await expect.poll(() => hasFocus(app.page.getByRole('textbox', { name: 'Search' }))).toBe(true)
  await notes.button('Replace all').click()
  // The replacement is a function, since a plain string would have its $& filled in: "was" would
  // become "WASwas". Upper and lower case both match.
  expected = expected.map((text) => text.replace(/was/gi, () => 'WAS$&'))
  await expect.poll(() => notes.texts()).toEqual(expected)
  await app.page.keyboard.press('Escape')

  await notes.setEditing(false)
  await notes.row(3).click({ button: 'right' })
  await app.page.getByRole('menuitem', { name: 'Delete this row' }).click()
  await notes.button('Confirm').click()
  // The third row is taken out of the expectation before the list is polled.
  expected.splice(2, 1)
  await expect.poll(() => notes.texts()).toEqual(expected)

  await pressInRow(2, 'Go to this row')
  // These two marks were typed in different rows and came together by the merge, so the caption
  // shows the edited text and not what was first heard.
  await expect.poll(activeCaption).toContain('§¶')
})

test('a long note follows playback until the user scrolls or types, and comes back to where it was left', async () => {
  await notes.open('Long')
  const play = app.page.getByTestId('note-voicebar-play-button')
  await play.click()
  // At five rows a second, this takes a little over three seconds.
  await expect.poll(currentIndex).toBeGreaterThan(15)
  await expect.poll(() => isInView(notes.row(1))).toBe(false)
  await notes.transcript.hover()
  await app.page.mouse.wheel(0, 20_000)
  // Rows have a button of this name as well; the one that resumes following comes last.
  const resume = notes.button('Go to this row').last()
  // A row far outside the view is taken down. That the current one stays away shows that the list
  // no longer follows the playback.
  await expect.poll(() => notes.currentRow.count()).toBe(0)
  await resume.click()
  await expect.poll(() => isInView(notes.currentRow)).toBe(true)

  await notes.setEditing(true)
  await notes.currentRow.waitFor()
  // Not by its number: playback may have left a row that was read before.
  await notes.currentRow.getByRole('textbox').focus()
  // Taken from the field that really has the focus. This attribute counts from 0 and the fields
  // from 1.
  const typedIn = Number(await app.page.locator(':focus').getAttribute('data-edit-index')) + 1
  // Playback runs on until its row has left the built part, while the field with the focus stays
  // where it is and keeps that focus.
  await expect.poll(() => notes.currentRow.count()).toBe(0)
  expect(await hasFocus(notes.field(typedIn))).toBe(true)
  // Ends the playback, so that nothing but the search and the change of notes moves the list from
  // here on.
  await play.click()

  // The list is left at this row, which the next test needs too: it starts its walk by Tab from
  // here.
  await notes.search('Line 2500.')
  await expect.poll(() => isInView(notes.row(2500))).toBe(true)
  await notes.open('Film')
  await notes.open('Long')
  await notes.setEditing(true)
  await expect.poll(() => isInView(notes.row(2500))).toBe(true)
})

test('the keyboard alone edits, merges, replaces, locates and deletes, and axe finds nothing serious', async () => {
  const { keyboard } = app.page
  // Within reach of sixty presses only because the previous test left the list at this row.
  await tabTo(notes.field(2500))
  await keyboard.press('End')
  await keyboard.type('!')
  await tabTo(notes.row(2500).getByRole('button', { name: 'Merge with the row below' }))
  await keyboard.press('Enter')
  await expect.poll(() => notes.field(2500).textContent()).toBe('Line 2500.! Line 2501.')
  // Tab walks on into rows that were not built.
  for (let number = 2501; number <= 2520; number++) {
    // Waits until the next row is built. A Tab pressed before that would find no field to go to
    // and leave the list.
    await notes.field(number).waitFor({ state: 'attached' })
    await tabTo(notes.field(number))
  }

  await keyboard.press('Control+f')
  await expect.poll(() => hasFocus(app.page.getByRole('dialog').getByRole('textbox', { name: 'Search' }))).toBe(true)
  await keyboard.type('Line 7.')
  await tabTo(app.page.getByRole('textbox', { name: 'Replace' }))
  await keyboard.type('Seven.')
  await expect.poll(() => isInView(notes.row(7))).toBe(true)
  expect(await seriousFindings(app.page)).toEqual([])
  await tabTo(notes.button('Replace'))
  await keyboard.press('Enter')
  await expect.poll(() => notes.field(7).textContent()).toBe('Seven.')
  await keyboard.press('Escape')

  const editSwitch = notes.button('Edit')
  // Closing the dialog must give the focus back to the button for it; from there the switch for
  // editing is reached backwards.
  await expect.poll(() => hasFocus(notes.button('Search and replace'))).toBe(true)
  await tabTo(editSwitch, 'Shift+Tab')
  await keyboard.press('Enter')
  await notes.transcript.getByRole('group').first().waitFor()
  await tabTo(notes.transcript)
  // The list is one stop for Tab; inside it, the arrow keys walk from row to row.
  for (let step = 0; step < 3; step++) await keyboard.press('ArrowDown')
  expect(await app.page.locator(':focus').getAttribute('aria-description')).toMatch(/^Line \d+\.$/)
  // Read from the focused row, since where the arrows end depends on where the list was standing.
  const number = Number(await app.page.locator(':focus').getAttribute('data-index')) + 1
  await tabTo(notes.row(number).getByRole('button', { name: 'Go to this row' }))
  await keyboard.press('Enter')
  await expect.poll(currentIndex).toBe(number - 1)
  expect(await seriousFindings(app.page)).toEqual([])

  // The keyboard's way to the context menu. End then goes to its last entry, which asks for a
  // confirmation and deletes the row.
  await keyboard.press('Shift+F10')
  await app.page.getByRole('menu').waitFor()
  await keyboard.press('End')
  await keyboard.press('Enter')
  await tabTo(notes.button('Confirm'))
  await keyboard.press('Enter')
  await expect.poll(() => notes.row(number).textContent()).toContain(`Line ${number + 1}.`)
  await expect.poll(() => hasFocus(notes.row(number))).toBe(true)
})

test('a character typed just before quitting is there after the restart, with every other edit', async () => {
  await notes.open('Film')
  await notes.setEditing(true)
  await typeAtEnd(1, '')
  expected[0] += '†'
  // The signal follows the last key at once, leaving no pause in which the text could have been
  // saved earlier. The application must still end in order, with exit code 0.
  expect(await app.endBy(() => app.page.keyboard.type('†').then(() => app.process.kill('SIGTERM')))).toBe(0)
  await app.start()
  await notes.open('Film')
  expect(await notes.texts()).toEqual(expected)
  // What the engine heard is still stored unchanged; the edits are kept beside it in the same
  // record.
  expect(await app.database('runHistory.getOne', heard.id)).toMatchObject({ transcripts: heard.transcripts })
  expect(await seriousFindings(app.page)).toEqual([])
})

test('each of the eleven formats holds the edits, also the very last one', async () => {
  await notes.setEditing(true)
  // This mark is not added to the shared expectation, which no later test compares with. The
  // export follows directly, so the text has to be taken over without a pause.
  await typeAtEnd(2, '‡')
  for (const [place, format] of CaptionOptions.entries()) {
    await notes.button('Export').click()
    const dialog = app.page.getByRole('dialog')
    // Relies on the dialog offering the formats in the same order as the constant.
    await dialog.getByRole('radio').nth(place).click()
    await dialog.getByRole('button', { name: 'Export', exact: true }).click()
    // The dialog closes when the export is done; the file is read only after that.
    await dialog.waitFor({ state: 'detached' })

    const file = clip(`Film.${getCaptionFileExtension(format)}`)
    // The file may carry the note's name or that of the film's file. If neither exists, reading
    // throws and the test fails.
    const text = readFileSync(existsSync(file) ? file : file.replace('Film.', 'film.'), 'utf8')
    // One mark from the first row with its composed words, one from the merged row up to its
    // latest character, and one from the replacement.
    for (const edit of ['你好日本†', '§¶‡', 'WAS$']) expect(text, format).toContain(edit)
    // The deleted row said the same as the first.
    expect(text.match(/young man/g), format).toHaveLength(1)
  }
})

test('the side note keeps what was typed just before switching notes, closing the panel or quitting, and its image', async () => {
  const sideNote = () => app.page.getByRole('textbox', { name: 'Note', exact: true })
  // Nobody clicks into the field: the panel has to take the focus by itself. Typing before that
  // would send the text somewhere else.
  const typeWhenFocused = async (text: string) => {
    await expect.poll(() => hasFocus(sideNote())).toBe(true)
    await app.page.keyboard.type(text)
  }
  await notes.open('Film')
  await notes.button('Note').nth(1).click()
  await typeWhenFocused('On the **film**')
  // Sent as a bare event, so the field doesn't lose the focus first, which could save the text on
  // its own.
  await notes.listEntry('Long').dispatchEvent('click')
  // The other note starts empty, so what was typed for the film has not moved over with the panel.
  await expect.poll(() => sideNote().textContent()).toBe('')
  await typeWhenFocused('Long')
  await notes.button('Show or hide the note list').click()
  await sideNote().waitFor({ state: 'detached' })
  await notes.button('Note').nth(1).click()
  // Typed without moving the cursor, so it must already stand behind the text that was kept:
  // "Long" becomes "Long and".
  await typeWhenFocused(' and')
  expect(await seriousFindings(app.page)).toEqual([])
  await ffmpeg('-i', clip('film.mp4'), '-frames:v', '1', clip('photo.png'))
  await notes.button('Add an image').click()
  await app.answerFileDialog(clip('photo.png'))
  await sideNote().locator('img').waitFor()
  await app.endBy(() => typeWhenFocused(' last').then(() => app.process.kill('SIGTERM')))

  await app.start()
  await notes.open('Long')
  await notes.button('Note').nth(1).click()
  await expect.poll(() => sideNote().textContent()).toBe('Long and last')
  expect(await sideNote().locator('img').count()).toBe(1)
  const ofFilm = await app.database('note.getByMediaId', heard.mediaId)
  // The asterisks were turned into bold text while typing, and the note is stored as HTML.
  expect(ofFilm).toMatchObject({ content: '<p>On the <strong>film</strong></p>' })
})

test('what the browser cannot play is said, until the note gets a file that it can', async () => {
  const notice = (text: string) => app.page.getByRole('status').filter({ hasText: text })
  // The confirmation comes before the file dialog, so the two have to be answered in this order.
  const rebindTo = async (file: string) => {
    await notes.button('Rebind file').click()
    await app.page.getByTestId('global-alert-dialog-confirm-button').click()
    await app.answerFileDialog(clip(file))
  }
  // Three files made from the same film, each with something that the browser has no decoder for:
  // the whole file, only the picture, or only the sound.
  await Promise.all([
    ffmpeg('-i', clip('film.mp4'), '-vn', clip('old.wma')),
    ffmpeg('-i', clip('film.mp4'), '-c:v', 'mpeg4', '-c:a', 'copy', clip('blind.mp4')),
    ffmpeg('-i', clip('film.mp4'), '-c:v', 'copy', '-c:a', 'ac3', clip('mute.mkv')),
  ])
  await app.database('media.updateFilePath', heard.mediaId, clip('old.wma'))
  await notes.button('Show or hide the note list').click()
  await notes.open('Film')
  await notice('This file cannot be played').waitFor()
  await rebindTo('blind.mp4')
  await notice('The picture of this video').waitFor()
  await rebindTo('mute.mkv')
  await notice('The picture of this video').waitFor({ state: 'detached' })
  // The missing sound is reported once the film plays, so it is started before the notice is
  // awaited.
  await video().evaluate((film: HTMLVideoElement) => film.play())
  await notice('The sound of this video').waitFor()
  await rebindTo('film.mp4')
  await notice('cannot be').waitFor({ state: 'detached' })
})

test('a character typed just before a reload is kept', async () => {
  await notes.setEditing(true)
  // No pause follows before the reload, so the text has to be saved while the page is going away.
  await typeAtEnd(1, '↻')
  await app.page.reload()
  await notes.open('Film')
  expect((await notes.texts())[0]).toMatch(/↻$/)
})

test('a selection that is longer than what the list holds built is copied whole', async () => {
  const { keyboard, mouse } = app.page
  await notes.open('Long')
  // Not by the wheel: a list that is flung shows placeholders for a moment, also where a row stood already.
  await notes.transcript.evaluate((list) => list.scrollTo({ top: 2500 }))
  const text = notes.row(40).locator('[data-float-menu-type=transcription]')
  // This waits until the row stands still.
  await text.hover({ position: { x: 1, y: 10 } })
  // The pointer rests at the left edge of the row's text, so the selection starts at its first
  // letter.
  const from = (await text.boundingBox())!
  await mouse.down()
  // On a busy machine, the list may still move by a row or two.
  const first = await app.page.evaluate(() => getSelection()?.anchorNode?.textContent ?? '')
  // A hand that scrolls never rests, and so the selection grows with each step.
  for (let step = 1; (await notes.row(40).count()) > 0; step++) {
    // The sideways step alternates between 20 and 21, so each one is a real movement. The loop
    // goes on until row 40, where the selection began, is no longer built.
    await mouse.move(from.x + 20 + (step % 2), from.y + 20)
    await mouse.wheel(0, 300)
  }
  // Below the list, where a pointer waits while the list scrolls.
  const bottom = (await notes.transcript.boundingBox())!
  await mouse.move(from.x + 500, bottom.y + bottom.height + 10, { steps: 10 })
  await mouse.up()
  // Reads what the page itself hands to the clipboard, one entry for each line, including rows
  // that aren't built at that moment.
  async function copyLines(): Promise<string[]> {
    await app.page.evaluate(() => {
      const copied = new Promise<string>((resolve) =>
        addEventListener('copy', ({ clipboardData }) => resolve(clipboardData!.getData('text/plain')), { once: true }),
      )
      // Kept on the window instead of returned, because evaluate would wait for a returned
      // promise, and the copy that fulfils it comes only with the key below.
      Object.assign(window, { copied })
    })
    await keyboard.press('Control+C')
    return (await app.page.evaluate<string>('copied')).split('\n')
  }
  const lines = await copyLines()
  // The window shows eight.
  expect(lines.length).toBeGreaterThan(8)

  // Back to where it began, which takes its end down.
  await notes.transcript.hover()
  await mouse.wheel(0, -1_000_000)
  await expect.poll(() => isInView(notes.row(1))).toBe(true)
  // Now the other end of the selection is missing from the page, and still the same lines are
  // copied.
  expect(await copyLines()).toEqual(lines)

  await notes.row(1).click()
  await keyboard.press('Control+A')
  const all = await copyLines()
  expect([all[0], all.at(-1)]).toEqual([
    await notes.row(1).locator('[data-float-menu-type]').innerText(),
    `Line ${LONG_NOTE_ROWS}.`,
  ])
  // The copied lines must be one unbroken run of the whole note, beginning with the row where the
  // mouse went down: no line lost, doubled or out of order.
  const start = all.indexOf(first)
  expect(lines).toEqual(all.slice(start, start + lines.length))
})
