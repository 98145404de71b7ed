/*
 * Fetches page and settings code in three waves after mounting, so that later visits need not wait
 * for it. The first wave starts at 80 ms, the others at 320 and 520 ms and then through
 * runWhenIdle. Page loads go through the same cached loaders that the lazy components use.
 */
import { loadSettingPage } from '@renderer/features/settings/load-setting-page'
import { loadAllSettingPanels } from '@renderer/features/settings/setting-menus'
import { runWhenIdle } from '@renderer/utils/idle'
import { useEffect } from 'react'
import { findPage, LATER_PREFETCH_ROUTES, PREFETCH_ROUTES } from './pages'

const PAGES_DELAY_MS = 80
const LATER_PAGES_DELAY_MS = 320
const SETTINGS_DELAY_MS = 520
const IDLE_TIMEOUT_MS = 1000

interface Connection {
  saveData?: boolean
  effectiveType?: string
}

function shouldPrefetch(): boolean {
  const { connection } = navigator as { connection?: Connection }
  // Where the browser offers no connection data, the type falls back to an empty string, which is
  // not in the list, so prefetching goes ahead.
  return !connection?.saveData && !['slow-2g', '2g'].includes(connection?.effectiveType ?? '')
}

/** A loader that fails here tries again when its page is needed. */
function prefetchPages(paths: readonly string[]): void {
  // allSettled absorbs rejections, so a failed prefetch causes no unhandled rejection.
  if (shouldPrefetch()) void Promise.allSettled(paths.map((path) => findPage(path)?.load()))
}

function prefetchLaterPages(): void {
  runWhenIdle(() => prefetchPages(LATER_PREFETCH_ROUTES), IDLE_TIMEOUT_MS)
}

function preloadSettings(): void {
  runWhenIdle(() => void Promise.allSettled([loadSettingPage(), loadAllSettingPanels()]), IDLE_TIMEOUT_MS)
}

/** Fetches the code that the user is likely to need next. */
export function useIdlePreload(): void {
  useEffect(() => {
    const timers = [
      setTimeout(() => prefetchPages(PREFETCH_ROUTES), PAGES_DELAY_MS),
      setTimeout(prefetchLaterPages, LATER_PAGES_DELAY_MS),
      setTimeout(preloadSettings, SETTINGS_DELAY_MS),
    ]
    return () => timers.forEach(clearTimeout)
  }, [])
}
