import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { session } from '@platform'
import { SOUND_SERVER_RETURNED } from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { captureEngineManager } from './capture-engine-manager'
import { getCaptureEngineRuntimePolicy } from './capture-path'

function renewSound(clients: unknown): void {
  session.renewSound(Array.isArray(clients) ? clients : []).catch((error) => {
    OBS_LOGGER.warn({ event: 'capture-engine.renew-sound', message: tryGetErrorMessage(error) })
  })
}

/** Nobody waits for the service: until it answers, the windows list the microphones by themselves. */
export function initCaptureEngine(): void {
  const policy = getCaptureEngineRuntimePolicy()
  const context = { ...policy }
  OBS_LOGGER.info({ event: 'capture-engine.runtime-policy', message: 'Capture engine runtime policy', context })
  if (!policy.enabled) return
  // The browser misses many such changes, as when a wireless headset runs out of power.
  captureEngineManager.onMicrophoneDevicesChanged(() => {
    syncDispatchAction.dispatch(IpcMainSendType.MicrophonesChanged)
  })
  captureEngineManager.on('engineEvent', (notice) => {
    if (notice.type === 'event' && notice.event.event === SOUND_SERVER_RETURNED)
      renewSound(notice.event.payload?.clients)
  })
  const start = () => captureEngineManager.start()
  // Right after a login the first answer may come too late. A second failure is in the log already.
  start()
    .catch(start)
    .catch(() => {})
}
