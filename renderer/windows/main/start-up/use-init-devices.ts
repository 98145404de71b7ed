/*
 * Fills the device store with the system information once per mount. It has the microphones read
 * again at mount, on the browser's devicechange event and on the main process's MicrophonesChanged
 * message.
 */
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { refreshMicrophones } from '@renderer/services/refresh-microphones'
import { useDeviceStore } from '@renderer/store/devices.store'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect } from 'react'

/**
 * Kept outside the hook so that adding and removing the listener use the same function; removal by
 * a different reference would do nothing.
 */
function onDeviceChange(): void {
  OBS_LOGGER.debug({ event: 'devices.change' })
  void refreshMicrophones(PERMISSION_DEBUG_SOURCE.useInitDevicesDeviceChange)
}

export function useInitDevices(): void {
  useEffect(() => {
    // A failed request leaves the store as it was; the empty handler keeps the rejection from
    // going unhandled.
    ipcAction.utils.getSystemInfo().then(useDeviceStore.getState().actions.setSystemInfo, () => {})
    void refreshMicrophones(PERMISSION_DEBUG_SOURCE.useInitDevicesStartup)
    navigator.mediaDevices?.addEventListener('devicechange', onDeviceChange)
    return () => navigator.mediaDevices?.removeEventListener('devicechange', onDeviceChange)
  }, [])
  useListenIPC(IpcMainSendType.MicrophonesChanged, onDeviceChange)
}
