import type { PageShell } from '@shared/types/page-shell'
import { FILE_HOLDER, type PageSettings } from '../controls'
import { routeScreenCapture } from './capture'
import { makeMovable } from './frameless'
import { cutToShape } from './shape'
import { PageSocket } from './socket'
import { keepStored } from './storage'
import { keepBrowserOut } from './tame-browser'

/** Runs in every document before its own scripts. Frames and strangers get nothing. */
export function connect(settings: PageSettings): PageShell | undefined {
  if (location.host !== settings.host || window !== top) return undefined
  const socket = new PageSocket(settings)
  const { control } = socket

  keepStored(control)
  keepBrowserOut(control)
  routeScreenCapture(control)
  if (settings.isMovable) makeMovable(control, settings.isResizable)
  if (settings.isTransparent) cutToShape(control)
  addEventListener('load', () => {
    const report = () => void control('changed', document.hasFocus())
    for (const name of ['focus', 'blur', 'resize', 'visibilitychange']) addEventListener(name, report)
    // A display was connected or taken away.
    const display: EventTarget = screen as Screen & EventTarget
    display.addEventListener('change', report)
    report()
  })

  // Only the browser knows a file's path, and it tells only the host, which fetches the file from here.
  const files = new Map<number, File>()
  let lastFileNumber = 0
  Object.defineProperty(window, FILE_HOLDER, { value: (fileNumber: number) => files.get(fileNumber) })

  return {
    arch: settings.arch,
    isAutomation: settings.isAutomation,
    invoke: (channel, ...args) => socket.ask('request', channel, args),
    send: (channel, ...args) => socket.tell(channel, args),
    on: (channel, listener) => socket.listen(channel, listener),
    getPathForFile(file) {
      const fileNumber = ++lastFileNumber
      files.set(fileNumber, file)
      return control('findPath', fileNumber).finally(() => files.delete(fileNumber))
    },
  }
}
