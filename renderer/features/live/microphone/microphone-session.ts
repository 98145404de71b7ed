/*
 * Binds the general page session to the microphone: one recorder, one store, and the checks to
 * pass before a recording. Settings are read through functions at the moment they are needed, not
 * when the module loads, so a device or preset chosen later still counts.
 */
import {
  REALTIME_MEDIA_RECORDER_TIMESLICE_MS,
  resolveRealtimeStopSaveNotificationKey,
} from '@renderer/config/recording'
import { validateRecordingStorageBeforeStart } from '@renderer/features/recording/checks/storage-check'
import { findMicrophone } from '@renderer/features/recording/microphone/chosen-microphone'
import { MicrophoneRecorder } from '@renderer/features/recording/recorder/microphone-recorder'
import { useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { SaveInfo } from '@shared/types/recording'
import { chooseLiveEngine } from '../session/engines'
import { PageSession } from '../session/page-session'

/**
 * One instance for the whole page: the session starts it, and the hook that follows device changes
 * switches it, so both must hold the same one.
 */
export const microphoneRecorder = new MicrophoneRecorder()

const store = () => useRealtimeMicrophoneStore.getState()
const chosenDevice = () => useDeviceStore.getState().actions.getCurrentDeviceId()

/**
 * Looks for a microphone before it generates file info and checks the storage. Either refusal
 * gives undefined, but the error sent from here is just the one for the missing microphone.
 */
async function prepare(): Promise<SaveInfo | undefined> {
  if (!(await findMicrophone())) {
    sendError(I18nKey.recording.errors.noMicrophone)
    return undefined
  }
  const fileInfo = MicrophoneRecorder.generateMicrophoneFileInfo({ recovery: { scene: 'realtime-microphone' } })
  const saveInfo = { ...fileInfo, microphone: chosenDevice() }
  return (await validateRecordingStorageBeforeStart(saveInfo)) ? saveInfo : undefined
}

/** Listens to the chosen microphone. */
export const microphoneSession = new PageSession({
  scope: 'microphone',
  recorder: microphoneRecorder,
  startRecorder: (events) =>
    microphoneRecorder.start(chosenDevice(), events, { timesliceMs: REALTIME_MEDIA_RECORDER_TIMESLICE_MS.microphone }),
  explainRecorderFailure: () => I18nKey.recording.errors.microphoneFailed,
  store: () => store().actions,
  chooseEngine: () => chooseLiveEngine('microphone', store()),
  prepare,
  savingText: () => resolveRealtimeStopSaveNotificationKey(useConfigStore.getState().audioArchivePreset),
  // An empty device id is reported as null.
  describeSource: () => ({ input_device_id: chosenDevice() || null }),
})
