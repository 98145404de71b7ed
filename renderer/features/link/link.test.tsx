/*
 * Drives the link screens, the paste reader, the reload at start and the event hook against a
 * double of the IPC bridge and the real stores. A test sets answers on the bridge, fills a store,
 * renders a component and acts as the user would, then checks the recorded calls, the store, the
 * path or the mocked notifications. The stores, the path and the bridge are shared by all tests,
 * so the first beforeEach puts them back before each one. Answers must be in place before the step
 * that asks for them.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import { initConfig } from '@renderer/config/config'
import { useConfigStore } from '@renderer/store/config.store'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { useYtDlpStore } from '@renderer/store/ytdlp.store'
import { lateAnswer, refuse } from '@renderer/testing/answers'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aLink, aStoredLink } from '@renderer/testing/links'
import { sendError, sendInfo, sendSuccess, sendWarning } from '@renderer/utils/notification'
import type { LinkInitialTranscriptionPlan, LinkMediaFormat } from '@shared/link/task'
import { createTaskError, ERROR_MESSAGE_KEY_MAP, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { WhisperModel } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status, WaitsFor } from '@shared/types/record-status'
import { act, fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react'
import user from '@testing-library/user-event'
import i18next from 'i18next'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { DownloaderDialog } from './dialogs/downloader-dialog'
import { buildDisplayName } from './dialogs/format-choice'
import { LinkTranscriptionInput } from './input/link-input'
import { readPastedLinks } from './input/validate-links'
import { LinkTranscriptionPage } from './link-page'
import { reloadLinks } from './reload-links'
import { useLinkEvents } from './use-link-events'

// Without a factory vitest replaces each exported function with a mock, so the tests can read
// which messages the user would have been shown.
vi.mock('@renderer/utils/notification')

/**
 * This is the getter itself, not a snapshot: links() has to be called again after each change to
 * see the new state.
 */
const links = useLinkTranscriptionStore.getState
const { actions } = links()
const task = (id = 'a') => actions.getTask(id)
/**
 * Waits for the button to appear, so a press may directly follow a step that opens something.
 * Passing a place keeps equal names apart, such as "Cancel" in a dialog and in a question above
 * it.
 */
const press = async (name: string | RegExp, place: Pick<typeof screen, 'findByRole'> = screen) =>
  user.click(await place.findByRole('button', { name }))
/**
 * Looks for the role alertdialog, which tells a question apart from the ordinary dialogs that may
 * be open beneath it.
 */
const answerQuestion = async (name: string) => press(name, within(await screen.findByRole('alertdialog')))
/**
 * The provider has to surround the element, or the questions put by showConfirm would have nowhere
 * to appear.
 */
const show = (element: React.ReactElement) => render(element, { wrapper: AlertDialogProvider })

let bridge: BridgeDouble
beforeEach(async () => {
  vi.clearAllMocks()
  // Several tests end on another path and others expect "/", so the path must not carry over.
  history.replaceState(null, '', '/')
  useLinkTranscriptionStore.setState(useLinkTranscriptionStore.getInitialState())
  useLinkTranscriptionHistoryStore.setState(useLinkTranscriptionHistoryStore.getInitialState())
  useYtDlpStore.setState(useYtDlpStore.getInitialState())
  // One downloaded model is there to be picked; the test of the plans expects "Tiny" in what is
  // saved.
  useConfigStore.setState({ ...useConfigStore.getInitialState(), downloadedModels: [WhisperModel.Tiny] })
  // Answers that most screens need. A request with no answer fails, and some tests count on that:
  // createTask is left out here so that one test can see it refused. Tests add or replace answers
  // on bridge.answers.
  bridge = installBridge({
    'file.exists': () => true,
    'linkTranscription.recognizeTask': () => {},
    'linkTranscriptionHistory.getTasks': () => [],
    'linkTranscriptionHistory.getStats': () => null,
    'linkTranscriptionTranscript.getById': () => undefined,
    'linkTranscriptionTranscript.getByTaskId': () => undefined,
  })
  await initConfig()
})

// Each row holds the pasted text, the links expected in order and the number of errors. The rows
// fix that closing punctuation is cut but paired brackets inside a link stay, that a missing
// scheme becomes https, that a repeated link counts once without an error, and that words beside a
// link are ignored while a filled line without one is an error.
test.each([
  ['Look: https://a.example/1, and https://b.example/2.', ['https://a.example/1', 'https://b.example/2'], 0],
  ['media.test/talk one\n\n  https://a.example/1', ['https://media.test/talk', 'https://a.example/1'], 0],
  ['<https://a.example/1> (or https://b.example/a_(b).)', ['https://a.example/1', 'https://b.example/a_(b)'], 0],
  ['Meet Dr. Who\n3.5 hours\ne.g. this\nhttps://a.example/1', ['https://a.example/1'], 3],
  ['youtube.com/watch?v=abc Great talk', ['https://youtube.com/watch?v=abc'], 0],
  ['看看https://a.example/1，很好。（https://b.example/2）', ['https://a.example/1', 'https://b.example/2'], 0],
  ['https://a.example/1\r\nhttps://a.example/1', ['https://a.example/1'], 0],
  ['https://a.example/1\nnothing here', ['https://a.example/1'], 1],
  ['HTTPS://A.EXAMPLE/1', [], 2],
  [' \n ', [], 0],
])('a pasted text of %j holds its links', (text, found, errorCount) => {
  const { links: read, errors, isReady } = readPastedLinks(text, i18nT)
  // Ready needs at least one link and no error, so a blank text is not ready although it has no
  // errors. Comparing one array shows all three results when a row fails.
  expect([read, errors.length, isReady]).toEqual([found, errorCount, found.length > 0 && errorCount === 0])
})

test('what was at work at the last end goes on once the library is free', async () => {
  vi.useFakeTimers()
  // Registered before anything can fail, so later tests get real timers back in any case.
  onTestFinished(() => void vi.useRealTimers())
  // The first attempt is turned away, yet reloadLinks() still has to resolve; the retry is left to
  // a timer.
  bridge.answers['linkTranscription.markInterruptedTasksAsError'] = refuse('database is locked')
  await reloadLinks()
  bridge.answers['linkTranscription.markInterruptedTasksAsError'] = () => ({})
  // The test fixes only that the retry falls within 20 seconds, not its exact delay. Two calls in
  // total also mean that nothing more is tried after the success.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(bridge.callsTo('linkTranscription.markInterruptedTasksAsError')).toHaveLength(2)
})

test('links that ask how to be transcribed wait at a start until an open question is answered', async () => {
  bridge.answers['linkTranscription.markInterruptedTasksAsError'] = () => ({})
  bridge.answers['linkTranscriptionHistory.getTasks'] = () => [aStoredLink('a')]
  bridge.answers['linkTranscription.getTasks'] = () => [aLink('a', { pendingInitialTranscriptionConfig: true })]
  show(<LinkTranscriptionPage />)
  // Opens a question that has nothing to do with links. The promise is dropped because it settles
  // only when the question is answered.
  act(() => void showConfirm('Question'))
  // Kept and awaited later, after the question is closed, so that the test does not hang should
  // the reload wait for that answer.
  const reloading = reloadLinks()
  const question = await screen.findByRole('alertdialog')
  // Without this wait the next check could pass simply because the reload had not yet read the
  // history.
  await vi.waitFor(() => expect(useLinkTranscriptionHistoryStore.getState().tasks).toHaveLength(1))
  expect(screen.queryByTestId('link-plans-dialog')).toBeNull()
  await press('Cancel', within(question))
  await reloading
  await screen.findByTestId('link-plans-dialog')
})

test('the picture of a link comes from an address that pages can reach', async () => {
  actions.addTasks([aLink('a', { recognition: { supported: true, thumbnail: 'https://media.example/a.jpg' } })])
  const { container } = show(<LinkTranscriptionPage />)
  await waitFor(() => expect(container.querySelector('img')?.getAttribute('src')).toMatch(/^\/@local\//))
})

describe('the link input', () => {
  // Serves both as an answer of the bridge and as a status put straight into the store.
  const installed = (isInstalled: boolean) => ({
    installed: isInstalled,
    binaryPath: '/yt-dlp',
    updateAvailable: false,
  })

  test('without the downloader it offers to install it, and then goes on by itself', async () => {
    bridge.answers['ytdlp.getStatus'] = () => installed(false)
    bridge.answers['ytdlp.checkForUpdates'] = () => installed(false)
    // Answers one task for each link asked for, so the count at the end shows that the link typed
    // earlier was the one sent.
    bridge.answers['linkTranscription.createTask'] = ({ urls }: { urls: string[] }) =>
      urls.map((url) => aLink('a', { url }))
    // The dialog is rendered beside the input because the two are separate components; they meet
    // in useYtDlpStore, whose opened flag is checked at the end.
    show(
      <>
        <LinkTranscriptionInput />
        <DownloaderDialog />
      </>,
    )
    fireEvent.change(screen.getByRole('textbox'), { target: { value: 'https://a.example/1' } })
    await press('Transcribe')
    await screen.findByRole('dialog', { name: 'Install the downloader' })
    // The link must be held back until the downloader is there, not sent and refused.
    expect(bridge.callsTo('linkTranscription.createTask')).toEqual([])

    // Changed before the event is emitted, so that a status read in response to it already says
    // installed. No button is pressed after this point: the waiting link has to go on by itself.
    bridge.answers['ytdlp.getStatus'] = () => installed(true)
    act(() => bridge.emit(Channel.YtDlpDownloadFinish, { success: true }))
    await waitFor(() => expect(location.pathname).toBe('/link-transcription'))
    expect([links().activeTasks.length, useYtDlpStore.getState().opened]).toEqual([1, false])
  })

  test('the downloader can be installed before there is a link', async () => {
    useYtDlpStore.setState({ status: installed(false) })
    show(<LinkTranscriptionInput />)
    await press('Install the downloader')
    expect(useYtDlpStore.getState().opened).toBe(true)
  })

  test('links that are pasted while others are being stored stay in the box', async () => {
    useYtDlpStore.setState({ status: installed(true) })
    // A promise that the test resolves by hand, which keeps the storing open while the box is
    // edited.
    const stored = lateAnswer<object[]>()
    bridge.answers['linkTranscription.createTask'] = () => stored.promise
    show(<LinkTranscriptionInput forceExpanded />)
    const box = screen.getByRole<HTMLTextAreaElement>('textbox')
    fireEvent.change(box, { target: { value: 'https://a.example/1' } })
    await press('Transcribe')
    // The box now holds the link being stored and a new one. When the storing ends, only the first
    // may be removed.
    fireEvent.change(box, { target: { value: 'https://a.example/1\nhttps://a.example/2' } })
    stored.resolve([aLink('a')])
    await waitFor(() => expect(location.pathname).toBe('/link-transcription'))
    expect(box.value).toBe('https://a.example/2')
  })

  // No answer for createTask is set, so the request fails. The text has to survive that, and the
  // path has to stay where it was.
  test('links that are refused stay in the box, and the user is told', async () => {
    useYtDlpStore.setState({ status: installed(true) })
    show(<LinkTranscriptionInput forceExpanded />)
    fireEvent.change(screen.getByRole('textbox'), { target: { value: 'https://a.example/1' } })
    await press('Transcribe')
    await waitFor(() => expect(sendError).toHaveBeenCalled())
    expect([screen.getByRole<HTMLTextAreaElement>('textbox').value, location.pathname]).toEqual([
      'https://a.example/1',
      '/',
    ])
  })
})

describe('the plans of new links', () => {
  const recognition = { supported: true, duration: 100 }
  // The title equals the id, so that the checkbox of a link can be found by the same word that
  // keys its plan.
  const pasted = (id: string) =>
    aLink(id, { pendingInitialTranscriptionConfig: true, recognition: { ...recognition, title: id } })
  // The first argument of the first call, which is the map from task id to plan.
  const sent = () => bridge.callsTo('linkTranscription.applyInitialTranscriptionPlans')[0]?.[0]
  // Answers a task for each plan that was sent, without the pending flag; this is how the links
  // stop asking for a plan.
  const accept = (plans: Record<string, LinkInitialTranscriptionPlan>) => Object.keys(plans).map((id) => aLink(id))

  test('are saved for each, and one that was left out is only downloaded', async () => {
    actions.addTasks([pasted('one'), pasted('two')])
    show(<LinkTranscriptionPage />)
    const dialog = within(await screen.findByTestId('link-plans-dialog'))
    await user.click(dialog.getByRole('checkbox', { name: 'two' }))
    // A link that arrives while the dialog is open has to join it, without undoing the box just
    // cleared for "two".
    act(() => actions.addTasks([pasted('three')]))

    // Nothing answers this request yet, so the save fails; the dialog must stay open for the
    // second try.
    await press('Save', dialog)
    await waitFor(() => expect(sendError).toHaveBeenCalled())
    expect(screen.getByTestId('link-plans-dialog')).toBeTruthy()

    bridge.answers['linkTranscription.applyInitialTranscriptionPlans'] = accept
    await press('Save', dialog)
    // Matches only the fields named here, so other transcription parameters may change without
    // breaking the test.
    const params = expect.objectContaining({ model: 'Tiny', offsetRange: [0, 0] })
    const isTranscribed = { skipTranscription: false, transcriptionParams: params }
    expect(sent()).toEqual({ one: isTranscribed, two: { skipTranscription: true }, three: isTranscribed })
    await waitFor(() => expect(links().activeTasks.some((one) => one.pendingInitialTranscriptionConfig)).toBe(false))
  })

  test('leaving without one deletes the links, once the user agrees', async () => {
    bridge.answers['linkTranscription.deleteTask'] = () => {}
    actions.addTasks([pasted('one')])
    show(<LinkTranscriptionPage />)
    await press('Cancel', within(await screen.findByTestId('link-plans-dialog')))
    // Backing out of the question deletes nothing, and the dialog with the plans is still there to
    // be cancelled again below.
    await answerQuestion('Cancel')
    expect(links().activeTasks).toHaveLength(1)
    await press('Cancel', within(screen.getByTestId('link-plans-dialog')))
    await answerQuestion('Delete')
    await waitFor(() => expect(links().activeTasks).toEqual([]))
  })
})

describe('choosing a format', () => {
  // Both flags start as false, so each format below states for itself whether it has sound or a
  // picture.
  const format = (formatId: string, fields: Partial<LinkMediaFormat> = {}): LinkMediaFormat => ({
    ...{ formatId, displayName: formatId, ext: 'mp4', hasAudio: false, hasVideo: false },
    ...fields,
  })
  const sound = format('sound', { hasAudio: true, ext: 'm4a', tbr: 128 })
  // Ties with the other sound at a tbr of 128, so the file size has to decide which one is better.
  const betterSound = format('better', { hasAudio: true, ext: 'm4a', tbr: 128, filesize: 9 })
  const picture = format('picture', { hasVideo: true, height: 1080 })
  const small = format('small', { hasVideo: true, hasAudio: true, height: 360 })

  // Puts the task in the status that offers the choice, opens the dialog and answers queries bound
  // to it. Undefined stands for a link whose formats were not read.
  async function open(formats: LinkMediaFormat[] | undefined) {
    actions.addTasks([aLink('a', { status: Status.PrepareDownload, recognition: { supported: true, formats } })])
    show(<LinkTranscriptionPage />)
    await press('Select Download Format')
    return within(await screen.findByRole('dialog'))
  }

  test('the largest comes first, and a picture without sound takes the best sound along', async () => {
    bridge.answers['linkTranscription.startDownload'] = () => {}
    // Given out of order on purpose: the 1080 picture is last here and must come first in the
    // dialog.
    const dialog = await open([small, sound, betterSound, picture])
    const [first] = dialog.getAllByRole('radio')
    // getByText throws when nothing matches, so this line is a check in itself. The picture has no
    // sound of its own, so the label shows that one will be added.
    dialog.getByText('1080p · with sound')
    await user.click(first!)
    await press('Download', dialog)
    expect(bridge.callsTo('linkTranscription.startDownload')).toEqual([
      [['a'], { ...picture, selectedAudioFormat: betterSound }],
    ])
  })

  // Download is pressed without touching a radio, which works only if the single format is already
  // chosen. The user gets the app's own message, not the text of the rejected error.
  test.each([sound, small])('the only format, "$formatId", is chosen already, and a refusal is told', async (only) => {
    bridge.answers['linkTranscription.startDownload'] = () =>
      Promise.reject(new Error('Task is not ready for download'))
    await press('Download', await open([only]))
    await waitFor(() => expect(sendError).toHaveBeenCalledWith('linkTranscription.operationErrors.startDownloadFailed'))
  })

  test('of a link that was downloaded without a list of formats, that is read when the user wants to choose', async () => {
    const found = lateAnswer<LinkMediaFormat[]>()
    bridge.answers['linkTranscription.findFormats'] = () => found.promise
    const dialog = await open(undefined)
    dialog.getByText('Reading the link…')
    // Wrapped in act so that the list is drawn before the next line counts it. Of the two formats
    // found only one is offered, as the sound alone is not a choice beside a video, yet both are
    // kept on the task.
    await act(async () => found.resolve([small, sound]))
    expect(dialog.getAllByRole('radio')).toHaveLength(1)
    expect(task()?.recognition?.formats).toHaveLength(2)
  })

  test('the language of a sound is named in that of the interface, where it has a name', async () => {
    // Put in place before the language is switched, so a failure here cannot leave the other tests
    // in French.
    onTestFinished(async () => void (await i18next.changeLanguage('en')))
    await i18next.changeLanguage('fr')
    const nameOf = (audioLanguage: string) =>
      buildDisplayName({ ...sound, audioLanguage, audioLanguageName: 'Stored' }, i18nT).split(' · ')[1]
    // "xx" has no name and "not a code" is not a valid tag; both fall back to the stored name
    // instead of throwing.
    expect(['de', 'zh-CN', 'zh-TW', 'xx', 'not a code'].map(nameOf)).toEqual([
      ...['Allemand', 'Chinois (Chine)', 'Chinois (Taïwan)', 'Stored', 'Stored'],
    ])
  })

  test('a picture that has no sound anywhere cannot be chosen', async () => {
    const dialog = await open([picture])
    await user.click(dialog.getByRole('radio'))
    // The radio can be clicked, but the button stays disabled, and the text below tells the user
    // why.
    expect(dialog.getByRole<HTMLButtonElement>('button', { name: 'Download' }).disabled).toBe(true)
    dialog.getByText('This video has no sound to transcribe.')
  })
})

describe('events', () => {
  const error = { type: LinkTranscriptionErrorType.NetworkError, stage: 'download', message: 'offline' } as const
  // Emits a status event for task "a"; act lets React settle the update before the test reads the
  // store.
  const status = (fields: object) =>
    act(() => bridge.emit(Channel.LinkTranscriptionTaskStatusUpdate, { taskId: 'a', ...fields }))
  // The attempt id tells runs of the same task apart, which is what the first test below turns on.
  const progress = (attemptId: string, percentage: number) =>
    bridge.emit(Channel.LinkTranscriptionTranscriptionProgress, {
      taskId: 'a',
      attemptId,
      progress: { percentage, stage: 'transcribing' },
    })

  // Runs after the outer beforeEach, so the hook subscribes to the fresh bridge and not to that of
  // the test before.
  beforeEach(() => void renderHook(useLinkEvents))

  test('a run that began by itself is followed, and one that was cancelled is not', () => {
    actions.addTasks([aLink('a', { status: Status.PrepareTranscription })])
    // Too early: no attempt is known for the task yet, so these 10 percent must be dropped.
    progress('own', 10)
    expect(task()?.transcriptionProgress).toBeUndefined()
    // The status event brings the attempt id. From here 20 percent from "own" counts and 90 from
    // "other" does not, which leaves 20.
    status({ status: Status.Transcribing, attemptId: 'own' })
    progress('own', 20)
    progress('other', 90)
    expect(task()?.transcriptionProgress?.percentage).toBe(20)

    // Cancelling clears the attempt, so the late error of the same run finds nothing to match: the
    // status stays Cancelled and no message is shown.
    actions.updateTask('a', { status: Status.Cancelled, transcriptionAttemptId: undefined })
    status({ status: Status.Error, attemptId: 'own', error })
    expect([task()?.status, vi.mocked(sendError).mock.calls]).toEqual([Status.Cancelled, []])
  })

  test('a failure is told once, and a new transcript asks the preview to look again', () => {
    actions.addTasks([aLink('a', { status: Status.Downloading })])
    act(() => bridge.emit(Channel.LinkTranscriptionDownloadError, { taskId: 'a', error, retryAttempts: 3 }))
    // Comparing the whole list of calls, rather than asking whether one was made, proves that the
    // failure is told exactly once.
    expect(vi.mocked(sendError).mock.calls).toEqual([
      ['offline', expect.objectContaining({ title: 'Link Download Failed' })],
    ])
    expect(task()).toMatchObject({ status: Status.Error, error, retryAttempts: 3 })
    // A completed status that names a transcript sets a refresh token on the task. Only its type
    // is checked, since the number itself is not fixed.
    status({ status: Status.Completed, transcriptId: 't' })
    expect(task()).toMatchObject({ transcriptId: 't', transcriptionPreviewRefreshToken: expect.any(Number) })
  })
})

describe('the overview', () => {
  // Takes the text of the first button in each card as its title. The query form gives an empty
  // list instead of throwing when no card is shown.
  const titles = () =>
    screen.queryAllByTestId('link-card').map((card) => within(card).getAllByRole('button')[0]?.textContent)

  test('lists a task once, by its active copy, and what has failed in both views', async () => {
    const waitsFor = WaitsFor.Connection
    const error = createTaskError({ type: LinkTranscriptionErrorType.NetworkError, stage: 'download', waitsFor })
    const title = (name: string) => ({ recognition: { supported: true, title: name } })
    const stale = { status: Status.Transcribing }
    // "a" is also among the active tasks, whose copy must win over "Old". "c" is known to the
    // history alone but still says Transcribing, so it belongs with the active ones.
    useLinkTranscriptionHistoryStore.setState({
      tasks: [
        aStoredLink('a', { ...stale, title: 'Old' }),
        aStoredLink('b', { title: 'Stored' }),
        aStoredLink('c', { ...stale, title: 'Left' }),
      ],
    })
    actions.addTasks([
      aLink('a', { ...title('Done'), status: Status.Completed }),
      aLink('d', { ...title('Broken'), status: Status.Error, error }),
    ])
    show(<LinkTranscriptionPage />)
    // The error waits for a connection, and the card has to say so rather than look finally
    // failed.
    screen.getByText('Waiting to go on')
    // Sorted first, so the test fixes which cards each view holds and not their order. "Broken"
    // has failed and appears in both lists.
    expect(titles().toSorted()).toEqual(['Broken', 'Left'])
    await user.click(screen.getByRole('radio', { name: 'History Tasks' }))
    expect(titles().toSorted()).toEqual(['Broken', 'Done', 'Stored'])
    // "DON" finds "Done", so the search ignores case.
    act(() => actions.setOverviewSearchQuery('DON'))
    expect(titles()).toEqual(['Done'])
    act(() => actions.setOverviewSearchQuery('nowhere'))
    // A search without a hit must not be mistaken for an empty history, so the one text has to be
    // there and the other not.
    expect([screen.queryByText('No matching results') !== null, screen.queryByText('No history yet')]).toEqual([
      true,
      null,
    ])
  })
})

describe('the detail', () => {
  const transcript = {
    ...{ id: 't', taskId: 'a', status: 'completed', language: 'en', duration: 60, excerpt: null, fullText: null },
    ...{ updatedAt: new Date(0), segments: [{ text: 'Hello there', start: 0, stop: 100 }] },
  }
  // The fields that a finished link needs for its detail: the file it came from and the id of its
  // transcript.
  const done = { status: Status.Completed, downloadedFilePath: '/a.mp3', transcriptId: 't' }
  const exportRequest = 'linkTranscription.exportTranscriptionToNote'

  // Adds to the bridge that the outer beforeEach has just installed; a test may still replace
  // either answer before it renders.
  beforeEach(() => {
    bridge.answers['linkTranscriptionTranscript.getById'] = () => transcript
    bridge.answers['media.getLightRows'] = () => []
  })

  test('a transcript becomes a note, and a second time the user decides what becomes of the first', async () => {
    // The first call carries no mode and meets a conflict; the second carries the user's decision
    // and succeeds.
    bridge.answers[exportRequest] = (_id: string, _space: number, mode?: string) => ({
      ...{ type: mode ? 'overwritten' : 'conflict', mediaId: 5, runHistoryId: 6 },
    })
    const stored = aStoredLink('a', done)
    useLinkTranscriptionHistoryStore.setState({ tasks: [stored] })
    actions.setSelectedTask(stored, 'history')
    show(<LinkTranscriptionPage />)
    await screen.findByText('Hello there')
    await press('Export to Notes')
    await press('Replace', within(await screen.findByRole('dialog')))
    await waitFor(() =>
      expect(vi.mocked(sendSuccess).mock.lastCall?.[0]).toBe('linkTranscription.exportConflict.overwriteSuccess'),
    )
    // The modes show that nothing was overwritten before the user chose to, and the path shows
    // that the export leads on to the media page.
    expect([bridge.callsTo(exportRequest).map(([, , mode]) => mode), location.pathname]).toEqual([
      [undefined, 'overwrite'],
      '/media',
    ])
  })

  test('a transcript without a word says that nobody speaks', async () => {
    // The transcript exists but has no segments, which must read as a result and not as something
    // still loading. The text is expected both in the detail and in the dialog.
    bridge.answers['linkTranscriptionTranscript.getById'] = () => ({ ...transcript, segments: [] })
    actions.setSelectedTask(aStoredLink('a', done), 'history')
    show(<LinkTranscriptionPage />)
    await screen.findByText('No speech was found in this file.')
    await press('View Transcript')
    await within(await screen.findByRole('dialog')).findByText('No speech was found in this file.')
  })

  test('a file that has gone is told, and can be downloaded again', async () => {
    bridge.answers['file.exists'] = () => false
    bridge.answers['linkTranscription.retryDownload'] = () => {}
    // After the retry the task is read again from the main process, and this answer is what turns
    // its status to Downloading.
    bridge.answers['linkTranscription.getTask'] = () => aLink('a', { ...done, status: Status.Downloading })
    actions.addTasks([aLink('a', done)])
    actions.setSelectedTask(task()!, 'active')
    show(<LinkTranscriptionPage />)
    await press('Export to Notes')
    // Exporting finds the file gone and says so once; the notice with its button then appears in
    // the detail.
    expect(vi.mocked(sendError).mock.calls).toEqual([['linkTranscription.downloadedFileMissing.toast']])
    await screen.findByText('Downloaded file is missing')
    await press('Try again')
    await waitFor(() => expect(task()?.status).toBe(Status.Downloading))
  })

  test('a finished link is made ready only when its new transcription starts', async () => {
    // Both steps answer the same task, since the test looks only at when each is called.
    for (const step of ['prepareTranscription', 'startTranscription']) {
      bridge.answers[`linkTranscription.${step}`] = () => aLink('a', done)
    }
    actions.addTasks([aLink('a', done)])
    actions.setSelectedTask(task()!, 'active')
    show(<LinkTranscriptionPage />)
    await press('Re-transcribe')
    const dialog = within(await screen.findByRole('dialog'))
    // Opening the dialog must not change the finished task, as the user may still close it without
    // starting anything.
    expect(bridge.callsTo('linkTranscription.prepareTranscription')).toEqual([])
    await press('Transcribe', dialog)
    await waitFor(() => expect(bridge.callsTo('linkTranscription.startTranscription')).toHaveLength(1))
    expect(bridge.callsTo('linkTranscription.prepareTranscription')).toEqual([['a']])
  })

  test('what failed with its file there is only transcribed again, once the user says how', async () => {
    const interrupted = { errorType: LinkTranscriptionErrorType.Unknown, errorMessage: ERROR_MESSAGE_KEY_MAP.unknown }
    // The file path makes the difference: with a file there the detail offers "Re-transcribe" and
    // has no need to download again.
    const stored = aStoredLink('a', { ...interrupted, status: Status.Error, downloadedFilePath: '/a.mp3' })
    bridge.answers['linkTranscription.prepareTranscription'] = () => aLink('a', { status: Status.PrepareTranscription })
    useLinkTranscriptionHistoryStore.setState({ tasks: [stored] })
    actions.setSelectedTask(stored, 'history')
    show(<LinkTranscriptionPage />)
    bridge.answers['linkTranscription.startTranscription'] = () => {}
    await press('Re-transcribe')
    await press('Cancel', within(await screen.findByRole('dialog')))
    // Waits until the first dialog has gone, or the next search for a dialog could find the one
    // that is closing.
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
    // Cancelling has left the failed task as it was; only the second round, which ends in
    // "Transcribe", may prepare it.
    expect(bridge.callsTo('linkTranscription.prepareTranscription')).toEqual([])
    await press('Re-transcribe')
    await press('Transcribe', within(await screen.findByRole('dialog')))
    await waitFor(() => expect(bridge.callsTo('linkTranscription.startTranscription')).toHaveLength(1))
    expect(bridge.callsTo('linkTranscription.prepareTranscription')).toEqual([['a']])
  })

  // Each row holds the status, the button it offers and the request that must follow. The link is
  // in the history only, so retryHistoryTask first answers an active task for it. One press has to
  // carry through both steps.
  test.each([
    [Status.Error, 'Try again', 'retryDownload'],
    [Status.Cancelled, 'Read the link again', 'recognizeTask'],
  ])('%s after a reload of the page, a link goes on at the first press of "%s"', async (status, name, step) => {
    bridge.answers['linkTranscription.retryHistoryTask'] = () => aLink('a', { status })
    bridge.answers['linkTranscription.retryDownload'] = () => {}
    bridge.answers['linkTranscription.getTask'] = () => aLink('a', { status: Status.Downloading })
    actions.setSelectedTask(aStoredLink('a', { status }), 'history')
    show(<LinkTranscriptionPage />)
    await press(name)
    await waitFor(() => expect(bridge.callsTo(`linkTranscription.${step}`)).toHaveLength(1))
  })

  test('a download that a retry began can be cancelled', async () => {
    // A promise that does not settle keeps the retry under way, so the cancel has to work while it
    // is still pending.
    bridge.answers['linkTranscription.retryDownload'] = () => new Promise(() => {})
    bridge.answers['linkTranscription.cancelTask'] = () => {}
    bridge.answers['linkTranscription.getTask'] = () => aLink('a', { status: Status.Cancelled })
    actions.addTasks([aLink('a', { status: Status.Error })])
    actions.setSelectedTask(task()!, 'active')
    show(<LinkTranscriptionPage />)
    await press('Try again')
    // Stands in for the status event that would tell the page that the download is running.
    act(() => actions.updateTask('a', { status: Status.Downloading }))
    await press('Cancel the task')
    await answerQuestion('Confirm')
    await waitFor(() => expect(task()?.status).toBe(Status.Cancelled))
  })

  test('a download that ended before it could be cancelled is told as such', async () => {
    // The download was over before the request to stop arrived. That is neither a failure nor a
    // warning, so the user gets a plain notice and the task goes on from PrepareTranscription.
    bridge.answers['linkTranscription.cancelCurrentOperation'] = () => ({
      ...{ outcome: 'alreadyCompleted', status: Status.PrepareTranscription, reason: 'downloadCompleted' },
    })
    bridge.answers['linkTranscription.getTask'] = () => aLink('a', { status: Status.PrepareTranscription })
    actions.addTasks([aLink('a', { status: Status.Downloading })])
    actions.setSelectedTask(task()!, 'active')
    show(<LinkTranscriptionPage />)
    await press('Stop the download')
    await answerQuestion('Confirm')
    await waitFor(() => expect(sendInfo).toHaveBeenCalled())
    expect([vi.mocked(sendError).mock.calls, vi.mocked(sendWarning).mock.calls]).toEqual([[], []])
  })
})
