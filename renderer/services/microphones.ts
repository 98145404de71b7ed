import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'
import { runtimePlatformFlags } from '@shared/runtime-platform'

export const MICROPHONE_DEVICE_VALUES = { FOLLOW_SYSTEM: 'follow-system' } as const
/** The browser's name for whatever the system prefers. */
export const BROWSER_DEFAULT = 'default'
export const VIRTUAL_MICROPHONE_KEYS = ['Virtual', '虚拟']

export interface InputDevice {
  /** Empty for the entry that follows the system; screens name that one themselves. */
  label: string
  value: string
  default: boolean
  isVirtual: boolean
  isFollowSystem?: boolean
  /** The system gives nothing but silence of it. */
  isMuted?: boolean
}

export type MicrophoneNotification =
  | { type: 'fallback-to-default'; previousDeviceLabel: string; nextDeviceLabel: string }
  | { type: 'disable-microphone'; previousDeviceLabel: string }

export interface MicrophoneChoice {
  inputDevices: InputDevice[]
  /** The value of the chosen entry; empty when there is none. */
  inputDevice: string
  isCloseMicrophone: boolean
  /** It is off because there was none, and not by the user. */
  isOffUntilFound?: boolean
  /** The chosen one, while it is unplugged and another has taken its place. */
  missedDevice: string
}

/** Browsers end the label of USB hardware with its vendor and product, as in " (046d:0825)". */
const HARDWARE_SUFFIX = / \(\w+:\w+\)$/

export const withoutHardwareSuffix = (label: string): string => label.replace(HARDWARE_SUFFIX, '')

export function isVirtualCheck(label: string, { isMacPlatform, isWindowsPlatform } = runtimePlatformFlags): boolean {
  const hasKeyword = VIRTUAL_MICROPHONE_KEYS.some((key) => label.toLowerCase().includes(key.toLowerCase()))
  // Linux names no vendors, so there a missing suffix says nothing.
  return hasKeyword || ((isMacPlatform || isWindowsPlatform) && !HARDWARE_SUFFIX.test(label))
}

let lastLoggedList = ''

function logWhenChanged(devices: InputDevice[]): void {
  const list = JSON.stringify(devices)
  if (list === lastLoggedList) return
  lastLoggedList = list
  OBS_LOGGER.info({
    event: 'devices.microphone.list',
    message: 'Microphone devices updated',
    context: { count: devices.length },
    extra: { devices },
  })
}

async function getMicrophoneDevicesByBrowser(): Promise<InputDevice[]> {
  const devices: InputDevice[] = []
  let defaultGroupId = ''
  for (const { kind, deviceId, groupId, label } of await navigator.mediaDevices.enumerateDevices()) {
    if (kind !== 'audioinput' || deviceId === 'communications') continue
    if (deviceId === BROWSER_DEFAULT) {
      defaultGroupId = groupId
      continue
    }
    const name = label || deviceId
    devices.push({
      label: withoutHardwareSuffix(name),
      value: deviceId,
      default: groupId === defaultGroupId,
      isVirtual: isVirtualCheck(name),
    })
  }
  return devices
}

/** Nothing when another program does not capture here, or cannot say. */
async function getMicrophoneDevicesByCaptureEngine(): Promise<InputDevice[] | undefined> {
  try {
    if (!(await ipcAction.captureEngine.shouldUseCaptureEngine())) return undefined
    const devices = await ipcAction.captureEngine.getMicrophoneDevices()
    return devices.map(({ uid, name, isDefault, isMuted }) => ({
      label: name,
      value: uid,
      default: isDefault,
      isVirtual: false,
      isMuted,
    }))
  } catch (error) {
    const event = 'devices.microphone.capture-engine.fallback'
    OBS_LOGGER.warn({ event, message: `The window lists the microphones itself: ${tryGetErrorMessage(error)}` })
    return undefined
  }
}

/** The entry that follows the system, then the microphones in the system's order. */
export async function getMicrophoneDevices(): Promise<InputDevice[]> {
  const followSystem = {
    label: '',
    value: MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM,
    default: false,
    isVirtual: false,
    isFollowSystem: true,
  }
  const microphones = (await getMicrophoneDevicesByCaptureEngine()) ?? (await getMicrophoneDevicesByBrowser())
  const devices = [followSystem, ...microphones]
  logWhenChanged(devices)
  return devices
}

/** Carries a choice over to a new list. When the chosen microphone has gone, says what was done about it. */
export function reconcileInputDevices(
  current: MicrophoneChoice,
  inputDevices: InputDevice[],
): MicrophoneChoice & { notification: MicrophoneNotification | null } {
  const { inputDevice, isCloseMicrophone, isOffUntilFound, missedDevice } = current
  // A headset that is plugged in again is heard again.
  const isStillOff = isCloseMicrophone && !isOffUntilFound
  if (missedDevice && inputDevices.some(({ value }) => value === missedDevice)) {
    const back = { inputDevice: missedDevice, missedDevice: '', isCloseMicrophone: isStillOff, isOffUntilFound: false }
    return { inputDevices, ...back, notification: null }
  }
  const isChosen = ({ value }: InputDevice) => value === inputDevice
  const microphones = inputDevices.filter((device) => !device.isFollowSystem)
  if (inputDevice === MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM || (inputDevice && inputDevices.some(isChosen))) {
    // Following the system can be chosen while there is none.
    const found = microphones.length > 0 && { isCloseMicrophone: isStillOff, isOffUntilFound: false }
    return { ...current, inputDevices, ...found, notification: null }
  }

  const preferred = microphones.find((device) => device.default) ?? microphones[0]
  const next = {
    inputDevices,
    inputDevice: preferred?.value ?? '',
    missedDevice: missedDevice || inputDevice,
    isCloseMicrophone: !preferred || isStillOff,
    isOffUntilFound: !preferred && (isOffUntilFound || !isCloseMicrophone),
  }
  if (!inputDevice) return { ...next, notification: null }

  const previousDeviceLabel = current.inputDevices.find(isChosen)?.label ?? inputDevice
  // The browser and the capture engine each have ids of their own, and either may have made the list.
  const [namesake, ...others] = microphones.filter(({ label }) => label === previousDeviceLabel)
  if (namesake && others.length === 0) {
    return { ...current, inputDevices, inputDevice: namesake.value, notification: null }
  }
  return {
    ...next,
    notification: preferred
      ? { type: 'fallback-to-default', previousDeviceLabel, nextDeviceLabel: preferred.label }
      : { type: 'disable-microphone', previousDeviceLabel },
  }
}
