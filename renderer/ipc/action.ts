/*
 * Sends calls such as `ipcAction.file.join('a')` through `window.api.action`, looked up at each
 * call.
 */
import type { Actions, PageCalls } from '@main/ipc/registry'
import { createRequestProxy } from './request-proxy'

export const ipcAction = createRequestProxy<PageCalls<Actions>>((...request) => window.api.action(...request))
