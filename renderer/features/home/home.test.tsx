/*
 * Drives the home page through its cards, drop zone and permission guide, with a bridge double in
 * place of the main process. The two actions that open the transcription dialogs are replaced by
 * spies, so a test sees which one was chosen and with which paths. The stores live as long as the
 * module, hence the setup before each test and the resets inside some of them.
 */
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { dismissAllNotifications } from '@renderer/utils/notification'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { useBatchTranscribeStore } from '@renderer/features/batch/batch.store'
import { useConfigStore } from '@renderer/store/config.store'
import { ensureHomePermissionsOrGuide, useHomePermissionGuideStore } from '@renderer/store/permission-guide.store'
import { useStreamStore } from '@renderer/store/stream.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { HomePage } from './home-page'
import { openFilesForTranscription } from './open-files'
import { HomePermissionGuideContainer } from './readiness/permission-guide'

/**
 * The spies sit on the actions objects of the stores, so code that reads an action from the store
 * gets the stub.
 */
const openOne = vi.spyOn(useStreamStore.getState().actions, 'openModalByFile').mockResolvedValue()
const openMany = vi.spyOn(useBatchTranscribeStore.getState().actions, 'openModal').mockResolvedValue()
/**
 * The bridge's answers read this object at the time of the call, so a test can grant or withdraw a
 * permission midway.
 */
const granted = { microphone: true, screen: true }
let bridge: BridgeDouble

/**
 * The alert provider shows the question about a missing model, and the container shows the
 * permission guide. The asynchronous act lets the checks made at the start settle before a test
 * goes on.
 */
const showHome = () =>
  act(async () =>
    render(
      <AlertDialogProvider>
        <HomePage />
        <HomePermissionGuideContainer />
      </AlertDialogProvider>,
    ),
  )

const click = async (name: string | RegExp) => userEvent.click(await screen.findByRole('button', { name }))

function drop(names: string[]) {
  // The files have no media type, so they are judged by their extensions.
  const dataTransfer = { types: ['Files'], files: names.map((name) => new File(['x'], name)) }
  return act(async () => fireEvent.drop(screen.getByTestId('home-dropzone'), { dataTransfer }))
}

beforeEach(async () => {
  // Forgets the recorded calls but keeps the stubs, so the real dialogs stay out of the way.
  vi.clearAllMocks()
  Object.assign(granted, { microphone: true, screen: true })
  bridge = installBridge({
    'recording.checkMicrophonePermission': () => granted.microphone,
    'recording.checkScreenCaptureAccess': () => granted.screen,
  })
  await initConfig()
  // The only model is one of the ML engine's, which counts like any other.
  useConfigStore.setState({ downloadedMlEngineAsrModels: [MlEngineAsrModel.Qwen3Asr] })
  // A guide that an earlier test left open would otherwise still cover the page.
  useHomePermissionGuideStore.getState().actions.closeGuide()
})

// One usable file goes to the single dialog, two go to the batch dialog in the order of the drop,
// and none opens nothing. The second row also shows that an extension in capitals counts.
test.each([
  { dropped: ['a.mp3', 'notes.txt'], one: [['/dropped/a.mp3']], many: [] },
  { dropped: ['b.mp4', 'a.WAV'], one: [], many: [[['/dropped/b.mp4', '/dropped/a.WAV']]] },
  { dropped: ['notes.txt'], one: [], many: [] },
])('dropping $dropped opens the fitting dialog', async ({ dropped, one, many }) => {
  await showHome()
  await drop(dropped)
  expect([openOne.mock.calls, openMany.mock.calls]).toEqual([one, many])
})

test('files that are left out of a drop are named', async () => {
  render(<NotificationProvider />)
  await showHome()
  await drop(['a.mp3', '1.pdf', '2.pdf', '3.pdf', '4.pdf', '5.pdf'])
  // Of the six files one is usable. Three of the other five are named, which leaves two for the
  // remainder.
  await screen.findByText('1.pdf, 2.pdf, 3.pdf, +2')
  act(dismissAllNotifications)
})

test('the batch card gives a single file the single dialog, and a cancelled choice opens nothing', async () => {
  // The first click gets undefined, as from a cancelled chooser, and the second gets one path. One
  // call of the single dialog therefore shows that the cancelled choice opened nothing.
  const choices = [undefined, ['/a.mp3']]
  bridge.answers['file.selectFiles'] = () => choices.shift()
  await showHome()
  await click(/^Batch/)
  await click(/^Batch/)
  expect(bridge.callsTo('file.selectFiles')[0]).toMatchObject([{ multiple: true }])
  expect([openOne.mock.calls, openMany.mock.calls]).toEqual([[['/a.mp3']], []])
})

test('a click on the drop zone asks the same chooser as the cards', async () => {
  bridge.answers['file.selectFiles'] = () => ['/a.mp3', '/b.mp3']
  await showHome()
  await click(/^Drag & Drop/)
  await waitFor(() => expect(openMany.mock.calls).toEqual([[['/a.mp3', '/b.mp3']]]))
})

test('files that are chosen from the tray join those of the open batch', async () => {
  const add = vi.spyOn(useBatchTranscribeStore.getState().actions, 'addFiles').mockResolvedValue()
  useBatchTranscribeStore.setState({ opened: true })
  await openFilesForTranscription(['/a.mp3', '/b.mp3'])
  // Reset before the expectation, so that a failure here does not leave the batch open for later
  // tests.
  useBatchTranscribeStore.setState({ opened: false })
  expect([add.mock.calls, openMany.mock.calls]).toEqual([[[['/a.mp3', '/b.mp3']]], []])
})

// Goes through both answers to the question: Cancel leaves the settings closed, Confirm opens them
// at the downloads. In neither case is the chooser asked or the dropped file opened.
test('without a model, cards and drops only offer the download', async () => {
  useConfigStore.setState({ downloadedMlEngineAsrModels: [] })
  await showHome()
  await click(/^Transcribe Files/)
  await click('Cancel')
  expect(useWindowsStore.getState().settingModal).toBe(false)
  await drop(['a.mp3'])
  await click('Confirm')
  expect(useWindowsStore.getState()).toMatchObject({ settingModal: true, settingTabType: 'Downloads' })
  expect([bridge.callsTo('file.selectFiles'), openOne.mock.calls]).toEqual([[], []])
})

test('a model that the start has not listed yet counts all the same', async () => {
  useConfigStore.setState({ downloadedMlEngineAsrModels: [] })
  // The store lists no model at first, so the click can reach the chooser only if the check reads
  // the folder and finds this one.
  const inventory = { models: ['tiny'], sherpaModels: [], sherpaOnnxModels: [], mlEngineAsrModels: [] }
  Object.assign(bridge.answers, { 'file.readModelFolder': () => inventory, 'file.selectFiles': () => undefined })
  await showHome()
  await click(/^Transcribe Files/)
  await waitFor(() => expect(bridge.callsTo('file.selectFiles')).toHaveLength(1))
  useConfigStore.setState({ downloadedModels: [] })
})

test('missing permissions open the guide at the start, and their banner goes once they are granted', async () => {
  // Set before the page is shown, because the guide opens by itself from what the start finds.
  granted.screen = false
  await showHome()
  // The query fails on more than one match, so it also proves that the granted microphone is not
  // listed.
  expect((await screen.findByRole('listitem')).textContent).toContain('Screen recording')
  await click('Cancel')
  granted.screen = true
  // The permission is there by now, so reviewing it removes the banner and does not open the guide
  // again.
  await click('Review permissions')
  await waitFor(() => expect(screen.queryByText('Allow recording')).toBeNull())
  expect(useHomePermissionGuideStore.getState().opened).toBe(false)
})

test('an action is retried once, when the last of its permissions is granted', async () => {
  await showHome()
  // Withdrawn only after the page is shown, so that the guide is opened by the action below and
  // not by the start.
  Object.assign(granted, { microphone: false, screen: false })
  const retry = vi.fn()
  // The call resolves to false as soon as the guide is open, without waiting for the user. The
  // action is kept for later.
  expect(await act(() => ensureHomePermissionsOrGuide(['screenRecording', 'microphone'], retry))).toBe(false)
  granted.microphone = true
  await click('Check again')
  // One permission of two is granted: its row is gone, the other remains, and the retry has not
  // run.
  expect([screen.getAllByRole('listitem').length, retry.mock.calls.length]).toEqual([1, 0])
  granted.screen = true
  await click('Check again')
  expect([useHomePermissionGuideStore.getState().opened, retry.mock.calls.length]).toEqual([false, 1])
})

test('a permission that cannot be read blocks only the actions that need it', async () => {
  // Without an answer the double makes this check fail, which is not the same as a permission that
  // is refused.
  delete bridge.answers['recording.checkScreenCaptureAccess']
  expect(await ensureHomePermissionsOrGuide(['microphone'])).toBe(true)
  await expect(ensureHomePermissionsOrGuide(['screenRecording'])).rejects.toThrow()
  await showHome()
  // The banner stays away too, since an unreadable permission is not reported as missing.
  expect(screen.queryByText('Allow recording')).toBeNull()
})
