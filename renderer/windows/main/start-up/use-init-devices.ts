import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { useDeviceStore } from '@renderer/store/devices.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { serializeErrorForLog } from '@shared/log/errors'
import { useEffect } from 'react'

const WARNINGS = {
  'fallback-to-default': I18nKey.warning.microphoneDeviceDisconnectedFallback,
  'disable-microphone': I18nKey.warning.microphoneDeviceDisconnectedDisabled,
}

/** Without the permission the devices have no ids, and the saved choice would seem to have gone. */
async function readMicrophones(source: string): Promise<void> {
  try {
    if (!(await ipcAction.recording.checkMicrophonePermission(source))) return
    const notification = await useDeviceStore.getState().actions.init()
    if (notification) sendWarning(WARNINGS[notification.type])
  } catch (error) {
    if (!CONFIG.isPacked) return
    OBS_LOGGER.error({
      event: 'devices.microphone.init',
      message: 'Failed to initialize input devices',
      extra: {
        error: JSON.stringify(serializeErrorForLog(error)),
        issue: 'access microphone list, have microphone access but failed',
      },
    })
  }
}

export function useInitDevices(): void {
  useEffect(() => {
    ipcAction.utils.getSystemInfo().then(useDeviceStore.getState().actions.setSystemInfo, () => {})
    void readMicrophones(PERMISSION_DEBUG_SOURCE.useInitDevicesStartup)

    const onDeviceChange = () => {
      OBS_LOGGER.debug({ event: 'devices.change' })
      void readMicrophones(PERMISSION_DEBUG_SOURCE.useInitDevicesDeviceChange)
    }
    navigator.mediaDevices?.addEventListener('devicechange', onDeviceChange)
    return () => navigator.mediaDevices?.removeEventListener('devicechange', onDeviceChange)
  }, [])
}
