import { useEffect } from 'react'
import { findPage, PREFETCH_ROUTES } from './pages'

const PAGES_DELAY_MS = 80

interface Connection {
  saveData?: boolean
  effectiveType?: string
}

function shouldPrefetch(): boolean {
  const { connection } = navigator as { connection?: Connection }
  return !connection?.saveData && !['slow-2g', '2g'].includes(connection?.effectiveType ?? '')
}

/** A loader that fails here tries again when its page is needed. */
function prefetchPages(): void {
  if (shouldPrefetch()) void Promise.allSettled(PREFETCH_ROUTES.map((path) => findPage(path)?.load()))
}

/** Fetches the code that the user is likely to need next. */
export function useIdlePreload(): void {
  useEffect(() => {
    const timers = [setTimeout(prefetchPages, PAGES_DELAY_MS)]
    return () => timers.forEach(clearTimeout)
  }, [])
}
