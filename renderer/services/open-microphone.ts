import { useDeviceStore } from '@renderer/store/devices.store'
import { withoutHardwareSuffix } from './microphones'

/** The browser's id of a listed microphone. The list may come from the capture engine, whose ids are the system's. */
async function findBrowserId(device: string): Promise<string | undefined> {
  const inputs = (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'audioinput')
  const known = inputs.find(({ deviceId }) => deviceId === device)
  if (known) return known.deviceId
  const { inputDevices } = useDeviceStore.getState()
  const name = inputDevices.find(({ value }) => value === device)?.label
  if (!name) return undefined
  // Two of one make are called the same, and listed in the same order.
  const position = inputDevices.filter(({ label }) => label === name).findIndex(({ value }) => value === device)
  return inputs.filter(({ label }) => withoutHardwareSuffix(label) === name)[position]?.deviceId
}

/** Opens the given entry of the microphone list, or the system's default when that one has gone. */
export async function openMicrophone(device: string, constraints: MediaTrackConstraints): Promise<MediaStream> {
  const browserId = await findBrowserId(device)
  // A plain id would be no more than a wish, and the default microphone is opened instead.
  const choice = browserId ? { deviceId: { exact: browserId } } : {}
  return navigator.mediaDevices.getUserMedia({ audio: { ...constraints, ...choice }, video: false })
}
