import { OBS_LOGGER } from '@renderer/services/log'

export const MICROPHONE_DEVICE_VALUES = { FOLLOW_SYSTEM: 'follow-system' } as const
export const VIRTUAL_MICROPHONE_KEYS = ['Virtual', '虚拟']

export interface InputDevice {
  /** Empty for the entry that follows the system; screens name that one themselves. */
  label: string
  value: string
  default: boolean
  isVirtual: boolean
  isFollowSystem?: boolean
}

export type MicrophoneNotification =
  | { type: 'fallback-to-default'; previousDeviceLabel: string; nextDeviceLabel: string }
  | { type: 'disable-microphone'; previousDeviceLabel: string }

export interface MicrophoneChoice {
  inputDevices: InputDevice[]
  /** The value of the chosen entry; empty when there is none. */
  inputDevice: string
  isCloseMicrophone: boolean
}

/** Browsers end the label of USB hardware with its vendor and product, as in " (046d:0825)". */
const HARDWARE_SUFFIX = / \(\w+:\w+\)$/

export function isVirtualCheck(label: string): boolean {
  const hasKeyword = VIRTUAL_MICROPHONE_KEYS.some((key) => label.toLowerCase().includes(key.toLowerCase()))
  return hasKeyword || !HARDWARE_SUFFIX.test(label)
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

/** The entry that follows the system, then the microphones in the system's order. */
export async function getMicrophoneDevices(): Promise<InputDevice[]> {
  const devices: InputDevice[] = [
    {
      label: '',
      value: MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM,
      default: false,
      isVirtual: false,
      isFollowSystem: true,
    },
  ]
  let defaultGroupId = ''
  for (const { kind, deviceId, groupId, label } of await navigator.mediaDevices.enumerateDevices()) {
    if (kind !== 'audioinput' || deviceId === 'communications') continue
    if (deviceId === 'default') {
      defaultGroupId = groupId
      continue
    }
    const name = label || deviceId
    devices.push({
      label: name.replace(HARDWARE_SUFFIX, ''),
      value: deviceId,
      default: groupId === defaultGroupId,
      isVirtual: isVirtualCheck(name),
    })
  }
  logWhenChanged(devices)
  return devices
}

/** Carries a choice over to a new list. When the chosen microphone has gone, says what was done about it. */
export function reconcileInputDevices(
  current: MicrophoneChoice,
  inputDevices: InputDevice[],
): MicrophoneChoice & { notification: MicrophoneNotification | null } {
  const { inputDevice, isCloseMicrophone } = current
  const isChosen = ({ value }: InputDevice) => value === inputDevice
  if (inputDevice === MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM || (inputDevice && inputDevices.some(isChosen))) {
    return { inputDevices, inputDevice, isCloseMicrophone, notification: null }
  }

  const microphones = inputDevices.filter((device) => !device.isFollowSystem)
  const preferred = microphones.find((device) => device.default) ?? microphones[0]
  const next = { inputDevices, inputDevice: preferred?.value ?? '', isCloseMicrophone: isCloseMicrophone || !preferred }
  if (!inputDevice) return { ...next, notification: null }

  const previousDeviceLabel = current.inputDevices.find(isChosen)?.label ?? inputDevice
  return {
    ...next,
    notification: preferred
      ? { type: 'fallback-to-default', previousDeviceLabel, nextDeviceLabel: preferred.label }
      : { type: 'disable-microphone', previousDeviceLabel },
  }
}
