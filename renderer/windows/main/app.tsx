import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { PromptDialogProvider } from '@renderer/components/dialog/prompt-dialog-provider'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { TooltipProvider } from '@renderer/components/overlay/tooltip'
import { Router } from '@renderer/router/router'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { useDownloadCenter } from '@renderer/windows/downloads/center/use-download-center'
import { useStartupReadiness } from '@renderer/windows/home/readiness/use-startup-readiness'
import { useTaskRunning } from '@renderer/windows/tasks/use-task-running'
import { useWhatsNew } from '@renderer/windows/updater/use-whats-new'
import { useAppInitialization } from './start-up/use-app-initialization'
import { useGlobalWork } from './use-global-work'
import { usePeriodicTasks } from './use-periodic-tasks'

/** Until the critical stage has ended, the page's loading screen is all there is. */
export function AppWithInitialization() {
  const { isUIReady } = useAppInitialization()
  if (!isUIReady) return null
  return (
    <>
      <NotificationProvider />
      <TooltipProvider>
        <AlertDialogProvider>
          <PromptDialogProvider>
            <App />
          </PromptDialogProvider>
        </AlertDialogProvider>
      </TooltipProvider>
    </>
  )
}

function App() {
  return (
    <>
      <WindowWideWork />
      <Router />
    </>
  )
}

/** Work that goes on whatever page is shown. A component of its own, so that its news redraws no page. */
function WindowWideWork() {
  useGlobalWork()
  useTaskRunning()
  useDownloadCenter()
  usePeriodicTasks()
  const { loading, missingPermissions } = useStartupReadiness({
    source: PERMISSION_DEBUG_SOURCE.startupReadinessApp,
    autoOpenPermissionGuide: true,
  })
  useWhatsNew({ mayOpen: !loading && missingPermissions.length === 0 })
  return null
}
