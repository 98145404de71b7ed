/*
 * Renders the real settings panel against a doubled bridge and checks what a user sees and what
 * leaves the window. The helper `open` installs the bridge, sets the hub address and renders, in
 * that order, while `row` narrows queries to one language pair. The installed models live in a
 * variable that the bridge reads, so a test can change it and reload. The stores outlast a single
 * render, which is why tests set or reset the state they depend on.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import type { DownloadTask } from '@renderer/store/download/task'
import { useDownloadStore } from '@renderer/store/download.store'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { DownloadEvent, GlobalEvent } from '@renderer/utils/global-event'
import { MODEL_HUB_URL } from '@shared/models/locations'
import { OpusMTType, type OpusMtModelInfo } from '@shared/translation/opus-mt'
import { createDefaultRuntimeState } from '@shared/translation/runtime-state'
import { TranslateService } from '@shared/translation/services'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { SettingTranslation } from './setting-translation'

vi.mock('@renderer/utils/notification')

const germanModel: OpusMtModelInfo = { model: 'Xenova/opus-mt-en-de', type: OpusMTType.Fp32 }
let bridge: BridgeDouble
let installed: OpusMtModelInfo[]

async function open(opusMtUrl: string): Promise<void> {
  installed = []
  bridge = installBridge({
    'translator.getServiceKeyFingerprint': () => '',
    'translation.getOpusMtRuntimeState': createDefaultRuntimeState,
    'translation.readModelFolder': () => installed,
    'translation.deleteModel': () => {
      // Emptying the list makes the next readModelFolder call report no models, as after a real
      // deletion.
      installed = []
    },
    'file.join': (...parts: string[]) => parts.join('/'),
    'file.exists': (path: string) => path.endsWith('config.json'),
  })
  // The address has to be in place before the render, because the rows read it while they draw.
  Object.assign(await initConfig(), { opusMtUrl })
  render(<SettingTranslation />, { wrapper: AlertDialogProvider })
}

// Local models are switched on here, since the panel shows a hint instead of the model list when
// they are off.
beforeEach(() => useTranslationStore.setState({ ...useTranslationStore.getInitialState(), enabledOpusMTModel: true }))

const row = (name: string) => within(screen.getByRole('listitem', { name }))

test('a pair that the hub lacks says so, and another mirror may have it', async () => {
  await open(MODEL_HUB_URL)
  // Four catalogue rows reach the "not published" branch with this hub, so a change to the
  // catalogue or to the published list can change the number.
  expect(screen.getAllByText('Not offered for download')).toHaveLength(4)
  expect(row('English to Polish').queryByRole('button', { name: 'Download' })).toBeNull()
  expect(row('Polish to English').getByRole('button', { name: 'Download' })).toBeTruthy()
  // Without this the first panel would stay in the document beside the second, and the query below
  // would still find its notes.
  cleanup()
  await open('https://mirror.test')
  expect(screen.queryByText('Not offered for download')).toBeNull()
})

test('a download takes only the files that are missing, and says why it failed', async () => {
  await open('https://mirror.test/')
  const tasks: DownloadTask[] = []
  // The tasks are caught as events, so nothing is really downloaded. The value returned by
  // addListener goes to onTestFinished, which runs it to remove the listener.
  onTestFinished(GlobalEvent.instance.addListener(DownloadEvent.NEW_DOWNLOAD, (task) => void tasks.push(task)))
  fireEvent.click(row('English to German').getByRole('button', { name: 'Download' }))
  // The bridge reports every path that ends in config.json as present, so those files are skipped
  // and four tasks are left.
  await waitFor(() => expect(tasks).toHaveLength(4))
  // The mirror was given with a trailing slash, and the expected URL shows that it is not doubled.
  expect(tasks[0]).toMatchObject({
    url: 'https://mirror.test/Xenova/opus-mt-en-de/resolve/main/onnx/decoder_model_merged.onnx',
    savePath: expect.stringMatching(/\/onnx\/Xenova\/opus-mt-en-de\/onnx\/decoder_model_merged\.onnx$/),
    tag: 'Xenova/opus-mt-en-de-fp32-decoder',
  })
  // A file that is already on disk counts as fully downloaded, so the weighted progress includes
  // it.
  expect(useDownloadStore.getState().progress).toMatchObject({
    'Xenova/opus-mt-en-de-fp32-config.json': { percentage: 100 },
  })
  const { addHistoryStart, setHistoryStatus } = useDownloadStore.getState().actions
  addHistoryStart(tasks[1]!)
  // One failed file of the four is enough for the row to show its reason.
  setHistoryStatus(tasks[1]!.tag, 'failed', undefined, 'The disk is full')
  await row('English to German').findByText('The disk is full')
  useDownloadStore.setState(useDownloadStore.getInitialState())
})

test('the chosen model is deleted, and another service takes its place, but hears no live session', async () => {
  useRealtimeMicrophoneStore.setState({ isEnableTranslation: true })
  await open(MODEL_HUB_URL)
  installed = [germanModel]
  await useTranslationStore.getState().actions.reloadDownloadedModels()
  // The German model must be the chosen one, otherwise its deletion would not force a change of
  // service.
  useTranslationStore.getState().actions.setTranslateService(TranslateService.OpusMT, germanModel)
  fireEvent.click(await row('English to German').findByRole('button', { name: 'Delete' }))
  fireEvent.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: /Delete|Confirm/ }))
  await waitFor(() =>
    expect(useTranslationStore.getState()).toMatchObject({ translateService: 'Google', opusMTModel: null }),
  )
  expect(bridge.callsTo('translation.deleteModel')).toEqual([[germanModel]])
  // Live microphone translation was on at the start, and losing the local model has to turn it
  // off.
  expect(useRealtimeMicrophoneStore.getState().isEnableTranslation).toBe(false)
})
