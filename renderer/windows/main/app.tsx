import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { PromptDialogProvider } from '@renderer/components/dialog/prompt-dialog-provider'
import { ErrorBoundary } from '@renderer/components/layout/error-boundary'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { TooltipProvider } from '@renderer/components/overlay/tooltip'
import { onError } from '@renderer/windows/main/router/error-screen'
import { Router } from '@renderer/windows/main/router/router'
import { lazy, Suspense } from 'react'
import { useAppInitialization } from './start-up/use-app-initialization'

const WindowWideWork = lazy(async () => ({ default: (await import('./window-wide-work')).WindowWideWork }))

/** Until the critical stage has ended, the page's loading screen is all there is, but for what that stage has to tell. */
export function AppWithInitialization() {
  const { isUIReady } = useAppInitialization()
  return (
    <>
      <NotificationProvider />
      {isUIReady && (
        <TooltipProvider>
          <AlertDialogProvider>
            <PromptDialogProvider>
              <App />
            </PromptDialogProvider>
          </AlertDialogProvider>
        </TooltipProvider>
      )}
    </>
  )
}

function App() {
  return (
    <>
      <Router />
      {/* Asked for after the first page, which shows without it. */}
      <ErrorBoundary fallback={() => null} onError={onError}>
        <Suspense>
          <WindowWideWork />
        </Suspense>
      </ErrorBoundary>
    </>
  )
}
