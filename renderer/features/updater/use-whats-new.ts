import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useWindowsStore } from '@renderer/store/windows.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useEffect } from 'react'

export function markVersionSeen(): Promise<void> {
  return ipcAction.welcome
    .markSeen()
    .catch((error) => OBS_LOGGER.warn({ event: 'whats_new.mark_seen', extra: { error: tryGetErrorMessage(error) } }))
}

/** Opens the release notes after an update, once the other start-up dialogs leave room for them. */
export function useWhatsNew({ mayOpen }: { mayOpen: boolean }): void {
  useEffect(() => {
    let isCurrent = true
    async function check() {
      const { updated, lastSeenVersion } = await ipcAction.welcome.getStatus()
      if (!isCurrent) return
      // The first run only notes its version. Without that, the first update could not be told from a first run.
      if (!lastSeenVersion) await markVersionSeen()
      else if (updated && mayOpen) useWindowsStore.getState().actions.setWhatsNewModal(true)
    }
    check().catch(() => {})
    return () => {
      isCurrent = false
    }
  }, [mayOpen])
}
