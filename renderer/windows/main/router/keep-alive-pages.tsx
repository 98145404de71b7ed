/*
 * Draws every page mounted so far, each in its own section, and hides all but the current one. The
 * list of mounted paths is shared with the precreate manager, which adds pages ahead of their
 * visit. Each section has its own error boundary and Suspense, so a page that fails or is still
 * loading leaves the others alone.
 */
import { ErrorBoundary } from '@renderer/components/layout/error-boundary'
import { PageActivityProvider } from '@renderer/components/layout/page-activity'
import { Suspense, useEffect, useState } from 'react'
import { onError, PageFailure } from './error-screen'
import { OutletLoadingFallback } from './loading-fallbacks'
import { findPage, KEEP_ALIVE_ROUTES, PRECREATE_ROUTE_PRIORITY } from './pages'
import { useRoutePrecreateManager, withRoute } from './use-route-precreate-manager'

const drawFailure = (error: unknown) => (
  <div className="flex size-full">
    <PageFailure error={error} />
  </div>
)

/** A page is created once and then only hidden and shown, so that it keeps its state. */
export function KeepAlivePages({ currentPath }: { currentPath: string }) {
  const [mountedRoutes, setMountedRoutes] = useState([currentPath])
  useEffect(() => setMountedRoutes((routes) => withRoute(routes, currentPath)), [currentPath])
  useRoutePrecreateManager({
    currentPath,
    keepAliveRoutes: KEEP_ALIVE_ROUTES,
    priorityRoutes: PRECREATE_ROUTE_PRIORITY,
    mountedRoutes,
    setMountedRoutes,
  })

  // The effect above runs only after rendering, so the current path is added here as well;
  // otherwise a first visit would render once without its page.
  return withRoute(mountedRoutes, currentPath).map((path) => {
    const Page = findPage(path)?.Component
    return (
      <section key={path} data-keepalive-route={path} hidden={path !== currentPath} className="h-full">
        <PageActivityProvider active={path === currentPath}>
          <ErrorBoundary fallback={drawFailure} onError={onError}>
            <Suspense fallback={<OutletLoadingFallback />}>{Page && <Page />}</Suspense>
          </ErrorBoundary>
        </PageActivityProvider>
      </section>
    )
  })
}
