import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { refreshMicrophones } from '@renderer/services/refresh-microphones'
import { useDeviceStore } from '@renderer/store/devices.store'

/** The device to listen to, or none while the user has the microphone switched off. */
export function chosenMicrophone(): string | undefined {
  const { isCloseMicrophone, actions } = useDeviceStore.getState()
  return (!isCloseMicrophone && actions.getCurrentDeviceId()) || undefined
}

/** For a recording of nothing else, which takes it also while it is switched off. Empty when there is none. */
export async function findMicrophone(): Promise<string> {
  const { getCurrentDeviceId } = useDeviceStore.getState().actions
  // After the very first start, their list may still be on its way.
  if (!getCurrentDeviceId()) await refreshMicrophones(PERMISSION_DEBUG_SOURCE.microphoneRecording)
  return getCurrentDeviceId()
}
