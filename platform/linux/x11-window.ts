import { setTimeout as sleep } from 'node:timers/promises'
import type { XEvent } from 'x11'
import { Emitter } from '../common/emitter'
import type { Display } from '../types/services'
import type { Bounds, WindowOptions } from '../types/window'
import { ask, type XServer } from './x11-server'

const SHAPE = { set: 0, outline: 0, input: 2 }
const MOTIF = { hasFunctions: 1, hasDecorations: 2, resize: 2, move: 4, minimize: 8, maximize: 16, close: 32 }
const SIZE_HINTS = { userPosition: 1, userSize: 2, least: 16, most: 32, gravity: 512 }
const STATIC_GRAVITY = 10
const LARGEST_SIDE = 32_767
const UNMAP_NOTIFY = 18
/** Marks a request as the user's own, which window managers never turn down. */
const BY_USER = 2
const PATIENCE_MS = 2000

const unless = (option: boolean | undefined, bit: number) => (option === false ? 0 : bit)

/** As rectangles in the screen's own pixels: row by row at the corners, since the X server knows no curves. */
function roundedBox(box: Bounds, cornerRadius: number, scale: number): number[][] {
  const scaled = (value: number) => Math.round(value * scale)
  const [x, y, width, height] = [scaled(box.x), scaled(box.y), scaled(box.width), scaled(box.height)]
  const radius = Math.min(scaled(cornerRadius), Math.floor(width / 2), Math.floor(height / 2))
  const corners = Array.from({ length: radius }, (_, row) => {
    const inset = Math.round(radius - Math.sqrt(radius ** 2 - (radius - row - 0.5) ** 2))
    return [row, height - 1 - row].map((at) => [x + inset, y + at, width - 2 * inset, 1])
  })
  return [...corners.flat(), [x, y + radius, width, height - 2 * radius]]
}

/** One of the browser's windows on the X server. It is out of sight until `show`. */
export class X11Window extends Emitter<{ changed: [] }> {
  private options: WindowOptions = {}
  scale = 1
  private isDressed = false
  private isShown = false
  private isOnTop = false
  /** What the window shows of its page, in the page's pixels. Without it, the window is whole. */
  private cutting?: { box: Bounds; cornerRadius: number }

  constructor(
    private readonly x: XServer,
    readonly id: number,
    private readonly className: string,
  ) {
    super()
    // The browser shows every window as soon as it has made it. Without outline or frame, nobody sees that.
    x.shape.Rectangles(SHAPE.set, SHAPE.outline, id, 0, 0, [])
    x.write(id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', [MOTIF.hasDecorations, 0, 0, 0, 0])
    x.write(id, '_NET_WM_USER_TIME', 'CARDINAL', [0])
    x.write(id, 'WM_CLASS', 'STRING', Buffer.from(`${className.toLowerCase()}\0${className}\0`))
    const onEvent = ({ name, wid, atom, window, kind, shaped }: XEvent) => {
      // The browser makes its windows whole again when they show or change their size.
      if (name === 'ShapeNotify' && window === id && kind === SHAPE.outline && !shaped && this.cutting)
        this.applyOutline()
      if (wid !== id) return
      if (name === 'DestroyNotify') x.off('event', onEvent)
      if (atom === x.atoms._MOTIF_WM_HINTS && this.isShown) void this.keepFrame()
      if (name === 'ConfigureNotify' || atom === x.atoms._NET_WM_STATE) this.emit('changed')
    }
    x.on('event', onEvent)
  }

  /** Takes the window away from the window manager, which reads the hints afresh when it gets it back. */
  async dress(options: WindowOptions, scale: number): Promise<void> {
    this.options = options
    this.scale = scale
    await this.until(() => this.isMapped())
    await this.withdraw()
    this.isDressed = true
    this.applyOutline()
  }

  /** For a window that shows, and that is drawn larger or smaller from now on. */
  rescale(options: WindowOptions, scale: number): void {
    this.options = options
    this.scale = scale
    this.applyOutline()
    this.writeSizeLimits()
  }

  /**
   * While one screen is enlarged, GNOME tells X programs too small a size of those that are not. What room they have for
   * windows, it tells rightly.
   */
  async correctSize<Screen extends Omit<Display, 'id'>>(screen: Screen): Promise<Screen> {
    const { bounds, workArea: told, scaleFactor } = screen
    const sides = (await this.x.readNumbers(this.x.root, '_GTK_WORKAREAS_D0')).map((side) => side / scaleFactor)
    const areas = Array.from({ length: sides.length / 4 }, (_, index) => {
      const [x = 0, y = 0, width = 0, height = 0] = sides.slice(index * 4)
      return { x, y, width, height }
    })
    const [left, top] = [told.x + told.width / 2, told.y + told.height / 2]
    const isHere = ({ x, y, width, height }: Bounds) => left >= x && left < x + width && top >= y && top < y + height
    const workArea = areas.find(isHere)
    if (!workArea) return screen
    const width = Math.max(bounds.width, workArea.x + workArea.width - bounds.x)
    const height = Math.max(bounds.height, workArea.y + workArea.height - bounds.y)
    return { ...screen, bounds: { ...bounds, width, height }, workArea }
  }

  /** Leaves only a rounded box of the window. */
  cut(box: Bounds, cornerRadius: number, color: number): void {
    if (!this.cutting) this.x.shape.SelectInput(this.id, 1)
    this.x.client.ChangeWindowAttributes(this.id, { backgroundPixel: color })
    this.cutting = { box, cornerRadius }
    if (this.isDressed) this.applyOutline()
  }

  async show(takesFocus: boolean): Promise<void> {
    if (this.isShown) return
    this.isShown = true
    const { x, id } = this
    await this.writeHints()
    if (takesFocus) x.client.DeleteProperty(id, x.atoms._NET_WM_USER_TIME)
    else x.write(id, '_NET_WM_USER_TIME', 'CARDINAL', [0])
    // Window managers leave such a window alone, so that nothing of theirs comes above it.
    if (this.options.aboveFullScreen) x.client.ChangeWindowAttributes(id, { overrideRedirect: 1 })
    x.client.RaiseWindow(id)
    x.client.MapWindow(id)
    await this.until(() => this.isMapped())
  }

  async hide(): Promise<void> {
    if (!this.isShown) return
    this.isShown = false
    await this.withdraw()
  }

  place({ x, y, width, height }: Bounds): void {
    const scaled = (value: number) => Math.round(value * this.scale)
    this.x.client.MoveResizeWindow(this.id, scaled(x), scaled(y), scaled(width), scaled(height))
  }

  activate(): void {
    this.x.request(this.id, '_NET_ACTIVE_WINDOW', BY_USER)
  }

  /** Hands the focus to the topmost other window. */
  async blur(): Promise<void> {
    const { x, id } = this
    const [active] = await x.readNumbers(x.root, '_NET_ACTIVE_WINDOW')
    if (active !== id) return
    for (const other of (await x.readNumbers(x.root, '_NET_CLIENT_LIST_STACKING')).reverse()) {
      if (other !== id && (await this.isMapped(other))) return x.request(other, '_NET_ACTIVE_WINDOW', BY_USER)
    }
  }

  setAlwaysOnTop(on: boolean): void {
    this.isOnTop = on
    if (this.isShown) this.x.request(this.id, '_NET_WM_STATE', Number(on), this.x.atoms._NET_WM_STATE_ABOVE, 0, BY_USER)
  }

  setClickThrough(on: boolean): void {
    if (on) this.x.shape.Rectangles(SHAPE.set, SHAPE.input, this.id, 0, 0, [])
    else this.x.shape.Mask(SHAPE.set, SHAPE.input, this.id, 0, 0, 0)
  }

  /** Shows only where a compositor runs. */
  setOpacity(opacity: number): void {
    this.x.write(this.id, '_NET_WM_WINDOW_OPACITY', 'CARDINAL', [Math.round(opacity * 0xffffffff)])
  }

  private applyOutline(): void {
    const { x, id, cutting, scale } = this
    const rows = cutting && roundedBox(cutting.box, cutting.cornerRadius, scale)
    if (rows) x.shape.Rectangles(SHAPE.set, SHAPE.outline, id, 0, 0, rows)
    else x.shape.Mask(SHAPE.set, SHAPE.outline, id, 0, 0, 0)
  }

  /** The browser asks for a frame of its own choice when the desktop changes between light and dark. */
  private async keepFrame(): Promise<void> {
    const [, , decorations] = await this.x.readNumbers(this.id, '_MOTIF_WM_HINTS')
    if (decorations !== unless(this.options.frame, 1)) this.writeFrame()
  }

  private writeFrame(): void {
    const { x, id, options } = this
    const functions =
      MOTIF.move |
      unless(options.resizable, MOTIF.resize) |
      unless(options.minimizable, MOTIF.minimize) |
      unless(options.maximizable, MOTIF.maximize) |
      unless(options.closable, MOTIF.close)
    const motif = [MOTIF.hasFunctions | MOTIF.hasDecorations, functions, unless(options.frame, 1), 0, 0]
    x.write(id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', motif)
  }

  private writeSizeLimits(): void {
    const { x, id, options } = this
    const { minWidth = 1, minHeight = 1, maxWidth = LARGEST_SIDE, maxHeight = LARGEST_SIDE } = options
    const limits = [minWidth, minHeight, maxWidth, maxHeight].map((side) => Math.min(side * this.scale, LARGEST_SIDE))
    const flags = Object.values(SIZE_HINTS).reduce((all, flag) => all | flag)
    x.write(id, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', [flags, 0, 0, 0, 0, ...limits, ...Array(8).fill(0), STATIC_GRAVITY])
  }

  private async writeHints(): Promise<void> {
    const { x, id, options, className } = this
    this.writeFrame()
    x.write(id, 'WM_CLASS', 'STRING', Buffer.from(`${className.toLowerCase()}\0${className}\0`))

    this.writeSizeLimits()

    const states = [
      ...(this.isOnTop ? [x.atoms._NET_WM_STATE_ABOVE] : []),
      ...(options.skipTaskbar ? [x.atoms._NET_WM_STATE_SKIP_TASKBAR] : []),
    ]
    x.write(id, '_NET_WM_STATE', 'ATOM', states)

    // Says whether the window takes input, and that it opens in the normal state.
    x.write(id, 'WM_HINTS', 'WM_HINTS', [3, unless(options.focusable, 1), 1, 0, 0, 0, 0, 0, 0])
    if (options.focusable === false) {
      const protocols = await x.readNumbers(id, 'WM_PROTOCOLS')
      x.write(
        id,
        'WM_PROTOCOLS',
        'ATOM',
        protocols.filter((atom) => atom !== x.atoms.WM_TAKE_FOCUS),
      )
    }
  }

  private async withdraw(): Promise<void> {
    const { x, id } = this
    x.client.UnmapWindow(id)
    // A minimised window is unmapped already, so the window manager has to be told.
    x.tellWindowManager(UNMAP_NOTIFY, 0, [x.root, id])
    await this.until(async () => !(await x.readNumbers(id, 'WM_STATE'))[0])
  }

  private async isMapped(id = this.id): Promise<boolean> {
    const asked = ask<{ mapState: number }>((reply) => this.x.client.GetWindowAttributes(id, reply))
    return Boolean((await asked.catch(() => undefined))?.mapState)
  }

  /** A window manager that does not follow is not worth a failure. */
  private async until(isSo: () => Promise<boolean>): Promise<void> {
    const deadline = Date.now() + PATIENCE_MS
    while (!(await isSo()) && Date.now() < deadline) await sleep(4)
  }
}
