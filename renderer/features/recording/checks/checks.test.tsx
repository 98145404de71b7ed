/*
 * Exercises the checks around a recording: the folder and the loudspeaker question before it, the
 * notices of overload and of an unwanted end. Calls over the bridge are answered by handlers that
 * a test installs under the call's name. The folder and loudspeaker tests work real dialogs, so
 * they start a check without awaiting it, press the buttons by their English names and only then
 * await the answer. The choice of interruption texts is tested as a plain function, with no
 * dialog.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useConfigStore } from '@renderer/store/config.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { installBridge } from '@renderer/testing/bridge'
import { platformFlagsOf } from '@shared/runtime-platform'
import { RecordingMode } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import type { RecordingStorageReason, SaveInfo } from '@shared/types/recording'
import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { confirmDualAudioCapture } from './dual-audio-notice'
import { notifyAppRecorderInterruption, resolveInterruptionInfo } from './interruption-alert'
import { notifySherpaRealtimeOverloadWarning, type OverloadWarningState } from './overload-warning'
import { validateRecordingStorageBeforeStart } from './storage-check'

/**
 * findByRole waits for the button, so a click may directly follow a check that opens its dialog
 * only after a call over the bridge.
 */
const click = async (name: string) => userEvent.click(await screen.findByRole('button', { name }))

/**
 * A new object each time, because the check writes an accepted folder into the one it is given.
 */
const saveInfo = (): SaveInfo => ({
  isSave: true,
  saveLocation: '/full',
  tempFileName: 'a.webm',
  saveFileName: 'a.m4a',
  recordingMode: RecordingMode.Audio,
})

/** Folders that cannot take a recording; all others can. */
const REFUSED: Record<string, { reason: RecordingStorageReason; messageKey: string; path: string }> = {
  '/full': { reason: 'disk_space_insufficient', messageKey: 'recording.errors.storageFull', path: '/full' },
  '/file': { reason: 'target_not_directory', messageKey: 'recording.errors.saveDirectoryNotFolder', path: '/file' },
  '/fine': { reason: 'disk_space_insufficient', messageKey: 'recording.errors.storageFull', path: '/recovery' },
}

beforeEach(() => void render(<AlertDialogProvider />))

test('a folder that is refused can be replaced until one fits, which the settings keep', async () => {
  // What the folder picker returns, one per call. The first is refused as well, which forces a
  // second round; the other is not in REFUSED and passes.
  const choices = ['/file', '/good']
  installBridge({
    'recordingStorage.validate': ({ saveLocation }: SaveInfo) => ({
      valid: !REFUSED[saveLocation],
      ...REFUSED[saveLocation],
    }),
    'file.selectFiles': () => [choices.shift()],
  })
  const planned = saveInfo()
  // Awaiting here would hang: the promise settles only after the dialogs below are answered.
  const check = validateRecordingStorageBeforeStart(planned)
  await screen.findByText('There is too little free space for a recording')
  await click('Choose a folder')
  await screen.findByText('The place for your recordings is not a folder')
  await click('Choose a folder')
  // Array elements are evaluated in order, so saveLocation is read after the check has resolved
  // and written to it.
  expect([await act(() => check), planned.saveLocation]).toEqual([true, '/good'])
  expect(useConfigStore.getState().audioSaveLocation).toBe('/good')
})

test('another folder is no help when the recovery folder is full, and none has to be chosen', async () => {
  const bridge = installBridge({
    'recordingStorage.validate': ({ saveLocation }: SaveInfo) => ({ valid: false, ...REFUSED[saveLocation] }),
  })
  // The refusal names '/recovery' while the recording would go to '/fine'. The two paths differ,
  // so an alert appears and no other folder is offered.
  const full = validateRecordingStorageBeforeStart({ ...saveInfo(), saveLocation: '/fine' })
  await screen.findByText('Failed to save the record file')
  await click('Confirm')
  // Here the full folder is the save folder itself, so another one is offered; Cancel ends the
  // check before the picker opens.
  const dismissed = validateRecordingStorageBeforeStart(saveInfo())
  await click('Cancel')
  expect(await act(() => Promise.all([full, dismissed]))).toEqual([false, false])
  expect(bridge.callsTo('file.selectFiles')).toEqual([])
})

test('the question about loudspeakers is to be answered once, and may lead back or to the settings', async () => {
  // The echo setting must not spare the user the question. Without a microphone, though, nothing
  // is mixed and the answer is true at once.
  useConfigStore.setState({ reduceSpeakerEcho: true })
  expect(await confirmDualAudioCapture(undefined)).toBe(true)
  // Escape calls the start off without acknowledging the notice, so the same question comes again
  // below.
  const dismissed = confirmDualAudioCapture('desk')
  await screen.findByRole('button', { name: 'Continue' })
  await userEvent.keyboard('{Escape}')
  expect(await act(() => dismissed)).toBe(false)
  const answer = confirmDualAudioCapture('desk')
  await click('Open the settings')
  expect(await act(() => answer)).toBe(false)
  expect(useWindowsStore.getState()).toMatchObject({
    settingTabType: 'RecordingAndSave',
    settingAnchor: 'recording-and-save-capture-audio',
  })
  // Going to the settings did acknowledge the notice, so this start passes with no dialog to
  // answer.
  expect(await confirmDualAudioCapture('desk')).toBe(true)
})

// Each row holds the scene, the system flag, the stop reason and the track kind, then the expected
// title and body without their 'error.' prefix. The system flag outranks the stop reason. The two
// app rows with 'track-ended' and no system event differ only in the track: lost audio has a body
// of its own, lost video gets the general one.
test.each<[LiveScope, boolean, 'track-ended' | 'runtime-error', string | undefined, string, string]>([
  [
    'microphone',
    true,
    'track-ended',
    'audio',
    'microphoneInterruptedBySystemTitle',
    'microphoneInterruptedBySystemBody',
  ],
  ['global', true, 'runtime-error', 'audio', 'captureInterruptedBySystemTitle', 'globalCaptureInterruptedBySystemBody'],
  ['app', true, 'track-ended', 'video', 'captureInterruptedBySystemTitle', 'captureInterruptedBySystemBody'],
  ['app', false, 'runtime-error', 'audio', 'captureInterruptedTitle', 'captureInterruptedBody'],
  ['global', false, 'track-ended', 'video', 'globalCaptureInterruptedTitle', 'globalCaptureInterruptedBody'],
  ['app', false, 'track-ended', 'audio', 'captureInterruptedTitle', 'displayAudioTrackMissing'],
  ['app', false, 'track-ended', 'video', 'captureInterruptedTitle', 'captureInterruptedBody'],
  ['microphone', false, 'runtime-error', 'audio', 'microphoneInterruptedTitle', 'microphoneInterruptedBody'],
])(
  'an end of "%s" (by the system: %s) by %s of %s',
  (scene, isSystemInterruption, stopReason, trackKind, title, body) => {
    const info = resolveInterruptionInfo({ scene, isSystemInterruption, stopReason, trackKind })
    expect(info).toMatchObject({ title: `error.${title}`, body: `error.${body}` })
  },
)

test('only on macOS may a capture have ended for want of disk space', () => {
  // as const keeps the literal types; as plain strings the scene and the reason would not be
  // accepted.
  const end = { scene: 'global', isSystemInterruption: false, stopReason: 'runtime-error' } as const
  const onMac = resolveInterruptionInfo(end, platformFlagsOf('darwin'))
  expect(onMac.body).toBe('error.captureInterruptedLikelySystemKillBody')
  expect(resolveInterruptionInfo(end, platformFlagsOf('linux')).body).toBe('error.globalCaptureInterruptedBody')
})

test('only an end that nobody asked for is told, with what the system did since the start', async () => {
  // Only 'suspend' counts as an interruption; 'resume' alone would lead to the texts without the
  // system.
  installBridge({ 'utils.getRecentSystemPowerEvents': () => [{ type: 'resume' }, { type: 'suspend' }] })
  const alert = vi.fn(async () => true)
  const stopPayload = { reason: 'track-ended', timestamp: 0 } as const
  // The start is 1 because 0 counts as no start at all, and the power events would not be queried.
  const end = { alert, sessionStartedAt: 1, userStopRequested: false, stopPayload }
  expect(await notifyAppRecorderInterruption({ ...end, userStopRequested: true })).toBe(false)
  expect(await notifyAppRecorderInterruption({ ...end, stopPayload: { reason: 'manual', timestamp: 0 } })).toBe(false)
  expect(await notifyAppRecorderInterruption(end)).toBe(true)
  // Exactly one call also proves that the two ends before it raised no alert.
  expect(alert.mock.calls).toEqual([[expect.objectContaining({ title: 'error.captureInterruptedBySystemTitle' })]])
})

test('an overloaded engine is told of once, and once more when sound is lost', () => {
  let state: OverloadWarningState = {}
  const texts: string[] = []
  const report = (droppedAudio: boolean, backlogSec = 2) =>
    notifySherpaRealtimeOverloadWarning({
      payload: { type: 'overload_warning', backlogSec, thresholdSec: 1, maxBacklogSec: 9, droppedAudio },
      state,
      logEvent: 'test',
      logMessage: 'test',
      // push returns the new length, which serves as the message, while texts collects the
      // formatted backlogs.
      formatWarningMessage: (backlog) => `${texts.push(backlog)}`,
    })
  // The first delay is told and its repetition is not. The first loss is told despite the earlier
  // delay, and after it neither kind is.
  expect([report(false), report(false), report(true, 3.456), report(true), report(false)]).toEqual([
    true,
    false,
    true,
    false,
    false,
  ])
  // report reads the variable at each call, so this begins a new session. A loss that comes first
  // covers the delay, too.
  state = {}
  expect([report(true), report(false), texts]).toEqual([true, false, ['2.0', '3.5', '2.0']])
})
