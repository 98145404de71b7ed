import { getMainWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { ipc } from '@platform'
import { IpcMainSendType } from '@shared/types/ipc'

/** A page that hangs or has crashed must not keep the user from leaving. */
export const PENDING_SAVES_TIMEOUT_MS = 5000

/** Has the main window store what was typed last, and settles when it has, or is gone. */
export function awaitPendingSaves(): Promise<void> {
  const window = getMainWindow()
  if (!window) return Promise.resolve()
  return new Promise((resolve) => {
    const finish = () => {
      stopListening()
      clearTimeout(timer)
      resolve()
    }
    const stopListening = ipc.on(IpcMainSendType.PendingSavesResponse, (sender) => {
      if (sender.window === window) finish()
    })
    const timer = setTimeout(() => {
      OBS_LOGGER.warn({ event: 'app.pending-saves', message: 'The main window did not confirm its last saves' })
      finish()
    }, PENDING_SAVES_TIMEOUT_MS)
    window.once('closed', finish)
    window.page.send(IpcMainSendType.PendingSavesRequest)
  })
}
