import { isWebLink } from '../../common/shell'
import type { DisplayMediaRequest } from '../../types/services'
import type { Bounds, Page } from '../../types/window'
import { FILE_HOLDER, type Grip, type PageControls } from '../controls'
import type { WindowContext } from './context'
import type { HostWindow } from './host-window'

/** Answers the host's own script in a window's page. */
export class WindowControls {
  windowOpenHandler?: Parameters<Page['setWindowOpenHandler']>[0]
  private dragStart?: Bounds

  constructor(
    private readonly window: HostWindow,
    private readonly context: WindowContext,
    private readonly host: string,
  ) {}

  readonly run = (name: string, args: unknown[]): unknown => {
    if (!Object.hasOwn(this.controls, name)) throw new Error(`Unknown control: ${name}`)
    return Reflect.apply(this.controls[name as keyof PageControls], undefined, args)
  }

  private readonly controls: PageControls = {
    changed: (hasFocus) => {
      // Without a display every page believes that it has the focus.
      const isSeen = !this.context.runtime.options.isHeadless && this.window.state.visible
      if (isSeen) this.window.observe({ focused: hasFocus })
      this.window.readBackSoon()
      this.window.tab.then((tab) => this.context.displays.look(tab)).catch(() => {})
    },
    pressShortcut: (shortcut) => void this.context.menu.pressShortcut(shortcut, this.window),
    openWindow: (url, features) => this.openWindow(url, features),
    findPath: (fileNumber) => this.findPath(fileNumber),
    drag: (grip, dx, dy, isFirst) => this.drag(grip, dx, dy, isFirst),
    toggleMaximized: () => {
      if (this.window.isMaximized()) this.window.unmaximize()
      else if (this.window.options.maximizable !== false) this.window.maximize()
    },
    cut: (...shape) => void this.window.tab.then(({ native }) => native?.cut(...shape)),
    chooseCapture: (request: DisplayMediaRequest) => this.context.session.chooseCapture(request, this.context.runtime),
    store: (changes) => this.context.runtime.server.storage.change(this.host, changes),
  }

  private openWindow(url: string, features: string): void {
    if (isWebLink(url) && !/^http:\/\/([^/]+\.)?quillmere\.localhost\//.test(url)) {
      this.context.shell.openExternal(url).catch((error) => this.window.report('A link did not open', error))
      return
    }
    const answer = this.windowOpenHandler?.({ url, features })
    if (answer?.action !== 'allow') return
    const opened = this.context.createWindow(answer.options)
    answer.onCreated?.(opened)
  }

  /** Only the user can give a page a file that has a path, by a drop or the browser's chooser. */
  private async findPath(fileNumber: number): Promise<string> {
    const tab = await this.window.tab
    const { objectId } = await tab.evaluate({ expression: `${FILE_HOLDER}(${Number(fileNumber)})` })
    if (!objectId) return ''
    try {
      const { path } = await tab.session.send('DOM.getFileInfo', { objectId })
      if (path) await Promise.all(this.context.app.emit('paths-chosen', [path], 'drop'))
      return path
    } finally {
      tab.session.send('Runtime.releaseObject', { objectId }).catch(() => {})
    }
  }

  private drag(grip: Grip, dx: number, dy: number, isFirst: boolean): void {
    const { window } = this
    if (isFirst) this.dragStart = window.isMaximized() || window.isFullScreen() ? undefined : window.getBounds()
    const start = this.dragStart
    if (!start) return
    if (grip === 'title') {
      this.place({ ...start, x: start.x + dx, y: start.y + dy })
      return
    }
    const growth = (delta: number, less: string, more: string) =>
      grip.includes(more) ? delta : grip.includes(less) ? -delta : 0
    const size = window.allowedSize(start.width + growth(dx, 'w', 'e'), start.height + growth(dy, 'n', 's'))
    this.place({
      ...size,
      x: grip.includes('w') ? start.x + start.width - size.width : start.x,
      y: grip.includes('n') ? start.y + start.height - size.height : start.y,
    })
  }

  /**
   * The browser tells where the pointer is by where it believes its window to be. A window that it moves itself it
   * believes to be there at once, however long the window manager takes, and the next step would go astray.
   */
  private async place(bounds: Bounds): Promise<void> {
    const { native } = await this.window.tab
    if (!native) return this.window.setBounds(bounds)
    native.place(bounds)
    this.window.observe({ bounds })
    // What was being read is where it stood before, and the next drag may begin at once.
    this.window.readBackSoon()
  }
}
