import { useMicrophoneRouting } from '@renderer/features/recording/microphone/use-microphone-routing'
import type { AppRecorder } from '@renderer/features/recording/recorder/app-recorder'
import { useDevicesActionsSelector, useDevicesDataSelector } from '@renderer/store/devices.store'
import type { LiveScope } from '@shared/types/live-scope'

interface SessionMicrophone {
  scope: LiveScope
  /** A session is live. */
  active: boolean
  /** Who captures the sound. */
  audioPath?: string
  recorderApp: AppRecorder
}

/** Has a session hear the chosen microphone exactly while that is on. */
export function useSessionMicrophone(session: SessionMicrophone): void {
  const { isCloseMicrophone, inputDevice } = useDevicesDataSelector()
  const { getCurrentDeviceId } = useDevicesActionsSelector()
  useMicrophoneRouting({ ...session, isCloseMicrophone, inputDevice, getCurrentDeviceId })
}
