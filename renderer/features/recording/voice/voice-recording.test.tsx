/*
 * Tests a voice recording from the click to the saved note, with the main process replaced by a
 * bridge of canned answers and the browser's audio by doubles. The encoder double does nothing by
 * itself: a test delivers chunks and finishes it by hand, which makes the order of events exact.
 * Outcomes are read from the real stores, the bridge's call counts and the texts on screen.
 */
import { lateAnswer, refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useQmRecordingMicrophoneStore } from '@renderer/store/recording/microphone.store'
import { useRecordingRecoveryStore } from '@renderer/store/recording/recovery.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import { dismissAllNotifications } from '@renderer/utils/notification'
import { RecordingStatus } from '@shared/types/enums'
import { act, fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installMedia, media } from '../testing/media-doubles'
import { RecordingButtons } from '../views/recording-buttons'
import { RecordingWave } from './recording-wave'
import { VoiceRecording } from './voice-recording'

let bridge: BridgeDouble
let recording: VoiceRecording

const state = () => useQmRecordingMicrophoneStore.getState()
/**
 * Gives one call count per name, in the order asked: `asked('stopRecord')` is [1] after a single
 * save.
 */
const asked = (...names: string[]) => names.map((name) => bridge.callsTo(`microphoneRecording.${name}`).length)

async function recordAndStop(): Promise<void> {
  await recording.record()
  recording.stop()
  // The double's `stop` only changes its state. Without this call the stop event would not come
  // and the save would not begin.
  media.encoders[0]!.finish()
  await expect.poll(() => state().recordingStatus).toBe('STOPPED')
}

beforeEach(() => {
  // Stubs the browser's globals and empties the shared `media` lists, so that `media.encoders[0]`
  // is this test's own encoder.
  installMedia(['desk'])
  const done = () => undefined
  bridge = installBridge({
    'recording.checkMicrophonePermission': () => false,
    'recordingStorage.validate': () => ({ valid: true }),
    'recordingRecovery.listPending': () => ({ type: 'success', value: [{ sessionId: 'a' }] }),
    'microphoneRecording.startRecord': done,
    'microphoneRecording.sendData': done,
    'microphoneRecording.stopRecord': () => '/music/Voice.m4a',
    'microphoneRecording.cancelRecord': done,
    'media.addOne': () => aMedia(1),
  })
  // The stores outlive a test, so each one is put back before a new recording reads it.
  useDeviceStore.setState({ inputDevice: 'desk', inputDevices: [] })
  useRecordingRecoveryStore.setState(useRecordingRecoveryStore.getInitialState())
  state().actions.reset()
  recording = new VoiceRecording(() => {})
  render(<NotificationProvider />)
})
afterEach(() => {
  act(dismissAllNotifications)
  vi.unstubAllGlobals()
})

test('a recording that is begun before the microphones are listed waits for the list', async () => {
  // No device is chosen yet, so the microphone has to come from the list that the bridge returns.
  useDeviceStore.setState({ inputDevice: '' })
  Object.assign(bridge.answers, {
    'recording.checkMicrophonePermission': () => true,
    'captureEngine.shouldUseCaptureEngine': () => true,
    'captureEngine.getMicrophoneDevices': () => [{ uid: 'desk', name: 'Desk', isDefault: true }],
  })
  await recording.record()
  expect(state().recordingStatus).toBe('RECORDING')
})

test('chunks arrive in order, and none after one that failed', async () => {
  const sent: string[] = []
  bridge.answers['microphoneRecording.sendData'] = async (bytes: Uint8Array) => {
    sent.push(new TextDecoder().decode(bytes))
    // The second chunk is noted before its write fails, so "b" still counts as sent, and "c" must
    // not follow.
    if (sent.length === 2) throw new Error('error.diskFull')
  }
  await recording.record()
  for (const chunk of ['a', 'b', 'c']) media.encoders[0]!.deliver(chunk)
  // Nobody called stop here: the failed write ends the recorder, and what was written until then
  // is still saved once.
  await expect.poll(() => media.encoders[0]!.state).toBe('inactive')
  media.encoders[0]!.finish()
  await expect.poll(() => [sent, asked('stopRecord')]).toEqual([['a', 'b'], [1]])
})

test('a dialog that closes during a start leaves no microphone open', async () => {
  const answer = lateAnswer()
  bridge.answers['microphoneRecording.startRecord'] = () => answer.promise
  const starting = recording.record()
  await expect.poll(() => asked('startRecord')).toEqual([1])
  // The screen goes while the main process is still preparing. When the answer comes, the start
  // must undo that session and not open a microphone.
  recording.leave()
  answer.resolve()
  await starting
  expect([asked('cancelRecord'), state().recordingStatus, media.opened]).toEqual([[1], 'STOPPED', []])
})

test('the second click on "Record" does not stop what the first one has begun', () => {
  const onStop = vi.fn()
  render(
    <RecordingButtons
      status={RecordingStatus.Recording}
      isSaving={false}
      onPause={vi.fn()}
      onResume={vi.fn()}
      onStop={onStop}
    />,
  )
  // Browsers report a `detail` of 2 for the second click of a double click. By then Stop may stand
  // where Record was.
  fireEvent.click(screen.getByRole('button', { name: 'Stop' }), { detail: 2 })
  expect(onStop).not.toHaveBeenCalled()
})

test('while a long recording is being saved, the dialog no longer says that it records', async () => {
  const saved = lateAnswer()
  bridge.answers['microphoneRecording.stopRecord'] = () => saved.promise
  render(<RecordingWave volume={0} />)
  await act(() => recording.record())
  await screen.findByText('Recording')
  // The save hangs on the late answer, which holds the view in its saving state long enough to
  // look at it.
  act(() => recording.stop())
  media.encoders[0]!.finish()
  await screen.findByText('Saving')
  expect(screen.queryByText('Recording')).toBeNull()
  saved.resolve()
  await expect.poll(() => state().recordingStatus).toBe('STOPPED')
})

test('a recording that cannot be saved is offered for recovery', async () => {
  // The encoder finishes normally; only the main process refuses to complete the file.
  bridge.answers['microphoneRecording.stopRecord'] = refuse('ffmpeg exited with 1')
  await recordAndStop()
  expect(useRecordingRecoveryStore.getState().isDialogOpen).toBe(true)
  expect(state()).toMatchObject({ processSaveLoading: false, saveRecordingResult: { media: null } })
})

test('a recording that cannot be discarded is offered for that again, and the next one can begin', async () => {
  render(<AlertDialogProvider />)
  await recording.record()
  bridge.answers['microphoneRecording.cancelRecord'] = refuse('EIO')
  // Not awaited yet, because it waits for the confirmation that the next line clicks.
  const cancel = recording.cancel()
  await userEvent.click(await screen.findByRole('button', { name: 'Delete' }))
  await act(() => cancel)
  await expect.poll(() => useRecordingRecoveryStore.getState().isDialogOpen).toBe(true)
  // Even after a failed discard the status must be back at Stopped, or this call would do nothing.
  await recording.record()
  expect(state().recordingStatus).toBe('RECORDING')
})

test('a file that could not become a note is named, and no microphone is an error in words', async () => {
  // The file itself is still written, but adding it to the library fails, so the message has to
  // give its path.
  delete bridge.answers['media.addOne']
  await recordAndStop()
  await screen.findByText(/saved as \/music\/Voice.m4a/)
  useDeviceStore.setState({ inputDevice: '' })
  await recording.record()
  await screen.findByText('No microphone was found. Connect one and try again.')
  // Still one, from the first recording: the second attempt ended before the main process was
  // asked for anything.
  expect(asked('startRecord')).toEqual([1])
})
