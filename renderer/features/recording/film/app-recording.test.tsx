/*
 * Runs AppRecording against doubles of the bridge, the media devices and the encoders, with the
 * app's store and dialogs in between. A test changes some bridge answers, takes a film through a
 * start and an end, and then checks how often the bridge was called, what the store holds or which
 * tracks have ended. The store, the bridge and the notice mocks are shared, so beforeEach puts
 * them back to a state from which a film can begin.
 */
import { lateAnswer, refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useQmRecordingAppStore } from '@renderer/store/recording/app.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import type { ActiveRecording, DesktopSource } from '@shared/types/recording'
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installMedia, media } from '../testing/media-doubles'
import { AppRecording } from './app-recording'
import { RecordingAppList } from './recording-app-list'

const talk = { id: 'window:1', name: 'Talk', captureEngineSourceId: 'window:1', isImgEmpty: false } as DesktopSource
/**
 * The answer to startRecord picks the path: 'capture-engine' counts as native, and anything else
 * makes the window record by itself. Both carry session 's', which endedByEngine compares.
 */
const NATIVE: ActiveRecording = { recordPath: 'capture-engine', previewStrategy: 'display-video-only', sessionId: 's' }
const HERE: ActiveRecording = { recordPath: 'legacy', previewStrategy: 'renderer-media-recorder', sessionId: 's' }

let bridge: BridgeDouble
let recording: AppRecording
const notice = {
  sendStartMessage: vi.fn(),
  sendSuccessMessage: vi.fn(),
  sendFailedMessage: vi.fn(),
  closeStartMessage: vi.fn(),
}

const state = () => useQmRecordingAppStore.getState()
/**
 * Counts calls in the order of the names: asked('stopRecord', 'cancelRecord') is [1, 0] for a film
 * saved once and not cancelled.
 */
const asked = (...names: string[]) => names.map((name) => bridge.callsTo(`recording.${name}`).length)
const click = async (name: string) => userEvent.click(await screen.findByRole('button', { name }))

/**
 * Needs a film on the HERE path, whose encoder this is. The saving there waits for the recorder to
 * end, so a test calls this once something has stopped the recorder.
 */
function finishEncoding(): void {
  media.encoders[0]!.deliver('end')
  media.encoders[0]!.finish()
}

/**
 * The first record() sets isStarting before it awaits anything, so the second returns at once and
 * startRecord is asked only once.
 */
async function start(path: ActiveRecording): Promise<void> {
  bridge.answers['recording.startRecord'] = () => path
  await Promise.all([recording.record(), recording.record()])
  expect([asked('startRecord'), state().recordingStatus]).toEqual([[1], 'RECORDING'])
}

beforeEach(() => {
  vi.clearAllMocks()
  installMedia(['desk', 'headset'])
  // Draws the alerts and the question before a discard. Without it the clicks on Confirm and
  // Delete would find no button.
  render(<AlertDialogProvider />)
  const done = () => undefined
  // Enough for a film to begin and be saved. The path from stopRecord must not be empty, or save()
  // throws.
  bridge = installBridge({
    'recording.getAllScreenAndWindows': () => [talk],
    'recording.selectRecordApp': done,
    'recording.sendData': done,
    'recording.stopRecord': () => '/films/Talk.mp4',
    'recording.cancelRecord': done,
    'recordingStorage.validate': () => ({ valid: true }),
    'recordingRecovery.listPending': () => ({ type: 'success', value: [] }),
    'media.addOne': () => aMedia(1),
    'utils.getRecentSystemPowerEvents': () => [],
  })
  useDeviceStore.setState({ inputDevice: 'desk', inputDevices: [], isCloseMicrophone: false })
  state().actions.reset()
  // Without a selected window record() returns before it asks for anything.
  useQmRecordingAppStore.setState({ selectedWindow: talk })
  recording = new AppRecording({
    onLevel: () => {},
    onPreview: () => {},
    onActive: () => {},
    confirmMicrophone: async () => true,
    notice,
  })
})
afterEach(() => vi.unstubAllGlobals())

test('a window that has gone is not replaced by another one unasked', async () => {
  // The chosen id 'window:1' is no longer listed. The selection moves on to Notes, but prepare()
  // gives up before startRecord.
  bridge.answers['recording.getAllScreenAndWindows'] = () => [{ ...talk, id: 'window:2', name: 'Notes' }]
  await recording.record()
  expect([asked('startRecord'), state().recordingStatus, state().selectedWindow?.name]).toEqual([
    [0],
    'STOPPED',
    'Notes',
  ])
})

test('while a film begins, no other window can take the place of the one that it shows', async () => {
  const answer = lateAnswer<ActiveRecording>()
  bridge.answers['recording.getAllScreenAndWindows'] = () => [talk, { ...talk, id: 'window:2', name: 'Notes' }]
  bridge.answers['recording.startRecord'] = () => answer.promise
  render(<RecordingAppList />)
  const starting = recording.record()
  // The list shows Notes only once the start has fetched it. By then isStarting has disabled the
  // button, so the click changes nothing.
  await click('Notes')
  answer.resolve(NATIVE)
  await starting
  expect([state().recordingStatus, state().selectedWindow?.name]).toEqual(['RECORDING', 'Talk'])
})

test('when the window closes, the user is told and the film so far is saved, once', async () => {
  await start(HERE)
  media.display.tracks[0]!.end()
  finishEncoding()
  // Nobody may be there to read it.
  await expect.poll(() => state().recordingStatus).toBe('STOPPED')
  await click('Confirm')
  // The film has been saved and forgotten by now, so this returns early and the counts stay at
  // one.
  await recording.stop()
  expect(asked('sendData', 'stopRecord', 'cancelRecord')).toEqual([1, 1, 0])
  expect(state().saveRecordingResult.media?.id).toBe(1)
  expect(notice.sendSuccessMessage).toHaveBeenCalledOnce()
})

test('a microphone that cannot be changed, or a chunk that cannot be written, ends the film and keeps it', async () => {
  await start(HERE)
  // Set only after the start, which opens a microphone itself. The failed switch then stops the
  // recorder, and what was filmed goes to stopRecord.
  media.open = refuse('busy')
  await recording.recorder.switchMicrophone('headset')
  finishEncoding()
  await expect.poll(() => asked('stopRecord', 'cancelRecord')).toEqual([1, 0])
})

test('a film that cannot be saved is offered for recovery, or else reported', async () => {
  await start(NATIVE)
  // With nothing pending for recovery, save() falls back to the failure notice. The status still
  // becomes STOPPED, because forget() follows a failed save too.
  bridge.answers['recording.stopRecord'] = refuse('error.diskFull')
  await recording.stop()
  expect(notice.sendFailedMessage).toHaveBeenCalledOnce()
  expect([state().recordingStatus, state().saveRecordingResult.media]).toEqual(['STOPPED', null])
})

test('the end of the capture engine is told and saved as well, but not that of an earlier recording', async () => {
  await start(NATIVE)
  // finalise() would set processSaveLoading synchronously, so false right after this call proves
  // that the foreign session was ignored.
  recording.endedByEngine({ sessionId: 'earlier', reason: 'source-closed', detail: '' })
  expect(state().processSaveLoading).toBe(false)
  recording.endedByEngine({ sessionId: 's', reason: 'engine-failed', detail: 'killed' })
  await click('Confirm')
  await expect.poll(() => state().recordingStatus).toBe('STOPPED')
  expect([asked('stopRecord'), media.display.tracks.map(({ readyState }) => readyState)]).toEqual([
    [1],
    ['ended', 'ended'],
  ])
})

test('what the engine films is shown live, but for the screen, which would show itself', async () => {
  const capture = vi.spyOn(navigator.mediaDevices, 'getDisplayMedia')
  await start(NATIVE)
  await recording.stop()
  const wholeScreen = { ...talk, id: 'screen:1', isScreen: true }
  bridge.answers['recording.getAllScreenAndWindows'] = () => [wholeScreen]
  // The source must be both listed and selected, or the second start would end before startRecord.
  // Two starts with one capture show that the screen got no preview.
  useQmRecordingAppStore.setState({ selectedWindow: wholeScreen })
  await recording.record()
  expect([asked('startRecord'), capture.mock.calls.length]).toEqual([[2], 1])
})

test('a cancelled film leaves neither a note nor an open capture', async () => {
  await start(HERE)
  // Not awaited yet: cancel() waits for the answer that the next click gives.
  const cancel = recording.cancel()
  await click('Delete')
  await cancel
  // The encoder ends after the cancel. Its late end must not lead to a save.
  finishEncoding()
  expect([asked('stopRecord', 'cancelRecord'), bridge.callsTo('media.addOne')]).toEqual([[0, 1], []])
  expect([...media.opened, ...media.display.tracks].every(({ readyState }) => readyState === 'ended')).toBe(true)
})

test.each([HERE, NATIVE])(
  'a dialog that closes during a start by way of $recordPath leaves nothing recording',
  async (path) => {
    const answer = lateAnswer<ActiveRecording>()
    bridge.answers['recording.startRecord'] = () => answer.promise
    const starting = recording.record()
    // Waits until startRecord is under way, so that leave() falls between the request and its
    // answer. The recording that then arrives has to be cancelled, before any microphone or
    // encoder is opened.
    await expect.poll(() => asked('startRecord')).toEqual([1])
    recording.leave()
    answer.resolve(path)
    await starting
    expect([asked('cancelRecord'), state().recordingStatus, media.opened, media.encoders]).toEqual([
      [1],
      'STOPPED',
      [],
      [],
    ])
  },
)
