import { ErrorBoundary } from '@renderer/components/layout/error-boundary'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { MainWindowLayout } from '@renderer/windows/main/layout/main-window-layout'
import { Redirect, useLocation } from 'wouter'
import { FallbackRender, onError } from './error-screen'
import { findPage } from './pages'

/** An address that names no page, such as that of the window's own file, leads home. */
export function Router() {
  const [location] = useLocation()
  const page = findPage(location)
  return (
    <ErrorBoundary fallback={(error) => <FallbackRender error={error} />} onError={onError}>
      {!page && <Redirect to={ROUTER_PATH.Home} replace />}
      <MainWindowLayout currentPath={page?.path ?? ROUTER_PATH.Home} />
    </ErrorBoundary>
  )
}
