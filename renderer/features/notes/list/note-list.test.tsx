/*
 * Tests the note list as a whole, rendered with its real stores and a double in place of the
 * bridge to the main process. A test usually fills the list through show, then changes a store, an
 * answer of the bridge or the input, and reads the outcome from the page, from the recorded bridge
 * calls or from the mocked notices. The groups cover sorting and filtering, the empty and failed
 * states, the status icons and the commands of the row menu. Stores are shared between tests, so
 * the media and task stores are put back before each.
 */
import { refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { useConfigStore } from '@renderer/store/config.store'
import { noMedia } from '@renderer/store/media/media-data'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun, listed, rowOf } from '@renderer/testing/records'
import { sendSuccess, sendWarning } from '@renderer/utils/notification'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { AudioFileType, SherpaOnnxModel, WhisperLanguage, WhisperModel } from '@shared/types/enums'
import type { Media, RunHistory } from '@shared/types/records'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { NoteList } from './note-list'

// Vitest hoists this call above the imports and replaces the functions of the module with spies,
// so the tests can check which notice was sent without any being shown.
vi.mock('@renderer/utils/notification')

let bridge: BridgeDouble
const actions = useMediaStore.getState().actions
/**
 * Reads the names in the order of the page. It relies on the text-sm class that the row puts on
 * the name, so a change of style there can break these tests.
 */
const names = () => [...document.querySelectorAll('[data-note-id] .text-sm')].map((name) => name.textContent)
const indicators = () => screen.queryAllByRole('img').map((icon) => icon.getAttribute('aria-label'))

/**
 * The bridge goes in before the configuration and the page, so that whatever they ask meets these
 * answers. The list is put straight into the store as loaded, without a call to loadList.
 * media.getOne gives the first note whatever id it is asked for, and the bridge stays in the outer
 * variable so that a test can swap answers later.
 */
async function show(notes: Media[]) {
  bridge = installBridge(
    {
      'file.exists': () => true,
      'media.hasOwnFile': () => true,
      'file.join': (...parts: string[]) => parts.join('/'),
      'file.getFileSize': () => 1e8,
      'media.getLightRows': () => notes.map(rowOf),
      'media.getOne': () => notes[0],
    },
    { isDev: false },
  )
  await initConfig()
  useMediaStore.setState({ mediaList: notes.map(listed), mediaListLoadState: 'loaded' })
  render(
    <AlertDialogProvider>
      <NoteList />
    </AlertDialogProvider>,
  )
}

beforeEach(() => {
  // Clears the calls recorded so far, so that "not called" speaks of the current test alone.
  vi.clearAllMocks()
  useMediaStore.setState(noMedia)
  useTaskStore.setState(useTaskStore.getInitialState())
})

test('notes are sorted, searched and narrowed to a kind', async () => {
  // NFD splits the Ü into a U and a combining mark, while the text typed further down is meant in
  // its composed form. A plain comparison of the two would find nothing.
  const fromAMac = aMedia(4, { name: 'Übung 1.m4a'.normalize('NFD') })
  // Set before the list appears. No note contains this text, so the orders checked below can only
  // come out if the box has cleared it on mounting.
  useMediaStore.setState({ searchListVal: 'left from last time' })
  await show([
    aMedia(1, { name: 'cherry', fileDuration: 5, createdAt: '2019-01-01T00:00:00.000Z' }),
    aMedia(2, { name: 'apple', fileDuration: 5, runHistoryNumber: 3 }),
    aMedia(3, { name: 'Banana', fileDuration: 9, fileType: AudioFileType.Link }),
  ])
  // Names are compared without regard to case, or Banana would lead. By duration 9 comes first,
  // and the two notes of 5 keep the order of the list, cherry before apple. By count apple leads
  // with 3, and the other two again stay as listed.
  for (const [key, order] of [
    ['name', 'apple Banana cherry'],
    ['duration', 'Banana cherry apple'],
    ['createdAt', 'apple Banana cherry'],
    ['transcribeCount', 'apple cherry Banana'],
  ] as const) {
    act(() => actions.setSortBy(key))
    expect(names().join(' ')).toBe(order)
  }

  const box = screen.getByRole<HTMLInputElement>('textbox')
  // Capital letters find the middle of "cherry", so the search ignores case and is not tied to the
  // start of a name.
  fireEvent.change(box, { target: { value: 'ERR' } })
  expect(names()).toEqual(['cherry'])
  act(() => useMediaStore.setState({ mediaList: [...useMediaStore.getState().mediaList, listed(fromAMac)] }))
  fireEvent.change(box, { target: { value: 'Übung' } })
  expect(names()).toEqual([fromAMac.name])
  // Search and kind apply together: the note that matches the text is not a link, and the only
  // link, Banana, does not match the text. Emptying the search then brings Banana back.
  fireEvent.click(screen.getByRole('radio', { name: 'Links' }))
  screen.getByText('No result found')
  // The search is cleared through the store here and not by typing, which checks that the box
  // follows.
  act(() => actions.setSearchListVal(''))
  expect([box.value, ...names()]).toEqual(['', 'Banana'])
})

test('notes that are sorted anew stay where they are under a pointer that has just gone down on one', async () => {
  const notes = [aMedia(1, { name: 'edited', updatedAt: '2020' }), aMedia(2, { name: 'pressed', updatedAt: '2021' })]
  await show(notes)
  fireEvent.pointerDown(screen.getByText('pressed'))
  // The edited note moves from 2020 to 2022 and so past the pressed one of 2021. The first check
  // expects the old order to hold, the second the new order some time later.
  act(() => useMediaStore.setState({ mediaList: notes.with(0, { ...notes[0]!, updatedAt: '2022' }).map(listed) }))
  expect(names()).toEqual(['pressed', 'edited'])
  // No pointerup is sent, so the hold has to end by itself. The longer timeout leaves room for
  // that, as waitFor gives up after one second by default.
  await waitFor(() => expect(names()).toEqual(['edited', 'pressed']), { timeout: 5000 })
})

test('the space bar plays the note that a click has opened', async () => {
  // Playback is replaced by a spy, since the test asks just whether the key reaches it.
  const toggle = vi.spyOn(playbackController, 'toggle').mockResolvedValue('played')
  onTestFinished(() => toggle.mockRestore())
  const note = aMedia(1, { name: 'opened' })
  await show([note, aMedia(2)])
  // Setting the open note in the store makes its row the active one, as a click would, but without
  // loading anything. Focus is then given by hand.
  act(() => useMediaStore.setState({ media: note }))
  screen.getByRole('button', { name: /opened/ }).focus()
  await userEvent.keyboard(' ')
  // Exactly one call, with the id of the open note. The space bar must not reach the store of the
  // other row or toggle twice.
  expect(toggle.mock.calls).toEqual([[1]])
})

test('the kinds are offered only where there is a choice, and a chosen one can always be left', async () => {
  const tabs = () => screen.queryAllByRole('radio').length
  await show([aMedia(1)])
  // With nothing but files in the list, choosing files adds no real choice, so no tab appears.
  act(() => actions.setFilteredType(AudioFileType.File))
  expect(tabs()).toBe(0)
  // The list now holds one link while files are still chosen: all, file and link make three tabs.
  // Once "All" is clicked, file is neither held nor chosen and drops out, which leaves two tabs
  // and the one note.
  act(() => useMediaStore.setState({ mediaList: [listed(aMedia(2, { fileType: AudioFileType.Link }))] }))
  expect(tabs()).toBe(3)
  fireEvent.click(screen.getByRole('radio', { name: 'All' }))
  expect([tabs(), names().length]).toEqual([2, 1])
})

test('only a library that is known to be empty offers to pick a file', async () => {
  await show([])
  // The name of the button is matched loosely, and queryByRole gives null rather than throwing,
  // which the negative checks need.
  const offer = () => screen.queryByRole('button', { name: /select/i })
  // An empty list narrowed to files still counts as an empty library, whereas one narrowed to
  // links shows no offer, although both lists are equally empty.
  act(() => actions.setFilteredType(AudioFileType.File))
  expect(offer()).not.toBeNull()
  act(() => actions.setFilteredType(AudioFileType.Link))
  expect(offer()).toBeNull()
  // Here the filter is back to all, so what withholds the offer is the load state: an empty list
  // that has not been loaded proves nothing.
  act(() => useMediaStore.setState({ mediaFilteredType: 'all', mediaListLoadState: 'idle' }))
  expect(offer()).toBeNull()
})

test('a space whose list did not load says so, instead of passing for empty or showing the one before', async () => {
  await show([aMedia(1)])
  const working = bridge.answers
  // Without answers the calls fail, so loadList rejects. The rejection is swallowed because the
  // test looks at what the page shows.
  bridge.answers = {}
  // The list on show belongs to another space than the one now current, so after the failed load
  // its notes must not remain.
  useSpaceStore.setState({ currentSpaceId: 9 })
  await act(() => actions.loadList().catch(() => {}))
  expect(names()).toEqual([])
  bridge.answers = working
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }))
  await waitFor(() => expect(names()).toHaveLength(1))

  // This time the failed load is a reload of the space already on show. Its notes are still right,
  // so the one row stays.
  bridge.answers = {}
  await act(() => actions.loadList().catch(() => {}))
  expect(names()).toHaveLength(1)
})

describe('the indicators', () => {
  const unfinished = { isFinished: false }
  // These build the part of a run that matters for a case; the rest is filled in by aRun below.
  const translated = (status: string, progress: number) => ({ translationMeta: { status, progress } })
  const streaming = (vadMode: string) => ({ params: { version: 1, engine: 'sherpa-onnx', advances: { vadMode } } })

  // The columns are the name of the case, the fields laid over a finished run, the state of the
  // task store and the labels expected in order. A running task at 0 counts as transcribing, one
  // at 100 as completed even though the run is not marked finished. A broken-off translation shows
  // its share at 75 but nothing at 100, and a stale one shows nothing at 0.
  test.each([
    ['no run', null, {}, ['Not transcribed yet']],
    ['a stopped run', unfinished, {}, ['Stopped']],
    ['a run at work', unfinished, { runningTaskProgress: { 1: 0 } }, ['Transcribing…']],
    ['a result being stored', unfinished, { runningTaskProgress: { 1: 100 } }, ['Completed']],
    ['a failed run', { isFailed: true }, {}, ['Failed']],
    ['a failed run that waits again', { isFailed: true }, { waitingTasks: [aRun(1)] }, ['Waiting for its turn']],
    ['voice detection', streaming('silero'), {}, ['Completed', 'Split sentences by: Voice']],
    ['loudness detection', streaming('energy'), {}, ['Completed']],
    ['a broken-off translation', translated('failed', 75), {}, ['Completed', '75% translated']],
    ['a broken-off translation that is whole', translated('partial', 100), {}, ['Completed']],
    ['a stale translation', translated('stale', 50), {}, ['Completed', expect.stringContaining('changed')]],
    ['a stale translation without text', translated('stale', 0), {}, ['Completed']],
    [
      'speakers',
      { speakerDiarizationResult: { meta: { speakerCount: 3 } } },
      {},
      ['Completed', expect.stringContaining('(3 speakers)')],
    ],
  ])('of %s', async (_case, run, tasks, expected) => {
    // The tasks are set before the page is rendered. A null run passes through the && as null and
    // gives a note without a run; the other cases start as finished, and their own fields come
    // last so that they can override this.
    useTaskStore.setState(tasks)
    await show([
      aMedia(1, { currentRunHistory: run && aRun(1, { isFinished: true, ...(run as Partial<RunHistory>) }) }),
    ])
    expect(indicators()).toEqual(expected)
  })
})

describe('the menu of a row', () => {
  const openMenu = () => fireEvent.contextMenu(document.querySelector('[data-note-id]')!)
  // Collected in the order of the menu, so the lists compared below fix that order too.
  const disabledItems = () =>
    [...document.querySelectorAll('[role=menuitem][aria-disabled=true]')].map((item) => item.textContent)

  // Opens the menu of the first row and waits for the entry, since both the menu and the dialog
  // appear asynchronously. With confirms set it also presses the confirming button; otherwise the
  // dialog is left open.
  async function choose(name: string | RegExp, { confirms = false } = {}) {
    openMenu()
    fireEvent.click(await screen.findByRole('menuitem', { name }))
    if (confirms) fireEvent.click(await screen.findByTestId('global-alert-dialog-confirm-button'))
  }

  test('withholds what needs the file, and what a task forbids', async () => {
    await show([aMedia(1)])
    // The answer changes after the list is on show and before the menu opens, so the menu has to
    // notice by itself that the file is gone.
    bridge.answers['file.exists'] = () => false
    openMenu()
    await waitFor(() => expect(disabledItems()).toEqual(['View file', 'Detect Language']))
    // The menu is still open when the note joins the queue, and the further entries are expected
    // to be disabled without opening it again.
    act(() => useTaskStore.getState().actions.addWaitingTasks(aRun(1)))
    expect(disabledItems()).toEqual([
      'View file',
      'Rebind file',
      'Detect Language',
      'Delete',
      'Delete (including file)',
    ])
    expect(screen.queryByRole('menuitem', { name: /speaker|space/i })).toBeNull()
  })

  // Both patterns are anchored at the end. For a plain deletion the question must therefore stop
  // at the name, which also proves that it does not mention the file.
  test.each([
    ['Delete', /Talk$/],
    ['Delete (including file)', /Talk\/home\/talk\.mp3$/],
  ])('"%s" names what would go', async (item, names) => {
    await show([aMedia(1, { name: 'Talk', filePath: '/home/talk.mp3' }), aMedia(2)])
    await choose(item)
    expect((await screen.findByRole('alertdialog')).querySelector('p')?.textContent).toMatch(names)
  })

  test('says which file stayed when a note was deleted with it', async () => {
    await show([aMedia(1)])
    // The path in this reply differs from that of the note, so the warning checked below must take
    // it from the reply. A file that was kept gets this warning in place of the success notice.
    bridge.answers['media.removeWithFile'] = () => ({ file: 'kept', filePath: '/a/folder' })
    await choose('Delete (including file)', { confirms: true })
    await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(expect.stringContaining('/a/folder')))
    expect(bridge.callsTo('media.removeWithFile')).toEqual([[1]])
    expect(sendSuccess).not.toHaveBeenCalled()
  })

  // No answer is given for the write of either command, so it fails with an error that has no text
  // of its own for the user, and the general notice is expected. The answer of the file picker
  // serves the second case alone.
  test.each(['Delete', 'Rebind file'])('tells when the database fails "%s"', async (item) => {
    await show([aMedia(1)])
    bridge.answers['file.selectFiles'] = () => ['/new.mp3']
    await choose(item, { confirms: true })
    await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(I18nKey.error.pleaseTryAgain))
    expect(sendSuccess).not.toHaveBeenCalled()
  })

  test('says so when the disk is full, where trying again would not help', async () => {
    await show([aMedia(1)])
    // This refusal carries a text key, and the notice has to repeat that key instead of the
    // general advice to try again.
    bridge.answers['media.remove'] = refuse(I18nKey.error.diskFull)
    await choose('Delete', { confirms: true })
    await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(I18nKey.error.diskFull))
  })

  test('a note that gets in line while its new file is looked for keeps the old one', async () => {
    await show([aMedia(1)])
    // The note is put in the queue from within the picker's answer, which stands for a task that
    // starts while the dialog is open. A check made just before the picker would not see it, so
    // the path must not be written.
    bridge.answers['file.selectFiles'] = () => {
      useTaskStore.setState({ waitingTasks: [aRun(1)] })
      return ['/new.mp3']
    }
    await choose('Rebind file', { confirms: true })
    await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(I18nKey.error.taskAlreadyRunning))
    expect(bridge.callsTo('media.updateFilePath')).toEqual([])
  })

  test('drops a language that was heard in a file which the note no longer has', async () => {
    await show([aMedia(1)])
    bridge.answers['media.ensureWavCache'] = () => '/cache/1.wav'
    // The note gets another file while the detection is at work. The result then belongs to the
    // old file and must be dropped.
    bridge.answers['whisperTranscribe.detectLanguage'] = () => {
      bridge.answers['media.getOne'] = () => aMedia(1, { filePath: '/another.mp3' })
      return { language: 'de' }
    }
    await choose('Detect Language')
    await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(I18nKey.error.languageDetectionFailed))
    expect(bridge.callsTo('whisperTranscribe.detectLanguage')).toEqual([[1, '/cache/1.wav', WhisperModel.Tiny]])
    // The mark that a detection is under way has to be removed after a failure as well.
    expect(useMediaStore.getState().detectingLanguageMediaIds.size).toBe(0)
  })

  // The columns are the model of the run, the expected updates of its parameters and the notice.
  // The run starts out with English; for the first model it is switched to "it", for the other two
  // it stays as it was and the notice leaves out "updated".
  test.each([
    [WhisperModel.Tiny, [[1, { language: 'it' }]], 'Language detected and updated: Italian'],
    [MlEngineAsrModel.Qwen3Asr, [], 'Language detected: Italian'],
    [SherpaOnnxModel.EnglishZipformer, [], 'Language detected: Italian'],
  ])('gives the run a detected language only if %s can take it', async (model, updates, notice) => {
    const params = { ...defaultWhisperParams, model: model as WhisperModel, language: WhisperLanguage.English }
    await show([aMedia(1, {}, aRun(1, { params }))])
    useConfigStore.setState({ downloadedModels: [WhisperModel.Tiny] })
    bridge.answers['media.ensureWavCache'] = () => '/cache/1.wav'
    bridge.answers['whisperTranscribe.detectLanguage'] = () => ({ language: 'it' })
    bridge.answers['runHistory.updateParams'] = () => {}
    bridge.answers['media.updateDetectedLanguage'] = () => {}
    await choose('Detect Language')
    await waitFor(() => expect(sendSuccess).toHaveBeenCalledWith(notice))
    expect(bridge.callsTo('runHistory.updateParams')).toEqual(updates)
    // The language is stored with the note in each of the three cases, whether or not the run
    // could take it.
    expect(bridge.callsTo('media.updateDetectedLanguage')).toEqual([[1, 'it']])
  })

  test('leads to the settings when no model can detect a language', async () => {
    await show([aMedia(1)])
    // The one downloaded model knows English alone, and the answer below denies the file of the
    // tiny model as well, so nothing is left to detect with. Confirming the question then has to
    // open the settings at the downloads.
    useConfigStore.setState({ downloadedModels: [WhisperModel.BaseEnglish] })
    bridge.answers['file.exists'] = (path: string) => !path.endsWith('tiny.bin')
    await choose('Detect Language', { confirms: true })
    await waitFor(() =>
      expect(useWindowsStore.getState()).toMatchObject({ settingModal: true, settingTabType: 'Downloads' }),
    )
  })
})
