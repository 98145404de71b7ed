/*
 * Answers what pages ask of the host: permissions and screen capture. A permission is decided at
 * once from the list in `CONFIG`; a capture request reads the chosen id from the settings and
 * looks for it among the sources there are at that moment. Both record the outcome as an event. No
 * choice is kept here, so a new one counts from the next request on.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { observeOperation } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { type CaptureSource, displays, session } from '@platform'

/** The host puts only the requests of our own pages to these handlers, in every window. */
export function initPermission(): void {
  session.setPermissionRequestHandler(decidePermission)
  // A listing of the sources that fails ends up as `undefined` here, so the request is answered
  // with no source.
  session.setDisplayMediaRequestHandler((request) => findChosenSource(request).catch(() => undefined))
}

function decidePermission(permission: string): boolean {
  const allowed = CONFIG.permission.includes(permission)
  // The answer is already fixed, so it doesn't wait for the event.
  void observeEvent({
    event: 'permission.request',
    context: { permission, allowed },
    handler: (collector) => {
      collector.addMessage('Permission request received')
      if (allowed) collector.end({ status: 'success', message: 'Permission granted' })
      else collector.end({ status: 'fail', message: 'Permission denied' })
    },
  })
  return allowed
}

/** A page captures the screen or window that the user chose beforehand, or nothing. */
function findChosenSource(request: object): Promise<CaptureSource | undefined> {
  return observeOperation({
    event: 'permission.display-media-request',
    escape: true,
    context: { ...request },
    handler: async (collector) => {
      const displayMediaId = configStore.getValue('displayMediaId')
      collector.addMessage('Display media request received')
      collector.addContext({ displayMediaId })
      // The sources are listed anew for each request. A window that was closed after it was chosen
      // matches nothing, and neither does an id that was never set.
      const source = (await displays.getCaptureSources()).find(({ id }) => id === displayMediaId)
      if (source) {
        const context = { sourceName: source.name, sourceId: source.id }
        collector.end({ status: 'success', message: 'Display media source selected', context })
      } else {
        collector.end({ status: 'fail', message: 'Display media source not found' })
      }
      return source
    },
  })
}
