/*
 * Follows menu and tray commands from `handleMenuAction` to what they change: the stores, the
 * browser path and the calls to the main process. It also checks what the tray learns about this
 * window. The stores are the real ones, while the bridge is a double that gives prepared answers
 * and records the calls. Stores outlive a single test, so tasks, media and path are reset before
 * each one, and tests that set dialog flags must leave them cleared.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider, useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { PromptDialogProvider, usePrompt } from '@renderer/components/dialog/prompt-dialog-provider'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { useConfigStore } from '@renderer/store/config.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useHomePermissionGuideStore } from '@renderer/store/permission-guide.store'
import { useQmRecordingMicrophoneStore } from '@renderer/store/recording/microphone.store'
import { trayFlagsOfRunningWork } from '@renderer/store/running-work'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, rowOf } from '@renderer/testing/records'
import { isCommandAvailable } from '@shared/menu/availability'
import { MenuActionId } from '@shared/menu/menu-action'
import type { TrayRuntimeResponse } from '@shared/menu/runtime-state'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { RecordingStatus } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { RunHistory } from '@shared/types/records'
import { act, render, renderHook, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import type { ReactNode } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { actionHandlers } from './action-handlers'
import { registerTrayRuntimeStateListener } from './tray-runtime-state'
import { handleMenuAction } from './use-menu-action'

/** The higher the id, the later the change; the last has no date at all. */
const NOTES = Array.from({ length: 12 }, (_, index) =>
  aMedia(index + 1, {
    filePath: `/audio/${index + 1}.mp3`,
    updatedAt: index < 11 ? new Date(2026, 0, index + 1).toISOString() : undefined,
  }),
)

let bridge: BridgeDouble
/**
 * Goes through `handleMenuAction` and not straight to `actionHandlers`, so that the steps between
 * the two are tested as well.
 */
const run = (actionId: MenuActionId, payload?: unknown) => handleMenuAction({ actionId, payload, timestamp: 0 })

beforeEach(() => {
  // `media.getOne` finds a note by its position, which works because the ids run from 1 without a
  // gap: id 5 is `NOTES[4]`. The microphone is granted and the screen is not; the tests of the
  // guide and of the tray build on that difference.
  bridge = installBridge({
    'app.quit': () => {},
    'media.getLightRows': () => NOTES.map(rowOf),
    'media.getOne': (id: number) => NOTES[id - 1],
    'recording.checkMicrophonePermission': () => true,
    'recording.checkScreenCaptureAccess': () => false,
  })
  // With an empty media list the code under test has to fetch the notes through the bridge, and
  // with no media displayed a test can tell what a command has loaded.
  useTaskStore.setState({ runningTasks: [] })
  useMediaStore.setState({ mediaList: [], media: null })
  navigate('/')
})

test('every command that the menus show has a handler here, unless the main process keeps it', () => {
  const shown = Object.values(MenuActionId).filter((id) => isCommandAvailable(id, { hasWebsite: true }))
  // This only excuses a missing handler and does not forbid one: voice dictation has an entry in
  // the map all the same.
  const isKept = (id: MenuActionId) => id.startsWith('developer.') || id === MenuActionId.TRANSCRIPTION_VOICE_DICTATION
  // Compared as a list, so that a failure names the commands without a handler.
  expect(shown.filter((id) => !actionHandlers[id] && !isKept(id))).toEqual([])
})

test('the tray stops the one live session whose dialog is open, without a question', async () => {
  bridge.answers['realtimeSessionControl.dispatchCommand'] = () => undefined
  // No live dialog is open yet, so this first command must send nothing. The last line proves it:
  // two commands, but only one call.
  await run(MenuActionId.TRAY_STOP_TASK)
  // Two flags on purpose: the handler looks at the global dialog first, so the microphone session
  // gets no stop.
  useWindowsStore.setState({ globalRealtimeModal: true, realtimeMicrophoneModal: true })
  await run(MenuActionId.TRAY_STOP_TASK)
  useWindowsStore.setState({ globalRealtimeModal: false, realtimeMicrophoneModal: false })
  const stop = { scope: 'global', command: 'stop', skipConfirm: true }
  // The outer list holds the calls and the inner one the arguments of a call: one call with one
  // argument.
  expect(bridge.callsTo('realtimeSessionControl.dispatchCommand')).toEqual([[stop]])
})

test('a recent file closes the settings and shows its note; one that is gone still shows the notes', async () => {
  // Opens the settings, so that the recent file has something to close.
  await run(MenuActionId.HELP_ABOUT)
  expect(useWindowsStore.getState()).toMatchObject({ settingModal: true, settingTabType: 'About' })
  // The path is that of note 1 and the id that of note 5. The expected media is 5, so the id
  // decides.
  await run(MenuActionId.FILE_RECENT_FILES, { id: '5', path: '/audio/1.mp3' })
  expect(useWindowsStore.getState().settingModal).toBe(false)
  expect([location.pathname, useMediaStore.getState().media?.id]).toEqual(['/media', 5])

  // Without this step the path would already be `/media`, and the next check of it would prove
  // nothing.
  navigate('/')
  // No note has this id. Media 5 is still there from the step before, which shows that the command
  // neither loaded nor cleared one.
  await run(MenuActionId.FILE_RECENT_FILES, { id: '999', path: '/audio/1.mp3' })
  expect([location.pathname, useMediaStore.getState().media?.id]).toEqual(['/media', 5])
})

test('exit quits, but neither it nor a change of page disturbs a running transcription', async () => {
  // Gives the warning a place to appear, as the test looks for its text on the screen.
  render(<NotificationProvider />)
  useTaskStore.setState({ runningTasks: [{ id: 1 } as RunHistory] })
  await run(MenuActionId.FILE_EXIT)
  await run(MenuActionId.VIEW_MEDIA_LIBRARY)
  await screen.findByText(/Stop ongoing tasks before exiting/)
  // No call to quit, and the path is still the one set before the test: both commands stopped
  // before they had any effect.
  expect([bridge.callsTo('app.quit').length, location.pathname]).toEqual([0, '/'])

  useTaskStore.setState({ runningTasks: [] })
  // The same command now goes through, so it was the running task that held it back.
  await run(MenuActionId.FILE_EXIT)
  expect(bridge.callsTo('app.quit')).toHaveLength(1)
})

test('dictation takes the place of the settings, but not that of a recording', async () => {
  bridge.answers['feature.getFeatureFlags'] = () => ({ dictation: true })
  // Reads the store anew at each call. A state object fetched once would go on showing the old
  // flags.
  const dialogs = () => {
    const { settingModal, dictationModal } = useWindowsStore.getState()
    return { settingModal, dictationModal }
  }
  useWindowsStore.setState({ recordMicroModal: true, settingModal: true })
  await run(MenuActionId.TRANSCRIPTION_VOICE_DICTATION)
  // The settings are closed although dictation was refused, because `startListening` closes them
  // before it asks about conflicts.
  expect(dialogs()).toEqual({ settingModal: false, dictationModal: false })
  useWindowsStore.setState({ recordMicroModal: false })
  await run(MenuActionId.TRANSCRIPTION_VOICE_DICTATION)
  expect(dialogs()).toEqual({ settingModal: false, dictationModal: true })
  useWindowsStore.setState({ dictationModal: false })
})

test('what the tray opens waits until a question is answered, also one for a name', async () => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <AlertDialogProvider>
      <PromptDialogProvider>{children}</PromptDialogProvider>
    </AlertDialogProvider>
  )
  // Both hooks return a function that asks, so one loop can put the dialog for a yes or no and the
  // one for a name through the same steps.
  const { result } = renderHook(() => [useConfirm(), usePrompt()], { wrapper })
  for (const ask of result.current) {
    // `void` keeps the promise of the answer away from `act`, which would otherwise become
    // asynchronous and wait for it.
    act(() => void ask('Question'))
    // Not awaited yet: the command ends only after the question does, and waiting here would block
    // the click that answers it.
    const opening = run(MenuActionId.VIEW_SETTINGS)
    // Stopping a live task does not wait for the question, or this line would never finish. It
    // also gives the pending command time in which it could wrongly open the settings.
    await run(MenuActionId.TRAY_STOP_TASK)
    expect(useWindowsStore.getState().settingModal).toBe(false)
    // Cancelling is enough. The command waits for the end of the question, not for a yes.
    await user.click(await screen.findByRole('button', { name: 'Cancel' }))
    await opening
    expect(useWindowsStore.getState().settingModal).toBe(true)
    useWindowsStore.setState({ settingModal: false })
  }
})

test('a command that lacks a permission opens the guide', async () => {
  // The bridge denies access to the screen but grants the microphone, so the guide must list the
  // screen alone.
  await run(MenuActionId.TRANSCRIPTION_RECORD_APP)
  expect(useHomePermissionGuideStore.getState()).toMatchObject({
    opened: true,
    missingPermissions: ['screenRecording'],
  })
})

test('the tray gets an answer to each request, with the ten newest notes and any kind of model', async () => {
  useConfigStore.setState({ downloadedMlEngineAsrModels: [MlEngineAsrModel.Qwen3Asr] })
  registerTrayRuntimeStateListener()
  // The request without an id gets no answer, so three requests lead to two answers.
  for (const request of [{}, { requestId: 'a' }, { requestId: 'b' }]) {
    bridge.emit(IpcMainSendType.TrayRuntimeStateRequest, request)
  }
  const answers = () =>
    bridge.sent.flatMap(([channel, answer]) =>
      channel === IpcMainSendType.TrayRuntimeStateResponse ? [answer as TrayRuntimeResponse] : [],
    )
  // The answers are sent after asynchronous work, so the test polls for them. They are sorted
  // because their order is not part of the promise.
  await expect
    .poll(() =>
      answers()
        .map(({ requestId }) => requestId)
        .sort(),
    )
    .toEqual(['a', 'b'])
  const { state } = answers()[0]!
  expect(state).toMatchObject({ isModelAvailable: true, hasMicrophonePermission: true, hasScreenPermission: false })
  // Note 12 has no date and sorts behind all the others. Notes 11 down to 2 fill the ten places,
  // so note 1, the oldest with a date, drops out too.
  expect(state?.recentFiles.map(({ id }) => Number(id))).toEqual([11, 10, 9, 8, 7, 6, 5, 4, 3, 2])
})

// An open dialog without a recording only occupies the window. A paused recording still counts as
// one. During saving the window is occupied again, although the status still says `Recording`.
test.each([
  [{}, { isOccupied: true }],
  [{ recordingStatus: RecordingStatus.Paused }, { isRecording: true }],
  [{ recordingStatus: RecordingStatus.Recording, processSaveLoading: true }, { isOccupied: true }],
])('with the recording dialog open and its recording %o, the tray learns %o', (recording, flags) => {
  useWindowsStore.setState({ recordMicroModal: true })
  useQmRecordingMicrophoneStore.setState(recording)
  // `toEqual` also fails on a further flag, even one that is false, so the result must hold just
  // the flag that applies.
  expect(trayFlagsOfRunningWork()).toEqual(flags)
  useWindowsStore.setState({ recordMicroModal: false })
  useQmRecordingMicrophoneStore.getState().actions.reset()
})
