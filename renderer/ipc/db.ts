/*
 * Sends `ipcDB.group.method(...)` calls through `window.api.database`, looked up at each call.
 */
import type { DatabaseActions, PageCalls } from '@main/ipc/registry'
import { createRequestProxy } from './request-proxy'

export const ipcDB = createRequestProxy<PageCalls<DatabaseActions>>((...request) => window.api.database(...request))
