import type { Clipboard, NotificationOptions } from '../types/services'
import type { Runtime } from './runtime'
import type { ChromiumSession } from './session'

/** The browser holds the clipboard, and only a page can ask it to. */
export function createClipboard(runtime: () => Runtime, session: ChromiumSession): Clipboard {
  return {
    async writeText(text) {
      const tab = await runtime().anyTab()
      // Unlike the newer interface, the copy command works in a window without the focus.
      const isCopied = await tab.run<boolean>(`{
        const fill = (event) => {
          event.clipboardData.setData('text/plain', ${JSON.stringify(String(text))})
          event.preventDefault()
          event.stopImmediatePropagation()
        }
        addEventListener('copy', fill, true)
        try { document.execCommand('copy') } finally { removeEventListener('copy', fill, true) }
      }`)
      if (!isCopied) throw new Error('The clipboard did not take the text')
    },

    async readText() {
      const tab = await runtime().anyTab()
      const origin = await tab.run<string>('origin')
      const pretendFocus = (enabled: boolean) => tab.session.send('Emulation.setFocusEmulationEnabled', { enabled })
      try {
        await Promise.all([session.grant(tab.browser, origin, 'clipboardReadWrite'), pretendFocus(true)])
        return await tab.run<string>('navigator.clipboard.readText()')
      } finally {
        await Promise.all([session.grant(tab.browser, origin), pretendFocus(false)])
      }
    },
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
