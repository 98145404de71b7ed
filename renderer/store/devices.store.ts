import type { ipcAction } from '@renderer/ipc/action'
import {
  BROWSER_DEFAULT,
  getMicrophoneDevices,
  MICROPHONE_DEVICE_VALUES,
  type MicrophoneChoice,
  type MicrophoneNotification,
  reconcileInputDevices,
} from '@renderer/services/microphones'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

export const MAX_TASK_THREADS = 4

export type SystemInfo = Awaited<ReturnType<typeof ipcAction.utils.getSystemInfo>>

interface DeviceStore extends MicrophoneChoice {
  systemInfo: SystemInfo | null
  /** The most that one transcription may use. */
  threads: number
  actions: {
    /** Lists the microphones anew; answers what was done when the chosen one has gone. */
    init(): Promise<MicrophoneNotification | null>
    setSystemInfo(systemInfo: SystemInfo): void
    /** A value that is not in the list is ignored. */
    setAudioDevice(value: string): void
    closeMicrophone(isClosed: boolean): void
    /** The device to open, unless the microphone is switched off. */
    getCurrentDeviceId(): string
    /** Of that device. */
    isMuted(): boolean
  }
}

export const resolveDefaultTaskThreads = (processorCount: number): number => (processorCount >= 4 ? 2 : 1)

const isDeviceList = (saved: unknown) =>
  Array.isArray(saved) &&
  saved.every((entry) => isRecord(entry) && typeof entry.value === 'string' && typeof entry.label === 'string')

export const useDeviceStore = create<DeviceStore>()(
  persist(
    (set, get): DeviceStore => ({
      inputDevices: [],
      inputDevice: '',
      missedDevice: '',
      systemInfo: null,
      threads: MAX_TASK_THREADS,
      isCloseMicrophone: false,
      // Only what is listed here survives a restart.
      isOffUntilFound: false,
      actions: {
        async init() {
          const devices = await getMicrophoneDevices()
          // Read only now: the user may have chosen a microphone while the list was being made.
          const { notification, ...choice } = reconcileInputDevices(get(), devices)
          set(choice)
          return notification
        },
        setSystemInfo: (systemInfo) => set({ systemInfo, threads: Math.min(systemInfo.cpu.cores, MAX_TASK_THREADS) }),
        setAudioDevice(value) {
          if (get().inputDevices.some((device) => device.value === value)) set({ inputDevice: value, missedDevice: '' })
        },
        closeMicrophone: (isCloseMicrophone) => set({ isCloseMicrophone, isOffUntilFound: false }),
        getCurrentDeviceId() {
          const { inputDevice, inputDevices } = get()
          if (inputDevice !== MICROPHONE_DEVICE_VALUES.FOLLOW_SYSTEM) return inputDevice
          const microphones = inputDevices.filter((device) => !device.isFollowSystem)
          // On Linux the browser marks none as the default one, though it has one.
          return microphones.find((device) => device.default)?.value ?? (microphones[0] && BROWSER_DEFAULT) ?? ''
        },
        isMuted() {
          const { inputDevices, actions } = get()
          const current = actions.getCurrentDeviceId()
          return inputDevices.some(({ value, isMuted }) => value === current && isMuted)
        },
      },
    }),
    savedAs<DeviceStore>('device-storage', {
      checks: { inputDevices: isDeviceList, systemInfo: (saved) => isRecord(saved) && isRecord(saved.cpu) },
    }),
  ),
)

export const useDevicesDataSelector = () => useDeviceStore(useShallow(({ actions, ...data }) => data))
export const useDevicesActionsSelector = () => useDeviceStore((store) => store.actions)
