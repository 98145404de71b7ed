/*
 * Sets up the one recorder and the one session for capturing the whole system, and connects them
 * to the store, the engine choice and the checks before a start. Both are created when the module
 * loads, so every importer shares them and they outlive any component. The session calls back into
 * the functions given here, and these read the stores at that moment instead of keeping copies. A
 * start has to pass `prepare`, which yields the save information or undefined.
 */
import {
  REALTIME_MEDIA_RECORDER_TIMESLICE_MS,
  resolveRealtimeStopSaveNotificationKey,
} from '@renderer/config/recording'
import { chooseLiveEngine } from '@renderer/features/live/session/engines'
import { PageSession } from '@renderer/features/live/session/page-session'
import { confirmDualAudioCapture } from '@renderer/features/recording/checks/dual-audio-notice'
import { validateRecordingStorageBeforeStart } from '@renderer/features/recording/checks/storage-check'
import { chosenMicrophone } from '@renderer/features/recording/microphone/chosen-microphone'
import { AppRecorder, getRecorderStartFailureI18nKey } from '@renderer/features/recording/recorder/app-recorder'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RecordingMode } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'

/**
 * Exported because the microphone hook works on the same recorder as the session; a second
 * instance would not be the one that records.
 */
export const globalRecorder = new AppRecorder()

/**
 * Reads the current state outside React, where the store's hook could not be used.
 */
const store = () => useGlobalRealtimeStore.getState()

/** Makes the main screen the source of what this window would capture. */
async function selectPrimaryDisplay(): Promise<boolean> {
  const { selectPrimaryDisplaySource, openScreenRecordingPermissionSettings } = ipcAction.recording
  try {
    await selectPrimaryDisplaySource()
    return true
  } catch (error) {
    // A failure is logged and shown, then the permission settings are opened. If even that fails,
    // the error is swallowed, so the caller still gets false and not a rejection.
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'global-realtime.display', message: 'No display can be captured', extra })
    sendError(I18nKey.error.startRecordingFailed)
    await openScreenRecordingPermissionSettings().catch(() => {})
    return false
  }
}

/**
 * Runs the checks in order and stops at the first that refuses: the notice about dual audio, then
 * storage, then the display. When storage fails, for example, `&&` keeps the display from being
 * selected at all, and the result is undefined.
 */
async function prepare(): Promise<SaveInfo | undefined> {
  const microphone = chosenMicrophone()
  if (!(await confirmDualAudioCapture(microphone))) return undefined
  const saveInfo = { ...AppRecorder.generateSaveAudioFileInfo({ scene: 'global-realtime' }), microphone }
  const isReady = (await validateRecordingStorageBeforeStart(saveInfo)) && (await selectPrimaryDisplay())
  return isReady ? saveInfo : undefined
}

/** Listens to everything that the computer plays, and to the microphone while that is on. */
export const globalSession = new PageSession({
  scope: 'global',
  recorder: globalRecorder,
  startRecorder: (events) =>
    globalRecorder.start(events, {
      recordingMode: RecordingMode.Audio,
      micDeviceId: chosenMicrophone(),
      timesliceMs: REALTIME_MEDIA_RECORDER_TIMESLICE_MS.global,
    }),
  explainRecorderFailure: getRecorderStartFailureI18nKey,
  // Inside this method, `store()` still means the function at the top of the module, because a
  // method's name is not a variable in its own body.
  store() {
    const { setRunningInfo, setRecordingTime, resetRuntimeState } = store().actions
    return { setRunningInfo, setRecordingTime, resetSession: resetRuntimeState }
  },
  chooseEngine: () => chooseLiveEngine('global', store()),
  prepare,
  savingText: () => resolveRealtimeStopSaveNotificationKey(useConfigStore.getState().audioArchivePreset),
  asksAtStop: false,
  onStarted: () => store().actions.startRunning(),
  onEnded: () => store().actions.closeWindow(),
})
