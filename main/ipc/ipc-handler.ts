/*
 * Gives each request channel in the table its own dispatcher, with its own registry, event prefix
 * and refusal text. The configuration request belongs to no registry, so it gets a handler of its
 * own, observed under a fixed event name.
 */
import { configForPages } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { observeOperation } from '@main/core/observe'
import { ipc } from '@platform'
import { IpcMainHandleType } from '@shared/types/ipc'
import { createDispatcher, type RequestChannel } from './dispatcher'
import { dbHandler, IPC, syncHandler } from './registry'

const CHANNELS: Record<string, RequestChannel> = {
  [IpcMainHandleType.Action]: { registry: IPC, eventPrefix: 'ipc.', refusal: 'Invalid action' },
  [IpcMainHandleType.Database]: { registry: dbHandler, eventPrefix: 'ipc.db.', refusal: 'Invalid DB operation' },
  [IpcMainHandleType.Sync]: { registry: syncHandler, eventPrefix: 'ipc.sync.', refusal: 'Invalid Sync operation' },
}

/** Called after the migrations and before the first window, so that no request meets a half-started application. */
export function registerIpcHandler(): void {
  for (const [name, channel] of Object.entries(CHANNELS)) ipc.handle(name, createDispatcher(channel))
  ipc.handle(IpcMainHandleType.Config, () =>
    observeOperation({
      event: 'ipc.config.get',
      handler: (collector) => {
        // `settings` is written after the spread, so the shared settings replace any key of that
        // name from `configForPages()`. Both are read anew at each request.
        collector.addMessage('Returning app configuration')
        return { ...configForPages(), settings: configStore.getSharedSettings() }
      },
    }),
  )
}
