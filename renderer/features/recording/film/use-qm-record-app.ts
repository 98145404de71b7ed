/*
 * Ties one AppRecording to a dialog and turns its callbacks into React state: the level, the
 * preview stream and the active recording. The active recording's path then decides who supplies
 * the microphone level and where the chosen microphone is sent. Control goes the other way through
 * the returned handlers, while an IPC message tells the recording when the engine has ended it.
 */
import { useNotification } from '@renderer/components/notification/use-notification'
import { resolveRealtimeStopSaveNotificationKey } from '@renderer/config/recording'
import { useListenIPC } from '@renderer/ipc/listen'
import { useDevicesActionsSelector, useDevicesDataSelector } from '@renderer/store/devices.store'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import type { ActiveRecording } from '@shared/types/recording'
import { useEffect, useState } from 'react'
import { confirmDualAudioCapture } from '../checks/dual-audio-notice'
import { useCaptureEngineVolume } from '../microphone/capture-engine-volume'
import { isCaptureEnginePath, useMicrophoneRouting } from '../microphone/use-microphone-routing'
import { AppRecording } from './app-recording'

const { title, success, failed } = I18nKey.notification.saveRecording
const SAVING = { title, success, failed, start: resolveRealtimeStopSaveNotificationKey('balanced', 'audio-and-video') }

/** The one recording of a dialog. It ends, and is saved, when the dialog goes. */
export function useQmRecordApp({ enabled }: { enabled: boolean }) {
  const notice = useNotification(SAVING)
  const [level, setLevel] = useState(0)
  const [preview, setPreview] = useState<MediaStream | null>(null)
  const [active, setActive] = useState<ActiveRecording | null>(null)
  // State with an initializer keeps the same AppRecording for all renders. The callbacks it holds
  // are those of the first render, which suits the setters because React never replaces them.
  const [recording] = useState(
    () =>
      new AppRecording({
        notice,
        confirmMicrophone: confirmDualAudioCapture,
        onLevel: setLevel,
        onPreview: setPreview,
        onActive: setActive,
      }),
  )

  const { isCloseMicrophone, inputDevice } = useDevicesDataSelector()
  const { getCurrentDeviceId } = useDevicesActionsSelector()
  // With no active recording the path is undefined, so this is false and the volume comes from
  // `level`.
  const isNative = isCaptureEnginePath(active?.recordPath)
  useMicrophoneRouting({
    active: active !== null,
    audioPath: active?.recordPath,
    isCloseMicrophone,
    getCurrentDeviceId,
    inputDevice,
    recorderApp: recording.recorder,
    scope: 'app',
  })
  const native = useCaptureEngineVolume({ enabled: isNative, scope: 'app' })

  useListenIPC(IpcMainSendType.RecordingNativeStateChanged, (end) => recording.endedByEngine(end))
  useEffect(() => {
    if (!enabled) return
    // Runs when `enabled` turns false as well as on unmount, so a dialog that closes but stays
    // mounted still leaves its recording.
    return () => recording.leave()
  }, [enabled, recording])

  return {
    preview,
    volume: isNative ? native.volume : level,
    onRecord: () => recording.record(),
    onPause: () => recording.pause(),
    onResume: () => recording.resume(),
    onStop: (isCancel = false) => (isCancel ? recording.cancel() : recording.stop()),
  }
}
