import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { Protocol } from 'devtools-protocol'
import type { WindowModel, WindowState } from '../../common/window-model'
import type { Bounds, WindowOptions } from '../../types/window'
import type { Surroundings, Tab } from '../browser/tab'

const PATIENCE_MS = 1000
const SCREENS_SETTLING_MS = 400
/** Some desktops give so much to a window that filled the screen and no longer does. */
const SHARE_OF_SCREEN = 0.8

/** Nobody could reach what lies beyond a small or enlarged screen. */
export const fitToScreen = (options: WindowOptions, { width, height }: Bounds): WindowOptions => ({
  ...options,
  minWidth: Math.min(options.minWidth ?? 1, width * SHARE_OF_SCREEN),
  minHeight: Math.min(options.minHeight ?? 1, height * SHARE_OF_SCREEN),
})

/** Makes one browser window follow its model, and reads back what the user did to it. */
export class WindowFrame {
  static async of(tab: Tab, model: WindowModel, isHeadless: boolean): Promise<WindowFrame> {
    const { display, extraHeight } = await tab.surroundings
    const [{ windowId }] = await Promise.all([
      tab.browser.send('Browser.getWindowForTarget', { targetId: tab.targetId }),
      tab.native?.dress(model.options, display.scaleFactor),
    ])
    // Without a display the browser still keeps room for a title bar of its own.
    return new WindowFrame(tab, model, windowId, isHeadless ? extraHeight : 0, isHeadless)
  }

  private constructor(
    private readonly tab: Tab,
    private readonly model: WindowModel,
    private readonly windowId: number,
    private readonly extraHeight: number,
    private readonly isHeadless: boolean,
  ) {}

  /** Goes by the model's latest state, so that changes which were overtaken cost nothing. */
  async apply(change: Partial<WindowState>): Promise<void> {
    const { state } = this.model
    const { native, browser, targetId } = this.tab
    if ('opacity' in change) native?.setOpacity(state.opacity)
    if ('clickThrough' in change) native?.setClickThrough(state.clickThrough)
    if ('alwaysOnTop' in change) native?.setAlwaysOnTop(state.alwaysOnTop)
    if ('bounds' in change) await this.place()
    if ('visible' in change) {
      await this.tellPage()
      await (state.visible ? native?.show(state.focused) : native?.hide())
    }
    if (['visible', 'minimized', 'maximized', 'fullScreen'].some((key) => key in change)) await this.applyWindowState()
    if (change.focused && state.visible) {
      native?.activate()
      await browser.send('Target.activateTarget', { targetId })
    }
    if (change.focused === false && !('visible' in change)) await native?.blur()
    if (change.title) await this.tab.run(`document.title = ${JSON.stringify(state.title)}`)
  }

  /**
   * The desktop's scale changes when an enlarged screen comes or goes. The browser keeps its windows' pixels, and they would
   * be half as large, or reach far beyond the screen. So would one whose least size is more than the screen now has.
   */
  async followScreen(): Promise<void> {
    const { model, tab } = this
    if (!tab.native || !model.state.visible) return
    const display = await this.lookAround()
    const { windowState } = await this.readBounds()
    // A minimised window follows when it is back on the screen.
    if (this.suits(display) || windowState === 'minimized') return
    const { scaleFactor, workArea } = display
    model.options = fitToScreen(model.options, workArea)
    tab.native.rescale(model.options, scaleFactor)
    if (windowState !== 'normal') return
    const { bounds } = model.state
    // GNOME takes a window that covers a whole screen for a film, and has it fill each screen from then on.
    const [width, height] = [Math.min(bounds.width, workArea.width), Math.min(bounds.height, workArea.height - 1)]
    // A window manager that believes it has this size already would leave it as it is.
    await this.write({ width: width - 1, height: height - 1 })
    await sleep(50)
    const within = (at: number, start: number, room: number) => Math.max(start, Math.min(at, start + room))
    const x = within(bounds.x, workArea.x, workArea.width - width)
    const y = within(bounds.y, workArea.y, workArea.height - height)
    model.setBounds({ x, y, width, height })
  }

  private suits({ scaleFactor, workArea }: Surroundings['display']): boolean {
    const { minWidth = 1, minHeight = 1 } = this.model.options
    return scaleFactor === this.tab.native?.scale && minWidth <= workArea.width && minHeight <= workArea.height
  }

  /** A desktop tells its new scale and the new sizes of its screens one after the other. */
  private async lookAround(): Promise<Surroundings['display']> {
    const display = await this.tab.lookAround()
    if (this.suits(display)) return display
    await sleep(SCREENS_SETTLING_MS)
    const isSettled = isDeepStrictEqual(await this.tab.lookAround(), display)
    return isSettled ? display : this.lookAround()
  }

  async read(): Promise<Partial<WindowState>> {
    if (!this.model.state.visible) return {}
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState } = await this.readBounds()
    if (windowState === 'minimized') return { minimized: true }
    return {
      bounds: { x, y, width, height: height - this.extraHeight },
      minimized: this.isHeadless && this.model.state.minimized,
      maximized: windowState === 'fullscreen' ? this.model.state.maximized : windowState === 'maximized',
      fullScreen: windowState === 'fullscreen',
    }
  }

  /** The browser draws a hidden window as if it were seen. */
  private async tellPage(): Promise<void> {
    const script = `document.documentElement.toggleAttribute('data-window-hidden', ${!this.model.state.visible})`
    await this.tab.run(script).catch(() => {})
  }

  private async place(): Promise<void> {
    const { x: left, y: top, width, height } = this.model.state.bounds
    await this.write({ left, top, width, height: height + this.extraHeight })
  }

  private async applyWindowState(): Promise<void> {
    const wanted = this.wantedWindowState()
    const { windowState } = await this.readBounds()
    if (!wanted || wanted === windowState) return
    // The browser goes from one special state to another only by way of the normal one.
    if (windowState !== 'normal' && wanted !== 'minimized') await this.leave(windowState)
    if (wanted !== 'normal') await this.write({ windowState: wanted })
  }

  /** The browser refuses the next state until the window manager has followed. */
  private async leave(state: Protocol.Browser.WindowState | undefined): Promise<void> {
    await this.write({ windowState: 'normal' })
    const deadline = Date.now() + PATIENCE_MS
    while ((await this.readBounds()).windowState === state && Date.now() < deadline) await sleep(10)
  }

  private wantedWindowState(): Protocol.Browser.WindowState | undefined {
    const { visible, minimized, maximized, fullScreen } = this.model.state
    if (visible && !minimized) return fullScreen ? 'fullscreen' : maximized ? 'maximized' : 'normal'
    // Where a window cannot be hidden, minimising it comes closest.
    return this.isHeadless || (!visible && this.tab.native) ? undefined : 'minimized'
  }

  private async readBounds(): Promise<Protocol.Browser.Bounds> {
    return (await this.tab.browser.send('Browser.getWindowBounds', { windowId: this.windowId })).bounds
  }

  private async write(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.tab.browser.send('Browser.setWindowBounds', { windowId: this.windowId, bounds })
  }
}
