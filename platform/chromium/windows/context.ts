import type { AppEmitter } from '../../common/app-events'
import type { DrawnMenu } from '../../common/drawn-menu'
import type { Shell } from '../../types/services'
import type { DesktopWindow, WindowOptions } from '../../types/window'
import type { Runtime } from '../runtime'
import type { ChromiumSession } from '../session'
import type { Receiver } from './connection'
import type { ChromiumDisplays } from './displays'

/** The rest of the host, as a window needs it. */
export interface WindowContext {
  app: AppEmitter
  runtime: Runtime
  session: ChromiumSession
  displays: ChromiumDisplays
  menu: DrawnMenu
  shell: Shell
  /** The built script that the page gets before its own, with `pageShell` in its scope; and who answers it. */
  script: string
  receiver: Receiver
  createWindow(options?: WindowOptions): DesktopWindow
}
