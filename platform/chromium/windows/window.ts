/*
 * Ties one desktop window to a browser tab and its page, and keeps the model and the screen in
 * step. The constructor opens the tab, and `adopt` turns it into a frame once the displays are
 * known. Changes of the model queue up behind that in `carryOut`, while `readBack` brings what the
 * window manager did back into the model, but only when no change is pending.
 */
import { WindowModel, type WindowState } from '../../common/window-model'
import type { WindowOptions } from '../../types/window'
import type { Tab } from '../browser/tab'
import type { WindowContext } from './context'
import { fitToScreen, WindowFrame } from './frame'
import type { HostWindow } from './host-window'
import { ChromiumPage } from './page'

/** A window manager works in its own time: what it did is read once it has been quiet for this long. */
const SETTLING_MS = 120

/** macOS and Windows let no other program take the frame off a browser's window. */
export const canBeFrameless = (isHeadless: boolean) => isHeadless || process.platform === 'linux'

export class ChromiumWindow extends WindowModel implements HostWindow {
  readonly page: ChromiumPage
  readonly hasDesktopFrame: boolean
  readonly tab: Promise<Tab>
  private frame: Promise<WindowFrame>
  private changesUnderWay = 0
  private settling?: NodeJS.Timeout

  constructor(
    options: WindowOptions,
    private readonly context: WindowContext,
  ) {
    super(options)
    const { runtime } = context
    this.hasDesktopFrame = options.frame !== false || !canBeFrameless(runtime.options.isHeadless)
    this.state.focused = this.state.visible && options.focusable !== false
    this.tab = runtime.openTab()
    this.page = new ChromiumPage(this, context)
    this.frame = this.adopt(this.state.bounds)
    this.frame.catch((error) => this.report('A window did not open', error))
    // Put off until the promise handlers already waiting have run, since `report` says nothing
    // about a destroyed window and the failure of `adopt` would go unlogged.
    this.tab.catch(() => setImmediate(() => this.destroy()))
    this.carryOut({ bounds: this.state.bounds, visible: this.state.visible, alwaysOnTop: this.state.alwaysOnTop })
    if (this.state.focused) this.carryOut({ focused: true })
  }

  /** A quick page is in before its window is in place, and until then the desktop may not know the window. */
  async loadPage(file: string, query?: Record<string, string>): Promise<void> {
    await Promise.all([this.page.load(file, query), this.frame.catch(() => {})])
  }

  readBackSoon(): void {
    clearTimeout(this.settling)
    this.settling = setTimeout(() => this.readBack().catch(() => {}), SETTLING_MS)
  }

  /** A window that has gone has nothing to complain about. */
  report(message: string, error: unknown): void {
    if (!this.isDestroyed()) this.context.app.log('warn', 'window', message, error)
  }

  protected carryOut(change: Partial<WindowState>): void {
    this.changesUnderWay++
    // `frame` is the tail of a queue: a change starts once the one before it is done, and a failed
    // one is reported without stopping the next. The count rises outside the queue, so a change
    // that still waits already holds off `readBack`.
    this.frame = this.frame.then(async (frame) => {
      await frame.apply(change).catch((error) => this.report('A window did not follow a change', error))
      this.changesUnderWay--
      this.readBackSoon()
      return frame
    })
    this.frame.catch(() => {})
  }

  protected dispose(): void {
    clearTimeout(this.settling)
    this.page.dispose()
    this.tab.then((tab) => this.context.runtime.closeTab(tab)).catch(() => {})
  }

  private async adopt(firstBounds: WindowState['bounds']): Promise<WindowFrame> {
    const tab = await this.tab
    tab.on('gone', () => this.destroy())
    tab.native?.on('changed', () => this.readBackSoon())
    const { displays, runtime } = this.context
    await displays.look(tab)
    const { workArea } = displays.getPrimaryDisplay()
    const { x, y, maximizable } = this.options
    this.options = fitToScreen(this.options, workArea)
    // The same object still being here means that nobody has set other bounds since the
    // constructor. It is then altered in place, because the first queued change holds this object
    // too and must see the final position.
    if (this.state.bounds === firstBounds) {
      // In a work area that starts at 0 and is 1920 wide, a width of 800 gives 0 + 1120 / 2 = 560.
      const centre = (start: number, room: number, size: number) => start + Math.round((room - size) / 2)
      const [width, height] = [
        Math.min(firstBounds.width, workArea.width),
        Math.min(firstBounds.height, workArea.height),
      ]
      Object.assign(firstBounds, { width, height })
      firstBounds.x = x ?? centre(workArea.x, workArea.width, width)
      firstBounds.y = y ?? centre(workArea.y, workArea.height, height)
      this.state.maximized = maximizable !== false && width === workArea.width && height === workArea.height
    }
    return WindowFrame.of(tab, this, runtime.options.isHeadless)
  }

  private async readBack(): Promise<void> {
    const { frame, settling } = this
    if (this.changesUnderWay === 0) await (await frame).followScreen()
    const seen = await (await frame).read()
    // A newer change or timer makes this reading stale, so it is dropped and left to the reading
    // that follows.
    if (frame === this.frame && settling === this.settling && this.changesUnderWay === 0) this.observe(seen)
    // Where the next window opens goes by the screens as they are now.
    await this.context.displays.look(await this.tab)
  }
}
