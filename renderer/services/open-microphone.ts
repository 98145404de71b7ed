import { useDeviceStore } from '@renderer/store/devices.store'
import { MICROPHONE_DEVICE_VALUES, type MicrophoneChoice, withoutHardwareSuffix } from './microphones'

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

/**
 * A recording whose device has gone gets another one from the sound server: at worst what the speakers play, and the
 * browser tells nobody. Its track ends when no microphone is left to take over.
 */
function endWithLastMicrophone(stream: MediaStream): void {
  const hasAny = ({ inputDevices }: MicrophoneChoice) => inputDevices.some(({ isFollowSystem }) => !isFollowSystem)
  const stopWatching = useDeviceStore.subscribe((devices, before) => {
    const open = stream.getAudioTracks().filter(({ readyState }) => readyState === 'live')
    // A list that was never read is empty too.
    if (open.length > 0 && (hasAny(devices) || !hasAny(before))) return
    stopWatching()
    for (const track of open) {
      track.stop()
      track.dispatchEvent(new Event('ended'))
    }
  })
}

/** When the system prefers another microphone, the sound server takes recordings of the one before along to it. */
function watchForMove(device: string, stream: MediaStream, onMoved: () => void): void {
  const isDefault = () => useDeviceStore.getState().inputDevices.find(({ value }) => value === device)?.default
  let wasDefault = isDefault()
  const stopWatching = useDeviceStore.subscribe(({ inputDevice }) => {
    if (stream.getAudioTracks().every(({ readyState }) => readyState === 'ended')) return stopWatching()
    const isMoved = wasDefault && isDefault() === false
    wasDefault = isDefault()
    // Whoever has chosen to follow the system wants the other one.
    if (isMoved && inputDevice !== MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM) onMoved()
  })
}

/** A busy browser takes a quarter of a second to list its microphones, and whoever dictates is speaking by then. */
const foundIds = new Map<string, string>()

/**
 * Opens the given entry of the microphone list, or the system's default when that one has gone. After `onMoved` the stream
 * hears another one, and that entry must be opened again.
 */
export async function openMicrophone(
  device: string,
  constraints: MediaTrackConstraints,
  onMoved: () => void,
): Promise<MediaStream> {
  // A plain id would be no more than a wish, and the default microphone is opened instead.
  const open = (browserId?: string) => {
    const choice = browserId ? { deviceId: { exact: browserId } } : {}
    return navigator.mediaDevices.getUserMedia({ audio: { ...constraints, ...choice }, video: false })
  }
  const openAnew = async () => {
    const browserId = await findBrowserId(device)
    if (browserId) foundIds.set(device, browserId)
    return await open(browserId)
  }
  const known = foundIds.get(device)
  const stream = await (known ? open(known).catch(openAnew) : openAnew())
  endWithLastMicrophone(stream)
  watchForMove(device, stream, onMoved)
  return stream
}
