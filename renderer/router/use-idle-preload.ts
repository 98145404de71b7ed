/*
 * Fetches code ahead of its use after the calling component has mounted: first the pages of
 * PREFETCH_ROUTES, then the settings page and its panels. Both timers start at the same moment,
 * and unmounting clears those that have not fired.
 */
import { runWhenIdle } from '@renderer/utils/idle'
import { loadSettingPage } from '@renderer/windows/settings/load-setting-page'
import { loadAllSettingPanels } from '@renderer/windows/settings/setting-menus'
import { useEffect } from 'react'
import { findPage, PREFETCH_ROUTES } from './pages'

const PAGES_DELAY_MS = 80
const SETTINGS_DELAY_MS = 520
const IDLE_TIMEOUT_MS = 1000

interface Connection {
  saveData?: boolean
  effectiveType?: string
}

/**
 * Says no when the user saves data or the connection is as slow as 2G. Where the browser tells
 * nothing of the connection, the type counts as an empty string and the answer is yes.
 */
function shouldPrefetch(): boolean {
  const { connection } = navigator as { connection?: Connection }
  return !connection?.saveData && !['slow-2g', '2g'].includes(connection?.effectiveType ?? '')
}

/** A loader that fails here tries again when its page is needed. */
function prefetchPages(): void {
  if (shouldPrefetch()) void Promise.allSettled(PREFETCH_ROUTES.map((path) => findPage(path)?.load()))
}

function preloadSettings(): void {
  // A loader that rejects does not stop the other, and leaves no unhandled rejection.
  runWhenIdle(() => void Promise.allSettled([loadSettingPage(), loadAllSettingPanels()]), IDLE_TIMEOUT_MS)
}

/** Fetches the code that the user is likely to need next. */
export function useIdlePreload(): void {
  useEffect(() => {
    const timers = [setTimeout(prefetchPages, PAGES_DELAY_MS), setTimeout(preloadSettings, SETTINGS_DELAY_MS)]
    return () => timers.forEach(clearTimeout)
  }, [])
}
