/*
 * Checks the microphone permission, lets the device store read its list anew, and shows a warning
 * if the store answers with a notification. Failures of these steps are caught here, so callers
 * need not handle them.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { useDeviceStore } from '@renderer/store/devices.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { serializeErrorForLog } from '@shared/log/errors'
import { OBS_LOGGER } from './log'

/**
 * The keys must match the `type` of the notification that `init` answers with, as it is used
 * directly to look up the text.
 */
const WARNINGS = {
  'fallback-to-default': I18nKey.warning.microphoneDeviceDisconnectedFallback,
  'disable-microphone': I18nKey.warning.microphoneDeviceDisconnectedDisabled,
}

/** Lists the microphones anew, if we may: otherwise they have no ids, and the saved choice would seem to have gone. */
export async function refreshMicrophones(source: string): Promise<void> {
  try {
    if (!(await ipcAction.recording.checkMicrophonePermission(source))) return
    const notification = await useDeviceStore.getState().actions.init()
    if (notification) sendWarning(WARNINGS[notification.type])
  } catch (error) {
    // Outside a packaged app the failure is dropped without a log entry.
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
