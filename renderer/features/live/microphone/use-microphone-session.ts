import { useMicrophoneRouting } from '@renderer/features/recording/microphone/use-microphone-routing'
import { useDevicesActionsSelector, useDevicesDataSelector } from '@renderer/store/devices.store'
import { isLiveStatus } from '@renderer/store/live/live-fields'
import { useRealtimeMicrophoneData } from '@renderer/store/live/microphone.store'
import { usePageSession } from '../session/use-page-session'
import { microphoneRecorder, microphoneSession } from './microphone-session'

const recorderApp = {
  switchMicrophone: (deviceId?: string) => deviceId && microphoneRecorder.switchDevice(deviceId),
}

/** For the microphone's dialog, which stays open as long as its session runs. */
export function useMicrophoneSession(): void {
  const { runningInfo, isAsrModel } = useRealtimeMicrophoneData()
  const { status, audioPath, isStarting } = runningInfo
  const { inputDevice } = useDevicesDataSelector()
  const { getCurrentDeviceId } = useDevicesActionsSelector()
  usePageSession(microphoneSession, { status, audioPath, isStarting, isAsrModel })
  useMicrophoneRouting({
    scope: 'microphone',
    active: isLiveStatus(status),
    audioPath,
    inputDevice,
    getCurrentDeviceId,
    // The switch that silences it in other recordings doesn't count where it is all that is heard.
    isCloseMicrophone: !getCurrentDeviceId(),
    recorderApp,
  })
}
