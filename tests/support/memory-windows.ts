import { getWindowInstance, setWindowReference } from '@main/core/events/open-windows'
import { type MemoryWindow, windows } from '@platform/testing'
import type { Windows } from '@shared/types/windows'

// For tests that have replaced `@platform` with the desktop in memory.

export function openMemoryWindow(id: Windows): MemoryWindow {
  const window = windows.create()
  setWindowReference(id, window)
  return window
}

export const memoryWindow = (id: Windows) => getWindowInstance(id) as MemoryWindow

export function destroyAllWindows(): void {
  for (const window of windows.getAll()) window.destroy()
}

/** The first argument of every event that the window's page got on the channel. */
export function receivedOn(window: MemoryWindow, channel: string): unknown[] {
  return window.page.received.filter(([name]) => name === channel).map(([, payload]) => payload)
}
