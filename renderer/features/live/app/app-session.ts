/*
 * Sets up the one session that captures a program or screen, by giving PageSession the recorder,
 * the checks before a start and access to the store. Settings and the selected window are read
 * through getState at the moment of each call, so this works outside React and a changed setting
 * counts from the next call on. The same save mode decides the file description, the recorder
 * options and the saving text.
 */
import {
  clampRealtimeAppVideoFrameRate,
  REALTIME_APP_SAVE_MODES,
  REALTIME_MEDIA_RECORDER_TIMESLICE_MS,
  resolveRealtimeAppSaveMode,
  resolveRealtimeStopSaveNotificationKey,
} from '@renderer/config/recording'
import { chooseLiveEngine } from '@renderer/features/live/session/engines'
import { PageSession } from '@renderer/features/live/session/page-session'
import { confirmDualAudioCapture } from '@renderer/features/recording/checks/dual-audio-notice'
import { validateRecordingStorageBeforeStart } from '@renderer/features/recording/checks/storage-check'
import { chosenMicrophone } from '@renderer/features/recording/microphone/chosen-microphone'
import { AppRecorder, getRecorderStartFailureI18nKey } from '@renderer/features/recording/recorder/app-recorder'
import { useConfigStore } from '@renderer/store/config.store'
import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { RecordingMode } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { checkSource } from './check-source'

/**
 * One recorder for the whole module. useAppSession hands this same instance to the microphone
 * hook, so a second one would not be the one that records.
 */
export const appRecorder = new AppRecorder()

const store = () => useRealtimeAppStore.getState()

const saveMode = () => resolveRealtimeAppSaveMode(useConfigStore.getState().realtimeAppSaveMode)
const isFilming = () => saveMode() === REALTIME_APP_SAVE_MODES.AudioAndVideo
const frameRate = () => clampRealtimeAppVideoFrameRate(useConfigStore.getState().realtimeAppVideoFrameRate)

/**
 * The frame rate goes along only with a film. It comes from the same function as the recorder's
 * frameRateOverride, which keeps the description and the capture in step.
 */
function describeFile(): SaveInfo {
  const recovery = { scene: 'realtime-app' } as const
  if (!isFilming()) return AppRecorder.generateSaveAudioFileInfo(recovery)
  return { ...AppRecorder.generateSaveVideoFileInfo(recovery), frameRate: frameRate() }
}

/**
 * Each check may talk to the user, so they run one after another and the first refusal ends the
 * start with undefined. Storage comes last because it needs the finished description. The retry
 * names appSession before its declaration, which is fine as it runs only later.
 */
async function prepare(): Promise<SaveInfo | undefined> {
  if (!(await checkSource(() => appSession.start()))) return undefined
  if (!(await confirmDualAudioCapture(chosenMicrophone()))) return undefined
  const saveInfo = { ...describeFile(), microphone: chosenMicrophone() }
  return (await validateRecordingStorageBeforeStart(saveInfo)) ? saveInfo : undefined
}

/** Listens to one program or screen, and to the microphone while that is on. A film is kept if the settings say so. */
export const appSession: PageSession = new PageSession({
  scope: 'app',
  recorder: appRecorder,
  startRecorder: (events) =>
    appRecorder.start(events, {
      micDeviceId: chosenMicrophone(),
      timesliceMs: REALTIME_MEDIA_RECORDER_TIMESLICE_MS.app,
      ...(isFilming()
        ? {
            recordingMode: RecordingMode.Video,
            frameRateOverride: frameRate(),
            videoCodecProfile: 'realtime-vp9-first',
          }
        : { recordingMode: RecordingMode.Audio }),
    }),
  explainRecorderFailure: getRecorderStartFailureI18nKey,
  // Inside the method, store() still means the module's function, as a method's name is not in
  // scope in its own body. resetSession is wrapped so that a reset from the session keeps the list
  // of sources.
  store() {
    const { resetSession, ...actions } = store().actions
    return { ...actions, resetSession: () => resetSession({ preserveSourceList: true }) }
  },
  chooseEngine: () => chooseLiveEngine('app', store()),
  prepare,
  savingText: () => resolveRealtimeStopSaveNotificationKey(useConfigStore.getState().audioArchivePreset, saveMode()),
  describeSource: () => ({ window_id: store().selectedWindow?.id ?? null }),
})
