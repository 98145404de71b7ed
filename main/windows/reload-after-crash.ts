import type { DesktopWindow } from '@platform'

const RELOAD_AFTER_CRASH_MS = 1000

/** Until then the window shows the browser's crash page, on which a frameless one has no button to close it. */
export function reloadAfterCrash(window: DesktopWindow): void {
  setTimeout(() => window.isDestroyed() || window.page.reload(), RELOAD_AFTER_CRASH_MS)
}
