/*
 * Mounts the hooks that serve the whole window and draws nothing itself. Most calls stand alone,
 * but the last three form a chain: the recovery check has to be over before the readiness check is
 * enabled, and the news may open only after both. This keeps the prompts of the start from
 * competing with each other.
 */
import { useShortcutDictationTextInput } from '@renderer/features/dictation/session/use-dictation-events'
import { useDownloadCenter } from '@renderer/features/downloads/center/use-download-center'
import { useStartupReadiness } from '@renderer/features/home/readiness/use-startup-readiness'
import { useLinkEvents } from '@renderer/features/link/use-link-events'
import { useRecoveryCheck } from '@renderer/features/recording/recovery/use-recovery-check'
import { useTaskRunning } from '@renderer/features/tasks/use-task-running'
import { useManualTranslationJobEvents } from '@renderer/features/translation/use-manual-translation-job-events'
import { useInitTranslationWorker } from '@renderer/features/translation/worker/follow-local-model'
import { useWhatsNew } from '@renderer/features/updater/use-whats-new'
import { useWatchIpcEvents } from '@renderer/features/watch/use-watch-ipc-events'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { useEffect } from 'react'
import { registerTrayRuntimeStateListener } from './menu/tray-runtime-state'
import { useMenuAction } from './menu/use-menu-action'
import { useGlobalWork } from './use-global-work'
import { usePeriodicTasks } from './use-periodic-tasks'

/** Work that goes on whatever page is shown. A component of its own, so that its news redraws no page. */
export function WindowWideWork() {
  useGlobalWork()
  useMenuAction()
  // Passed as the effect itself, so whatever it returns is what React takes as the cleanup. The
  // empty list registers it once per mount.
  useEffect(registerTrayRuntimeStateListener, [])
  useTaskRunning()
  useLinkEvents()
  useDownloadCenter()
  useInitTranslationWorker()
  useManualTranslationJobEvents()
  useShortcutDictationTextInput()
  useWatchIpcEvents()
  usePeriodicTasks()
  const isRecoveryOver = useRecoveryCheck()
  const { loading, missingPermissions } = useStartupReadiness({
    enabled: isRecoveryOver,
    source: PERMISSION_DEBUG_SOURCE.startupReadinessApp,
    autoOpenPermissionGuide: true,
  })
  // While loading is true, an empty list of missing permissions does not count. One missing
  // permission is enough to keep the news closed.
  useWhatsNew({ mayOpen: isRecoveryOver && !loading && missingPermissions.length === 0 })
  return null
}
