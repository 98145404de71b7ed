/*
 * Holds what is known of one window and turns changes to it into events. The setters go through
 * `request`, which first hands the change to the host's `carryOut` and then to `observe`; changes
 * that began elsewhere can enter at `observe` directly. There the change is merged into `state`,
 * and an event goes out only for a flag that really differs. A listener can veto `close` but not
 * `destroy`, and once destroyed, a window ignores further requests and observations.
 */
import type { Bounds, DesktopWindow, Page, WindowEvents, WindowOptions } from '../types/window'
import { Emitter, Veto } from './emitter'

export interface WindowState {
  bounds: Bounds
  title: string
  visible: boolean
  focused: boolean
  minimized: boolean
  maximized: boolean
  fullScreen: boolean
  alwaysOnTop: boolean
  clickThrough: boolean
  opacity: number
}

/**
 * Each row holds a flag, the event for its turning true and the one for its turning false. Flags
 * without a row, such as `minimized`, change silently.
 */
const FLAG_EVENTS = [
  ['visible', 'show', 'hide'],
  ['focused', 'focus', 'blur'],
  ['maximized', 'maximize', 'unmaximize'],
] as const

let lastId = 0

/** A window's state and events, apart from any desktop. A host adds the page and carries changes out. */
export abstract class WindowModel extends Emitter<WindowEvents> implements DesktopWindow {
  readonly id = ++lastId
  readonly state: WindowState
  private destroyed = false

  abstract readonly page: Page
  abstract readonly hasDesktopFrame: boolean
  abstract loadPage(file: string, query?: Record<string, string>): Promise<void>
  /** Makes the real window follow a change that the application asked for. */
  protected abstract carryOut(change: Partial<WindowState>): void
  protected abstract dispose(): void

  constructor(public options: WindowOptions) {
    super()
    const { x = 0, y = 0, width = 800, height = 600, title = '', show = true, alwaysOnTop = false } = options
    this.state = {
      bounds: { x, y, width, height },
      title,
      visible: show,
      focused: false,
      minimized: false,
      maximized: false,
      fullScreen: false,
      alwaysOnTop,
      clickThrough: false,
      opacity: 1,
    }
  }

  show = () => this.request({ visible: true, minimized: false, focused: this.options.focusable !== false })
  showInactive = () => this.request({ visible: true, minimized: false })
  hide = () => this.request({ visible: false, focused: false })
  focus = () => this.request(this.state.visible && this.options.focusable !== false ? { focused: true } : {})
  blur = () => this.request({ focused: false })
  minimize = () => this.request({ minimized: true, focused: false })
  restore = () => this.request({ minimized: false })
  maximize = () => this.request({ maximized: true, minimized: false })
  unmaximize = () => this.request({ maximized: false })
  setFullScreen = (fullScreen: boolean) => this.request({ fullScreen })
  setAlwaysOnTop = (alwaysOnTop: boolean) => this.request({ alwaysOnTop })
  setIgnoreMouseEvents = (clickThrough: boolean) => this.request({ clickThrough })
  setOpacity = (opacity: number) => this.request({ opacity: clamp(opacity, 0, 1) })
  setTitle = (title: string) => this.request({ title })

  /**
   * A copy, so that callers cannot alter the state through it.
   */
  getBounds = () => ({ ...this.state.bounds })
  getTitle = () => this.state.title
  /**
   * A minimized window keeps `visible` true, so both flags have to be asked.
   */
  isVisible = () => this.state.visible && !this.state.minimized
  isFocused = () => this.state.focused
  isMinimized = () => this.state.minimized
  isMaximized = () => this.state.maximized
  isFullScreen = () => this.state.fullScreen
  isAlwaysOnTop = () => this.state.alwaysOnTop
  isDestroyed = () => this.destroyed

  setBounds(change: Partial<Bounds>): void {
    const { bounds } = this.state
    const { x = bounds.x, y = bounds.y, width = bounds.width, height = bounds.height } = change
    // NaN would slip through the clamping and rounding below.
    if (![x, y, width, height].every(Number.isFinite)) throw new Error('The bounds of a window must be numbers')
    // The bounds go in complete, because `observe` replaces the whole object and doesn't merge its
    // sides.
    this.request({ bounds: { x: Math.round(x), y: Math.round(y), ...this.allowedSize(width, height) } })
  }

  allowedSize(width: number, height: number): Pick<Bounds, 'width' | 'height'> {
    const { minWidth = 1, minHeight = 1, maxWidth = Infinity, maxHeight = Infinity } = this.options
    return {
      width: Math.round(clamp(width, minWidth, maxWidth)),
      height: Math.round(clamp(height, minHeight, maxHeight)),
    }
  }

  close(): void {
    if (this.destroyed) return
    // The veto is read as soon as `emit` returns, so a listener has to cast it before then.
    const veto = new Veto()
    this.emit('close', veto)
    if (!veto.isCast) this.destroy()
  }

  destroy(): void {
    if (this.destroyed) return
    // Set before `dispose`, so that a call that comes back here during the teardown returns at
    // once.
    this.destroyed = true
    // Written past `observe`, so listeners hear `closed` without a `hide` or `blur` before it.
    Object.assign(this.state, { visible: false, focused: false })
    this.dispose()
    this.emit('closed')
  }

  /** Takes note of a change that has happened, whoever made it. */
  observe(change: Partial<WindowState>): void {
    if (this.destroyed) return
    const before = { ...this.state }
    Object.assign(this.state, change)
    for (const [flag, on, off] of FLAG_EVENTS) {
      const value = change[flag]
      // `show()` on a visible window without focus emits `focus` alone, as `visible` was true
      // before.
      if (value !== undefined && value !== before[flag]) this.emit(value ? on : off)
    }
  }

  private request(change: Partial<WindowState>): void {
    if (this.destroyed) return
    // If this throws, the state stays as it was. If it already reports the change to `observe`,
    // the second report finds no difference and emits nothing twice.
    this.carryOut(change)
    this.observe(change)
  }
}

/**
 * The upper limit is applied last, so it wins if `least` exceeds `most`.
 */
const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
