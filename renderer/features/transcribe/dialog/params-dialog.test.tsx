/*
 * Runs the parameter dialog from opening a file to the start of its task, with the real stores and
 * form but a scripted bridge. Starting a task, jumping to a page and notifications are mocks, and
 * their calls are what the tests mostly look at. Each test opens the dialog through the store,
 * works it as a user would, and confirms. Answers of the bridge are replaced before the step that
 * needs them.
 */
import { lateAnswer, refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { jumpToMediaPage, startTask } from '@renderer/features/tasks/use-task'
import type { AiServiceAbstract } from '@renderer/services/ai/provider'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { useConfigStore } from '@renderer/store/config.store'
import { useStreamStore } from '@renderer/store/stream.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import type { MediaRow } from '@shared/types/records'
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import user from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { ParamsDialog } from './params-dialog'

vi.mock('@renderer/utils/notification')
vi.mock('@renderer/features/tasks/use-task', () => ({ startTask: vi.fn(), jumpToMediaPage: vi.fn() }))

let bridge: BridgeDouble
/**
 * One Whisper model and one streaming model are installed unless a test overrides a list.
 */
const inventory = (more: object = {}) => ({
  models: ['Tiny'],
  sherpaModels: [],
  sherpaOnnxModels: ['en-zipformer-onnx'],
  mlEngineAsrModels: [],
  ...more,
})

// Resetting the mocks also drops their answers, so startTask must be told again to succeed;
// undefined would count as a start that did not happen. The stores outlive a test and are put back
// before the config is read through the new bridge.
beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(startTask).mockResolvedValue(true)
  useStreamStore.setState(useStreamStore.getInitialState())
  useConfigStore.setState(useConfigStore.getInitialState())
  bridge = installBridge({
    'file.exists': () => true,
    'media.hasOwnFile': () => true,
    'file.basename': () => 'talk.mp3',
    'file.join': (...names: string[]) => names.join('/'),
    'file.getFileSize': () => 52_428_800,
    'file.readModelFolder': () => inventory(),
    'ffmpeg.getMediaInfo': () => ({ duration: 95, hasSound: true }),
    'media.addOne': (media: object) => ({ ...media, id: 7 }),
    'media.updateName': () => {},
  })
  await initConfig()
})

const { actions } = useStreamStore.getState()

/**
 * The store is filled before the dialog is rendered, because the dialog takes the file type and
 * the existing note from its first render.
 */
async function open(opening = () => actions.openModalByFile('/talk.mp3')) {
  await act(opening)
  render(
    <AlertDialogProvider>
      <ParamsDialog />
    </AlertDialogProvider>,
  )
}
const isOpen = () => useStreamStore.getState().opened
const press = async (name: string | RegExp, place: Pick<typeof screen, 'findByRole'> = screen) =>
  user.click(await place.findByRole('button', { name }))
/**
 * The fine-tuning dialog lies over the first one and has buttons of the same name, such as
 * "Confirm", so queries are kept inside it.
 */
const tuning = () => within(screen.getByTestId('scene-dialog'))
const slide = (slider: HTMLElement | undefined, value: number) => fireEvent.change(slider!, { target: { value } })
/**
 * A range has two inputs under one label: index 0 is the start, index 1 the end.
 */
const slider = (name: string) => tuning().getAllByLabelText(name, { selector: 'input' })

async function pick(list: string, option: RegExp) {
  await user.click(await screen.findByRole('combobox', { name: list }))
  await user.click(await screen.findByRole('option', { name: option }))
}

/**
 * Waits for the dialog to close, which happens only after a successful start, and returns the
 * parameters given to the latest startTask call.
 */
async function confirmedParams() {
  await user.click(screen.getByTestId('qm-modal-confirm-button'))
  await waitFor(() => expect(isOpen()).toBe(false))
  return vi.mocked(startTask).mock.lastCall?.[1]
}

// A missing file, a length of zero and a file without sound are all refused before the form
// appears.
test.each([
  ['file.exists', false, 'Please check your media file: /talk.mp3'],
  ['ffmpeg.getMediaInfo', { duration: 0, hasSound: true }, 'error.convertFfmpegFailed'],
  ['ffmpeg.getMediaInfo', { duration: 95, hasSound: false }, 'error.convertFfmpegFailed'],
])('stays closed when %s answers %o', async (request, answer, toast) => {
  bridge.answers[request] = () => answer
  await open()
  expect([isOpen(), vi.mocked(sendError).mock.lastCall?.[0]]).toEqual([false, toast])
})

// The latest opening wins, whichever file is read first. An earlier, slower one may still open if
// the later form has been closed by then.
test.each([
  ['leaves the form of a later one as it is', ['/slow.mp3', '/talk.mp3'], () => {}, '/talk.mp3'],
  ['still opens once that form is closed', ['/slow.mp3', '/talk.mp3'], actions.closeModal, '/slow.mp3'],
  ['opens in place of an earlier one', ['/talk.mp3', '/slow.mp3'], () => {}, '/slow.mp3'],
])('a file on a slow disk %s', async (_rule, paths, leave, shown) => {
  const answer = { duration: 95, hasSound: true }
  const slow = lateAnswer<object>()
  bridge.answers['ffmpeg.getMediaInfo'] = (path: string) => (path === '/slow.mp3' ? slow.promise : answer)
  const openings = paths.map((path) => actions.openModalByFile(path))
  // Only the fast file is awaited here, found by its path because its place differs between the
  // cases. The slow one cannot finish before it is resolved below.
  await openings[paths.indexOf('/talk.mp3')]
  leave()
  slow.resolve(answer)
  await Promise.all(openings)
  expect(useStreamStore.getState()).toMatchObject({ opened: true, file: { filePath: shown } })
})

// The first case has no model to choose at all. In the second one is chosen, but its file is one
// byte smaller than the 52,428,800 that the other tests use. Both must stop before the file is
// added to the library.
test.each([
  ['file.readModelFolder', inventory({ models: [], sherpaOnnxModels: [] }), 'warning.downloadModelFirst'],
  ['file.getFileSize', 52_428_799, 'error.invalidModel'],
])('adds nothing when %s shows that the model is missing', async (request, answer, toast) => {
  bridge.answers[request] = () => answer
  await open()
  await press('Confirm')
  await waitFor(() => expect(sendWarning).toHaveBeenCalledWith(toast))
  expect([isOpen(), bridge.callsTo('media.addOne')]).toEqual([true, []])
})

// Any failure while the file is being added is put down to its sound, except a full disk, which is
// reported as such.
test.each([
  ['no audio stream', ['error.convertFfmpegFailed', { title: 'No sound could be read from talk.mp3' }]],
  ['error.diskFull', ['error.diskFull']],
])('a conversion that fails with "%s" names its cause', async (reason, toast) => {
  bridge.answers['media.addOne'] = refuse(reason)
  await open()
  await press('Confirm')
  await waitFor(() => expect(vi.mocked(sendError).mock.calls).toEqual([toast]))
  expect(isOpen()).toBe(true)
})

// The file is already in the library when the start fails. The second attempt therefore reuses
// note 7 and only renames it to the changed title, instead of converting again.
test('a failed start is reported, and confirming again uses the same note', async () => {
  vi.mocked(startTask).mockRejectedValueOnce(new Error('database is locked'))
  await open()
  await press('Confirm')
  await waitFor(() => expect(sendError).toHaveBeenCalled())
  await user.type(screen.getByRole('textbox', { name: 'Title' }), '!')
  expect(await confirmedParams()).toMatchObject({ model: 'Tiny', name: 'talk.mp3!' })
  expect(bridge.callsTo('media.addOne')).toHaveLength(1)
  expect(bridge.callsTo('media.updateName')).toEqual([[7, 'talk.mp3!']])
})

// The late answer holds the conversion open, so that Escape surely falls into the middle of it.
test('closing the dialog during the conversion lets the start go on, and leaves the page alone', async () => {
  const converted = lateAnswer<object>()
  bridge.answers['media.addOne'] = () => converted.promise
  bridge.answers['media.getLightRows'] = () => []
  await open()
  await press('Confirm')
  await waitFor(() => expect(bridge.callsTo('media.addOne')).toHaveLength(1))
  await user.keyboard('{Escape}')
  expect(isOpen()).toBe(false)
  converted.resolve({ id: 7, name: 'talk.mp3' })
  // With the dialog gone, the list is refreshed instead of jumping to the note; this request is
  // the sign that the start ran to its end.
  await waitFor(() => expect(bridge.callsTo('media.getLightRows')).toHaveLength(1))
  expect(startTask).toHaveBeenCalledOnce()
  expect(jumpToMediaPage).not.toHaveBeenCalled()
})

// An existing note skips both the file check and the library, and the title field is left out.
test('a note runs again with its earlier parameters, and no new note is made', async () => {
  const note = { id: 3, name: 'Talk', filePath: '/talk.mp3', fileDuration: 0 } as MediaRow
  await open(() => actions.openModalByMedia(note, { ...defaultWhisperParams, isOffset: true, offsetRange: [60, 20] }))
  expect(screen.queryByRole('textbox', { name: 'Title' })).toBeNull()
  // The stored range is a start and a length: 60 and 20 seconds are shown as 01:00 to 01:20.
  screen.getByText('Transcribe only a part: 01:00 – 01:20')
  expect(await confirmedParams()).toMatchObject({ file: '/talk.mp3', name: 'Talk', offsetRange: [60, 20] })
  expect([vi.mocked(startTask).mock.lastCall?.[0], bridge.callsTo('media.addOne')]).toEqual([note, []])
  expect(jumpToMediaPage).toHaveBeenCalledWith(note)
})

// The sliders give a start of 60 and an end of 80, which leave the form as [60, 20]. The prompt is
// longer than fifty characters and must arrive uncut.
test('a start and an end reach the engine as a start and a length, beside the scene and long prompts', async () => {
  const prompt = 'a name that is far longer than fifty characters as names can be'
  await open()
  await press('More options')
  await user.type(screen.getByPlaceholderText(/Type a word/), `${prompt}{Enter}`)
  await pick('Scene', /^Noisy/)
  await press('Fine-tune this scene')
  await user.click(tuning().getByRole('switch', { name: 'Transcribe only a part' }))
  slide(slider('Time range')[0], 60)
  slide(slider('Time range')[1], 80)
  await press('Confirm', tuning())
  expect(await confirmedParams()).toMatchObject({
    isOffset: true,
    offsetRange: [60, 20],
    fileScenePreset: 'noisy',
    strategy: { type: 'Beam Search', beamSize: 6 },
    fileAudioDenoise: 'off',
    prompts: [prompt],
  })
})

// "Custom" takes over the values of the scene chosen before it, here "Meeting", and keeps its name
// as the base.
test('a draft is dropped only when the user agrees, can be undone, and remembers its scene', async () => {
  await open()
  await press('More options')
  await pick('Scene', /^Meeting/)
  await pick('Scene', /^Custom/)
  tuning().getByText('Starting from “Meeting”')
  slide(slider('Context (tokens)')[0], 10)
  await press('Cancel', tuning())
  // This "Cancel" answers the question whether to drop the draft, so the draft stays and can still
  // be undone.
  await press('Cancel', within(await screen.findByRole('alertdialog')))
  await press('Undo changes', tuning())
  // Undo brings the context back from 10 to 224, so only the padding changed afterwards differs in
  // the result.
  expect(slider('Context (tokens)')[0]).toHaveProperty('value', '224')
  slide(slider('Padding (ms)')[0], 10)
  await press('Confirm', tuning())
  expect(await confirmedParams()).toMatchObject({
    fileScenePreset: 'custom',
    fileSceneBasePreset: 'meeting',
    maxContext: 224,
    vadSpeechPadMs: 10,
  })
})

test("the assistant's proposal reaches the draft once it is applied, and can be undone", async () => {
  // The first answer is unusable on purpose, the later ones hold a patch. The dialog must survive
  // the former and let the user ask again.
  const simpleChat = vi.fn(async () => '{"patch": {"maxContext": 9}, "reason": "Lines repeat"}')
  simpleChat.mockResolvedValueOnce('No idea')
  const getServiceName = () => 'Mine'
  AiServiceProvider.shared.provider = { simpleChat, getServiceName } as unknown as AiServiceAbstract
  await open()
  await press('More options')
  await pick('Scene', /^Meeting/)
  await pick('Scene', /^Custom/)
  await press('Ask the assistant', tuning())
  await user.type(await tuning().findByPlaceholderText(/^For example/), 'An echo')
  await press('Propose parameters', tuning())
  await tuning().findByText(/^The answer held no usable parameters/)
  await press('Propose parameters', tuning())
  await tuning().findByText('Lines repeat')
  // A proposal alone changes nothing; the value 9 appears only after "Apply", and "Undo changes"
  // takes it away again.
  expect(slider('Context (tokens)')[0]).not.toHaveProperty('value', '9')
  await press('Apply', tuning())
  expect(slider('Context (tokens)')[0]).toHaveProperty('value', '9')
  tuning().getByText('Applied')
  await press('Undo changes', tuning())
  expect(slider('Context (tokens)')[0]).not.toHaveProperty('value', '9')
})

// Going back to the scene's own value makes it that scene again, while 0.7 makes it a custom one
// that still names "noisy" as its base.
test.each([
  [0.6, 'noisy'],
  [0.7, 'custom'],
])('with a streaming model, the noisy scene tuned to %s is %s', async (threshold, vadPreset) => {
  await open()
  await pick('Model', /^English/)
  await press('More options')
  expect(screen.queryByRole('switch', { name: 'Use the GPU' })).toBeNull()
  await pick('Scene', /^Noisy/)
  await press('Fine-tune this scene')
  // The detour over 0.9 makes the next step a real change, as setting an input to the value it
  // already has fires no change in React.
  slide(slider('Speech threshold')[0], 0.9)
  slide(slider('Speech threshold')[0], threshold)
  await press('Confirm', tuning())
  expect(await confirmedParams()).toMatchObject({
    engine: 'sherpa-onnx',
    language: 'en',
    fileAudioDenoise: 'light',
    advances: { vadPreset, vadBasePreset: 'noisy', sileroPositiveThreshold: threshold },
  })
})
