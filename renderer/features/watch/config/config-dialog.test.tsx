/*
 * Runs the folder dialog against the real stores, with a bridge double in place of the main
 * process and the notifications mocked. The tests cover editing, discarding, a missing model and
 * the two steps of adding a folder. Outcomes are read from the arguments of the bridge calls, from
 * sendError and from the store's open flag. Each test starts from the store's initial state with
 * one known folder, and `open` has to prepare the store before it renders.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useConfigStore } from '@renderer/store/config.store'
import { useWatchStore } from '@renderer/store/watch.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { SherpaOnnxModel, WhisperLanguage, WhisperModel } from '@shared/types/enums'
import type { WatchConfig } from '@shared/types/watch'
import { type TranscribeParams, WhisperParamsVersion } from '@shared/types/whisper'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ConfigDialog } from './config-dialog'

// Replaces the module's functions with mocks, so an error is recorded as a call to sendError and
// never drawn.
vi.mock('@renderer/utils/notification')

const { actions } = useWatchStore.getState()
const isOpen = () => useWatchStore.getState().isConfigModalOpen
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))
/**
 * Brought into the stored form by the same function that the application uses, so that the folder
 * looks like a saved one. The cast lets a partial set of parameters through.
 */
const params = normalizeFileEngineParamsForStorage({
  version: WhisperParamsVersion.V2,
  engine: 'sherpa-onnx',
  model: SherpaOnnxModel.EnglishZipformer,
  language: WhisperLanguage.English,
  threads: 3,
  fileAudioDenoise: 'strong',
  vocalSeparation: true,
} as unknown as TranscribeParams)
/**
 * Its model is the one that beforeEach lists as downloaded, so the folder can be saved until a
 * test takes that model away.
 */
const FOLDER = { id: 1, folderPath: '/in/Calls', name: 'Calls', recursive: false, whisperParams: params } as WatchConfig

let bridge: BridgeDouble
beforeEach(() => {
  vi.resetAllMocks()
  // The initial state goes in first and `configs` after it, so what the last test left is undone
  // and the folder still wins.
  useWatchStore.setState({ ...useWatchStore.getInitialState(), configs: [FOLDER] })
  useConfigStore.setState({ downloadedModels: [], downloadedSherpaOnnxModels: [SherpaOnnxModel.EnglishZipformer] })
  // The update answers with the unchanged folder, so an edit can be checked only in the arguments
  // of the call.
  bridge = installBridge({
    'watch.configUpdate': () => ({ type: 'success', value: FOLDER }),
    'watch.configPostCreateCheck': () => ({ newFiles: [], deletedTasks: [] }),
  })
})

/**
 * The store comes first, because the dialog reads what it is for only once, at its first
 * rendering. `opened` stays true here, so a closing shows in the store and not on the screen.
 */
function open(configId?: number, folder?: string) {
  act(() => actions.openConfigModal(configId, folder))
  render(
    <AlertDialogProvider>
      <ConfigDialog opened />
    </AlertDialogProvider>,
  )
}

test('an edited folder keeps all that was set for it, and is looked through again when its scope has changed', async () => {
  open(1)
  fireEvent.click(screen.getByRole('switch', { name: 'Recursive Monitoring' }))
  await press('Save')
  await waitFor(() => expect(isOpen()).toBe(false))
  const [[change]] = bridge.callsTo('watch.configUpdate') as [[Partial<WatchConfig>]]
  expect(change).toMatchObject({ id: 1, name: 'Calls', recursive: true })
  // None of these was touched in the dialog; they have to survive the way through the form and
  // back.
  expect(change.whisperParams).toMatchObject({ fileAudioDenoise: 'strong', vocalSeparation: true, threads: 3 })
  // The change of `recursive` from false to true sets off this check for folder 1. It has its own
  // wait, as it may come after the dialog has closed.
  await waitFor(() => expect(bridge.callsTo('watch.configPostCreateCheck')).toEqual([[1]]))
})

test('changes to a folder are given up only after a question, and a refusal keeps them', async () => {
  open(1)
  fireEvent.change(screen.getByDisplayValue('Calls'), { target: { value: 'Phone' } })
  await press('Cancel')
  // This button belongs to the question and not to the dialog: the user declines to discard, so
  // the dialog has to stay open.
  fireEvent.click(await screen.findByTestId('global-alert-dialog-cancel-button'))
  expect(isOpen()).toBe(true)
  bridge.answers['watch.configUpdate'] = () => ({ type: 'error', message: 'watch.configNotFound' })
  await press('Save')
  await waitFor(() => expect(sendError).toHaveBeenCalledWith('watch.configNotFound'))
  expect(isOpen()).toBe(true)
  // Throws when no field holds the value, so this line is itself the check that the edit was kept.
  screen.getByDisplayValue('Phone')
})

test('a folder whose model has been deleted shows where to choose another', async () => {
  // Another model is still there, but not the one the folder uses.
  useConfigStore.setState({ downloadedModels: [WhisperModel.Tiny], downloadedSherpaOnnxModels: [] })
  open(1)
  await press('Save')
  expect(screen.getByRole('tab', { name: 'Transcription' }).getAttribute('aria-selected')).toBe('true')
  expect(isOpen()).toBe(true)
})

test('a new folder shows how it will be transcribed before it is added', async () => {
  bridge.answers['watch.configCreate'] = () => ({ type: 'error', message: 'watch.pathConflictExact' })
  // The name is derived without the closing slash, as "Talks", while the path itself is sent as it
  // was given.
  open(undefined, '/in/Talks/')
  // The first press only turns to the parameters. After it the same button reads "Add Watch".
  await press('Next')
  // Takes the model away after the dialog was drawn, so what is available has to be checked at the
  // moment of saving.
  act(() => useConfigStore.setState({ downloadedSherpaOnnxModels: [] }))
  await press('Add Watch')
  await waitFor(() => expect(sendError).toHaveBeenCalledWith('warning.downloadModelFirst'))
  expect(bridge.callsTo('watch.configCreate')).toEqual([])
  act(() => useConfigStore.setState({ downloadedSherpaOnnxModels: [SherpaOnnxModel.EnglishZipformer] }))
  await press('Add Watch')
  await waitFor(() => expect(sendError).toHaveBeenCalledWith('watch.pathConflictExact'))
  // The lengths have to match too: the attempt without a model made no call, and the later one
  // made exactly one.
  expect(bridge.callsTo('watch.configCreate')).toMatchObject([
    [{ folderPath: '/in/Talks/', name: 'Talks', spaceId: 0 }],
  ])
  // A new folder is dropped without a question, so the store can be checked at once, without
  // waiting.
  await press('Cancel')
  expect(isOpen()).toBe(false)
})
