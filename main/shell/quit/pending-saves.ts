import { getMainWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { ipc } from '@platform'
import { IpcMainSendType } from '@shared/types/ipc'

/** A page that hangs or has crashed must not keep the user from leaving. */
export const PENDING_SAVES_TIMEOUT_MS = 5000
/** Looks are counted, not time: on a slow disk, each save holds this process up for seconds. */
const LOOK_EVERY_MS = 100

/** Has the main window store what was typed last, and settles when it has, or is gone. */
export function awaitPendingSaves(): Promise<void> {
  const window = getMainWindow()
  if (!window) return Promise.resolve()
  return new Promise((resolve) => {
    const finish = () => {
      stopListening()
      clearInterval(timer)
      resolve()
    }
    const stopListening = ipc.on(IpcMainSendType.PendingSavesResponse, (sender) => {
      if (sender.window === window) finish()
    })
    let waited = 0
    const timer = setInterval(() => {
      waited += LOOK_EVERY_MS
      if (waited < PENDING_SAVES_TIMEOUT_MS) return
      OBS_LOGGER.warn({ event: 'app.pending-saves', message: 'The main window did not confirm its last saves' })
      finish()
    }, LOOK_EVERY_MS)
    window.once('closed', finish)
    window.page.send(IpcMainSendType.PendingSavesRequest)
  })
}
