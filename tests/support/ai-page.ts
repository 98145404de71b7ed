import { createDispatcher } from '@main/ipc/dispatcher'
import { dbHandler, IPC } from '@main/ipc/registry'
import { initConfig } from '@renderer/config/config'
import { TEST_CONFIG } from '@renderer/testing/bridge'
import type { AppConfig } from '@shared/types/config'
import { Windows } from '@shared/types/windows'
import { openMemoryWindow } from './memory-windows'

/**
 * Ties the code of a page to the real main process of the same test, which must have replaced `@platform` with the
 * desktop in memory. Answers the page's window, whose `sender.end` plays a reload.
 */
export async function openAiPage(config: Partial<AppConfig> = {}) {
  const window = openMemoryWindow(Windows.MainWindow)
  const listeners = new Map<string, Set<(...payload: unknown[]) => void>>()
  const { page } = window
  const keep = page.send
  page.send = (channel, ...args) => {
    keep(channel, ...args)
    for (const listener of listeners.get(channel) ?? []) listener(...args)
  }
  const action = createDispatcher({ registry: IPC, eventPrefix: 'ipc.', refusal: 'Invalid action' })
  const database = createDispatcher({ registry: dbHandler, eventPrefix: 'ipc.db.', refusal: 'Invalid DB operation' })
  const bridge = {
    api: {
      action: (path: string, ...args: unknown[]) => action(window.sender, path, ...structuredClone(args)),
      database: (path: string, ...args: unknown[]) => database(window.sender, path, ...structuredClone(args)),
      config: async () => ({ ...TEST_CONFIG, ...config }),
    },
    shellBridge: {
      send: () => {},
      on(channel: string, listener: (...payload: unknown[]) => void) {
        const heard = listeners.get(channel) ?? new Set()
        listeners.set(channel, heard.add(listener))
        return () => heard.delete(listener)
      },
    },
  }
  // Node.js itself brings one since version 21, but it tells nothing of the network.
  if (globalThis.navigator?.onLine === undefined) {
    Object.defineProperty(globalThis, 'navigator', { value: { onLine: true }, configurable: true })
  }
  Object.assign(globalThis, { window: Object.assign(globalThis.window ?? {}, bridge) })
  Object.assign(await initConfig(), TEST_CONFIG, config)
  return window
}
