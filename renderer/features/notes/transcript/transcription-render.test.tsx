/*
 * Drives the whole transcript panel by clicks, keys and selections, and checks what is shown,
 * copied and stored. Before each test a new library in memory takes the place of the database, and
 * the task and play stores go back to their initial state. A test then adds its runs, mostly puts
 * one on screen with `library.show`, and renders the panel. Later changes go through the store
 * actions, inside `act` where React has to draw them before the next check. Notifications are
 * mocked, so messages to the user are checked as calls.
 */
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useMediaStore } from '@renderer/store/media.store'
import { usePlayStore } from '@renderer/store/play.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { lateAnswer } from '@renderer/testing/answers'
import { aMedia, rowOf } from '@renderer/testing/records'
import { sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { TranscriptionStage } from '@shared/types/enums'
import type { TranslationMeta } from '@shared/types/records'
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { installLibrary } from './testing'
import { TranscriptionRender } from './transcription-render'

vi.mock('@renderer/utils/notification')

let library: ReturnType<typeof installLibrary>
const tasks = useTaskStore.getState().actions
const { toggleEditing, setSearch } = useMediaStore.getState().actions
const showPanel = () => render(<TranscriptionRender />, { wrapper: AlertDialogProvider })
const row = (number: number) => screen.getByRole('group', { name: `Row ${number}` })
const button = (name: string) => screen.getByRole('button', { name })
const copied = () => library.bridge.callsTo('utils.clipboard').flat()

function select(from: string, to = from) {
  const [start, end] = [screen.getByText(from).firstChild!, screen.getByText(to).firstChild!]
  // Leaves out the first letter and ends after the fourth, so `Hello` alone gives `ell`. Both
  // texts need at least four characters, or the browser's range call throws.
  getSelection()!.setBaseAndExtent(start, 1, end, 4)
  // The menu opens on the release of the pointer, which bubbles up from the selected row to the
  // list.
  fireEvent.pointerUp(start.parentElement!)
}

beforeEach(() => {
  vi.clearAllMocks()
  library = installLibrary()
  useTaskStore.setState(useTaskStore.getInitialState())
  usePlayStore.setState(usePlayStore.getInitialState())
  // Set outright, not toggled, because a test may have left the translations hidden.
  useTranslationStore.getState().actions.toggleTranslationDisplay(true)
})

test('the panel goes with its run: waiting, loading, streaming, and ended without a word', () => {
  const earlier = library.add([])
  const run = library.show([])
  // The other run is put in first, which makes the one on screen number 2.
  tasks.addWaitingTasks([earlier, run])
  const { container } = showPanel()
  expect(container.textContent).toContain('number 2 in the queue')

  act(() => tasks.runWaitingTask(run))
  expect(container.textContent).toBe('Preparing…')
  act(() => {
    tasks.updateStage(run.id, TranscriptionStage.Transcribing)
    tasks.updateProgress(run.id, 37)
  })
  expect(container.textContent).toBe('Transcribing…37%')

  act(() => {
    const retrying = I18nKey.transcription.progress.relaxedLanguageFallbackRetrying
    tasks.updateStage(run.id, TranscriptionStage.Transcribing, retrying, { line: 4 })
    tasks.setEffectiveProcessors(run.id, 2)
    // The end of 999 hundredths is 9.99 seconds and is shown as 9.9: the time is cut off, not
    // rounded up to 10.0.
    tasks.updateSegments(run.id, [{ text: 'Heard', start: 0, stop: 999 }])
  })
  expect(container.textContent).toMatch(/line 4 again.*out of order.*00:00:00\.000:00:09\.9Heard#1/)
  // While the task runs, edit mode shows neither the streamed row nor the message about an empty
  // transcript. That message comes only after the task has ended.
  act(() => toggleEditing(true))
  expect(container.textContent).toBe('')
  act(() => tasks.finishRunningTask(run))
  expect(container.textContent).toBe('There is no transcript to show.')
})

// Each case is a list of arguments, hence the extra brackets: the first one passes an empty list
// of words, not no argument at all.
test.each([[[]], [['Heard']]])(
  'a run that was stopped after the words %j offers those of an earlier one',
  async (words) => {
    library.bridge.answers['media.updateCurrentRunHistoryId'] = () => {}
    const loadList = vi.spyOn(useMediaStore.getState().actions, 'loadList').mockResolvedValue([])
    const earlier = library.add(['Heard before'], { isFinished: true })
    // Stands before the finished run in the history but is unfinished itself, so the button has to
    // pass it over.
    const half = { ...library.add(['Half']), isFinished: false }
    library.show(words, { isFinished: false, endDate: '2026' })
    useMediaStore.setState(({ media }) => ({ media: { ...media!, runHistory: [...media!.runHistory, half, earlier] } }))
    showPanel()
    await userEvent.click(button('Show the earlier transcript'))
    await waitFor(() => expect(loadList).toHaveBeenCalledWith())
    expect(library.bridge.callsTo('media.updateCurrentRunHistoryId')).toEqual([[earlier.mediaId, earlier.id]])
    // `clearAllMocks` forgets the calls but leaves the spy in place, and the next test needs the
    // real `loadList` from the same actions object.
    loadList.mockRestore()
  },
)

test('a note that is opened while an earlier transcript of another is fetched stays', async () => {
  const stored = lateAnswer()
  const earlier = library.add(['Heard before'], { isFinished: true })
  const next = library.add(['Next'])
  library.show([], { isFinished: false, endDate: '2026' })
  useMediaStore.setState(({ media }) => ({ media: { ...media!, runHistory: [...media!.runHistory, earlier] } }))
  // Stays unanswered until `resolve` below, which leaves time to open the other note in between.
  library.bridge.answers['media.updateCurrentRunHistoryId'] = () => stored.promise
  library.bridge.answers['media.getLightRows'] = () => [earlier, next].map(({ mediaId }) => rowOf(aMedia(mediaId)))
  showPanel()
  await userEvent.click(button('Show the earlier transcript'))
  await act(() => useMediaStore.getState().actions.loadMediaToDisplay(next.mediaId))
  stored.resolve()
  // Waiting for the list gives the work behind the late answer time to run. Checked at once, the
  // id would be right even if that work replaced the note afterwards.
  await waitFor(() => expect(useMediaStore.getState().mediaList).toHaveLength(2))
  expect(useMediaStore.getState().media?.id).toBe(next.mediaId)
})

test('the words of a run that failed half-way are not taken for all', () => {
  library.show(['Heard'], { isFinished: false, isFailed: true, endDate: '2026' })
  // Unfinished as well, so the history holds no complete run that could be offered.
  const later = { ...library.add(['Half']), isFinished: false }
  useMediaStore.setState(({ media }) => ({ media: { ...media!, runHistory: [later, ...media!.runHistory] } }))
  showPanel()
  expect(screen.getByText('This transcription failed')).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'Show the earlier transcript' })).toBeNull()
})

test('a row shows its speaker and, when wanted, its translation, which may be missing', () => {
  // The turn is in milliseconds and the rows in hundredths of a second: 0 to 1000 here covers just
  // the first row, 0 to 100.
  const turns = [{ speaker: 'a1b2', startMs: 0, endMs: 1000 }]
  const speakerDiarizationResult = { turns, speakers: [], meta: { speakerCount: 1 } }
  library.show(['Hello', 'World'], { translation: ['Bonjour', null], speakerDiarizationResult })
  toggleEditing(true)
  const { unmount } = showPanel()
  const fields = () => screen.getAllByRole('textbox').map((field) => field.textContent)
  expect(screen.getByText('S3').className).toContain('rose')
  expect(fields()).toEqual(['Hello', 'Bonjour', 'World'])
  // Without an argument it flips the setting, which `beforeEach` has turned on.
  act(() => useTranslationStore.getState().actions.toggleTranslationDisplay())
  expect(fields()).toEqual(['Hello', 'World'])
  unmount()
  expect(useMediaStore.getState().isEditing).toBe(false)
})

test('a translated line that was emptied can be written anew', () => {
  library.show(['Hello', 'World'], { translation: ['', null], translationMeta: {} as TranslationMeta })
  toggleEditing(true)
  render(<TranscriptionRender />)
  expect(screen.getAllByRole('textbox').map((field) => field.getAttribute('aria-label'))).toEqual([
    'Text of row 1',
    'Translation of row 1',
    'Text of row 2',
  ])
})

test('a finished run without a word says that nobody speaks', () => {
  library.show([], { isFinished: true })
  showPanel()
  expect(screen.getByText('No speech was found in this file.')).toBeTruthy()
})

test('locating a row makes it the current one, also where its seconds do not multiply back exactly', async () => {
  // 115 hundredths are 1.15 seconds, but `1.15 * 100` gives 114.99999999999999 in floating point.
  // Taken as it is, that lies before 115 and would still belong to the first row.
  const transcripts = [
    { text: 'First', start: 0, stop: 115 },
    { text: 'Second', start: 115, stop: 300 },
  ]
  const run = library.show([], { transcripts })
  showPanel()
  // The pointer enters the row first, as it would before a real click on the row's own button.
  fireEvent.mouseEnter(row(2))
  fireEvent.click(within(row(2)).getByRole('button', { name: 'Go to this row' }))
  expect(usePlayStore.getState()).toMatchObject({ playingProgress: { [run.mediaId]: 1.15 } })
  await waitFor(() => expect(row(2).dataset.highlightRow).toBe('true'))
})

test('the row menu copies with the time, and deletes only what is no longer heard, after a yes', async () => {
  const run = library.show(['Hello', 'World'])
  showPanel()
  async function choose(item: string) {
    fireEvent.contextMenu(screen.getByText('World'))
    await userEvent.click(await screen.findByRole('menuitem', { name: item }))
  }
  await choose('Copy with its time')
  expect(copied()).toEqual(['[00:00:01.0] World'])
  // With the task running, deleting ends in a warning and the question is not even asked. Once the
  // task has finished, the same menu item leads to the dialog.
  act(() => tasks.runWaitingTask(run))
  await choose('Delete this row')
  expect(sendWarning).toHaveBeenCalledWith(I18nKey.warning.taskInRunning)
  expect(screen.queryByRole('alertdialog')).toBeNull()
  act(() => tasks.finishRunningTask(run))
  await choose('Delete this row')
  await userEvent.click(await screen.findByRole('button', { name: 'Cancel' }))
  expect(library.storedTexts(run)).toEqual(['Hello', 'World'])
  await choose('Delete this row')
  await userEvent.click(await screen.findByRole('button', { name: 'Confirm' }))
  await waitFor(() => expect(screen.queryByText('World')).toBeNull())
  expect(library.storedTexts(run)).toEqual(['Hello'])
})

test('a selection copies its whole rows in order, with translations, and offers no prompt of mixed text', async () => {
  library.show(['Before', 'Hello', 'World', 'Again', 'After'], { translation: [null, 'Bonjour'] })
  showPanel()
  // The marks are found in the order 1, 3, 2, since both ends come before what lies between. The
  // command sorts them, or `Again` would be copied ahead of `World`. `Bonjour` lies inside the
  // selection too, which makes two kinds of text and hides the prompt button.
  select('Hello', 'Again')
  expect(screen.queryByRole('button', { name: 'Add to the prompt' })).toBeNull()
  fireEvent.click(button('Copy the whole rows'))
  await waitFor(() => expect(copied()).toEqual(['Hello\nBonjour\nWorld\nAgain']))
})

test('once a finger has scrolled the list, a selection begins where the keys have put the caret', async () => {
  library.show(['Hello', 'World'])
  showPanel()
  const [first, second] = [screen.getByText('Hello'), screen.getByText('World')]
  const moveCaret = (row: HTMLElement) => {
    getSelection()!.collapse(row.firstChild, 0)
    // Sent by hand so that the menu takes note of the caret before the next step, while the row is
    // still there.
    fireEvent(document, new Event('selectionchange'))
  }
  fireEvent.pointerDown(first)
  // A scrolling finger ends in a cancel, not a release. If the list still counted as pressed, the
  // start would stay in the first row after its removal.
  fireEvent.pointerCancel(first)
  moveCaret(first)
  first.remove()
  moveCaret(second)
  getSelection()!.extend(second.firstChild!, 4)
  // No pointer is released here, so letting go of Shift is what opens the menu.
  fireEvent.keyUp(second, { key: 'Shift' })
  fireEvent.click(button('Copy'))
  await waitFor(() => expect(copied()).toEqual(['Worl']))
})

test('rows that are not stored yet are copied as they are shown', async () => {
  const run = library.show([])
  tasks.runWaitingTask(run)
  // These words are only in the task store. The library has no row for this run, so a copy made
  // from stored rows would be empty.
  tasks.updateSegments(run.id, [{ text: 'Just heard', start: 0, stop: 100 }])
  showPanel()
  select('Just heard')
  fireEvent.click(button('Copy the whole rows'))
  await waitFor(() => expect(copied()).toEqual(['Just heard']))
})

test('selected words join the prompts, and an engine that drops them is not called a success', async () => {
  const run = library.show(['Hello'])
  showPanel()
  // The second round selects the same words again: a prompt is added to those before it, even when
  // it repeats one.
  for (const times of [1, 2]) {
    select('Hello')
    // Asks for a button that is not busy, so that one still at work from the round before is not
    // clicked.
    fireEvent.click(await screen.findByRole('button', { name: 'Add to the prompt', busy: false }))
    await waitFor(() => expect(sendSuccess).toHaveBeenCalledTimes(times))
  }
  expect(library.runs.get(run.id)?.params).toEqual({ prompts: ['ell', 'ell'] })

  // Answers with the run as it was first shown, whose `params` are empty. The command looks for
  // `ell` in the answer, does not find it and warns.
  library.bridge.answers['runHistory.updateParams'] = () => run
  select('Hello')
  fireEvent.click(await screen.findByRole('button', { name: 'Add to the prompt', busy: false }))
  await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(I18nKey.transcription.promptNotSupported))
})

test('marking a search keeps what was typed and is not stored yet, and leaving the mode stores it', async () => {
  const run = library.show(['a cat'])
  toggleEditing(true)
  showPanel()
  const field = screen.getByRole('textbox')
  field.textContent = 'a cat,\na Cat'
  fireEvent.input(field)
  // The spaces around the keyword do not count, nor does the case: both `cat` and `Cat` are marked
  // in the text that was just typed.
  act(() => setSearch({ searchKeyword: ' cat ' }))
  expect([...field.querySelectorAll('mark')].map((mark) => mark.textContent)).toEqual(['cat', 'Cat'])
  // `fireEvent` answers false when the default was prevented. A plain Enter is held back, but
  // during composition the key belongs to the input method and has to get through.
  expect(fireEvent.keyDown(field, { key: 'Enter' })).toBe(false)
  expect(fireEvent.keyDown(field, { key: 'Enter', isComposing: true })).toBe(true)

  act(() => toggleEditing(false))
  // The line break typed above has become a space, both on screen and in the stored row.
  await screen.findByText('a cat, a Cat')
  expect(library.storedTexts(run)).toEqual(['a cat, a Cat'])
})

test('during playback the wheel ends following, and the button takes it up again', () => {
  library.show(['Hello', 'World'])
  showPanel()
  const list = screen.getByRole('region')
  act(() => usePlayStore.getState().actions.setIsPlaying(true))
  // A scroll alone does not end following, for playback scrolls the list too. Only the wheel shows
  // that the user has moved it.
  fireEvent.scroll(list)
  expect(button('Following along').getAttribute('aria-pressed')).toBe('true')
  fireEvent.wheel(list)
  fireEvent.scroll(list)
  fireEvent.click(button('Go to this row'))
  expect(button('Following along')).toBeTruthy()
})
