import type { Protocol } from 'devtools-protocol'
import pLimit from 'p-limit'
import type { Clipboard, NotificationOptions } from '../types/services'
import type { Runtime } from './runtime'
import type { ChromiumSession } from './session'

/** The browser holds the clipboard, and opens it only to a page that has the focus and the permission. */
export function createClipboard(runtime: () => Runtime, session: ChromiumSession): Clipboard {
  const inTurn = pLimit(1)
  // The page's own scripts have the permission too while the call lasts, so writing must not let them read.
  const use = <Result>(call: string, permission: Protocol.Browser.PermissionType) =>
    inTurn(async () => {
      const tab = await runtime().anyTab()
      const origin = await tab.run<string>('origin')
      const pretendFocus = (enabled: boolean) => tab.session.send('Emulation.setFocusEmulationEnabled', { enabled })
      try {
        await session.grant(tab.browser, origin, permission)
        await pretendFocus(true)
        return await tab.run<Result>(`navigator.clipboard.${call}`)
      } finally {
        await Promise.all([session.grant(tab.browser, origin), pretendFocus(false)])
      }
    })
  return {
    writeText: (text) => use(`writeText(${JSON.stringify(text)})`, 'clipboardSanitizedWrite'),
    readText: () => use('readText()', 'clipboardReadWrite'),
  }
}

/** For macOS and Windows, where the browser's notifications are the system's. */
export async function notifyThroughPage(runtime: Runtime, options: NotificationOptions): Promise<boolean> {
  const { title, body, silent, onClick } = options
  const tab = await runtime.anyTab()
  if ((await tab.run<string>('Notification.permission')) !== 'granted') return false
  tab
    .run<boolean>(`new Promise((resolve) => Object.assign(
      new Notification(${JSON.stringify(title)}, ${JSON.stringify({ body, silent })}),
      { onclick: () => resolve(true), onclose: () => resolve(false) },
    ))`)
    .then((wasClicked) => wasClicked && onClick?.())
    .catch(() => {})
  return true
}
