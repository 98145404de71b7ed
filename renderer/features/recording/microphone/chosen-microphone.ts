import { useDeviceStore } from '@renderer/store/devices.store'

/** The device to listen to, or none while the user has the microphone switched off. */
export function chosenMicrophone(): string | undefined {
  const { isCloseMicrophone, actions } = useDeviceStore.getState()
  return (!isCloseMicrophone && actions.getCurrentDeviceId()) || undefined
}
