import { onUnhandled } from './last-listener'
import type { Control } from './socket'

/** With Ctrl or Cmd, these keys edit text or move in it. Every other such press would be a command of the browser's. */
const EDITING_KEYS = /^(A|C|V|X|Y|Z|ARROW\w+|BACKSPACE|DELETE|END|ENTER|HOME|INSERT| |CONTROL|META|SHIFT|ALT)$/
const isMac = navigator.platform.startsWith('Mac')

/** Keeps the window from behaving like a browser's: no tabs, history, context menu, zoom or foreign pages. */
export function keepBrowserOut(control: Control): void {
  const openOutside = (url: string, features = '') => void control('openWindow', url, features)

  window.open = (url = 'about:blank', _target, features) => {
    openOutside(new URL(url || 'about:blank', location.href).href, features)
    return null
  }
  navigation.addEventListener('navigate', (event) => {
    const { url } = event.destination
    if (event.downloadRequest !== null || url.startsWith(`${location.origin}/`)) return
    event.preventDefault()
    openOutside(url)
  })
  for (const name of ['click', 'auxclick'] as const) {
    onUnhandled(name, (event) => {
      const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement)
      const wantsNewWindow = link?.target === '_blank' || event.button === 1 || event.ctrlKey || event.shiftKey
      if (!link?.href || event.button > 1 || !(wantsNewWindow || event.metaKey)) return
      event.preventDefault()
      openOutside(link.href)
    })
  }

  onUnhandled('keydown', (event) => {
    if (!isBrowserShortcut(event)) return
    event.preventDefault()
    if (!event.repeat) void control('pressShortcut', shortcutOf(event))
  })
  onUnhandled('contextmenu', (event) => event.preventDefault())
  // A file dropped beside a drop zone would be opened by the browser.
  for (const name of ['dragover', 'drop'] as const) {
    onUnhandled(name, (event) => {
      if (!event.dataTransfer?.types.includes('Files') || event.target instanceof HTMLInputElement) return
      event.preventDefault()
      event.dataTransfer.dropEffect = 'none'
    })
  }
}

/** On a keyboard with another alphabet, shortcuts go by the key's place. */
function keyOf({ key = '', code }: KeyboardEvent): string {
  return (/^\P{ASCII}$/u.test(key) && /^Key(\w)$/.exec(code)?.[1]) || key.toUpperCase()
}

function isBrowserShortcut(event: KeyboardEvent): boolean {
  const key = keyOf(event)
  if (/^F\d+$/.test(key)) return true
  // AltGr, which types letters, comes as Ctrl with Alt on Windows; on macOS Ctrl and Option edit text.
  if (event.altKey) return !isMac && !event.ctrlKey && /^(ARROWLEFT|ARROWRIGHT|HOME)$/.test(key)
  if (!(isMac ? event.metaKey : event.ctrlKey)) return false
  return !EDITING_KEYS.test(key) || (event.shiftKey && /^(A|C|DELETE)$/.test(key))
}

function shortcutOf(event: KeyboardEvent): string {
  const { ctrlKey, altKey, shiftKey, metaKey } = event
  return [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Cmd', keyOf(event)]
    .filter(Boolean)
    .join('+')
}
