import type { SendEvent } from '@shared/types/events'
import type { EventSource, VetoableEvent } from './events'

/** In screen pixels as pages count them. */
export interface Bounds {
  x: number
  y: number
  width: number
  height: number
}

/** What a host cannot do on the desktop at hand, it goes without. */
export interface WindowOptions extends Partial<Bounds> {
  minWidth?: number
  minHeight?: number
  maxWidth?: number
  maxHeight?: number
  title?: string
  /** Default true. */
  show?: boolean
  /**
   * Default true. The user moves a frameless window by the elements whose style is `app-region: drag` (less those
   * with `no-drag`), maximises it by a double click on them, and resizes it by its edges.
   */
  frame?: boolean
  resizable?: boolean
  minimizable?: boolean
  maximizable?: boolean
  closable?: boolean
  fullscreenable?: boolean
  focusable?: boolean
  skipTaskbar?: boolean
  alwaysOnTop?: boolean
  /** Also above full-screen windows, and on every workspace. Only for a window that is not `focusable`. */
  aboveFullScreen?: boolean
  /**
   * The page then marks what it draws with `data-window-shape`: a host without transparent windows cuts this one to
   * that rounded box. Without a mark, the window is shown whole.
   */
  transparent?: boolean
  hasShadow?: boolean
  /** As "#rrggbb": shown wherever the page has not painted. */
  backgroundColor?: string
  /** Windows of the same partition share their storage, which is kept between runs. */
  partition?: string
  /** Whether the developer tools may be opened. Default true. */
  devTools?: boolean
}

export interface WindowEvents {
  /** Once, when the first page has something to show. */
  'ready-to-show': []
  show: []
  hide: []
  focus: []
  blur: []
  maximize: []
  unmaximize: []
  /** The user or the code asks to close the window. */
  close: [event: VetoableEvent]
  closed: []
}

/** Changes take effect in order and in the background; the getters answer at once with what was last asked or seen. */
export interface DesktopWindow extends EventSource<WindowEvents> {
  readonly id: number
  readonly page: Page
  /** True when the desktop draws this window's title bar and buttons, so that the page should draw none. */
  readonly hasDesktopFrame: boolean
  /** Loads a file of the pages' folder, such as "index.html". Resolves when it has loaded. */
  loadPage(file: string, query?: Record<string, string>): Promise<void>
  show(): void
  showInactive(): void
  /** The page's root element has the attribute `data-window-hidden` until the window shows again. */
  hide(): void
  focus(): void
  blur(): void
  minimize(): void
  restore(): void
  maximize(): void
  unmaximize(): void
  setFullScreen(on: boolean): void
  getBounds(): Bounds
  /** Fields that are left out keep their value. */
  setBounds(bounds: Partial<Bounds>): void
  setAlwaysOnTop(on: boolean): void
  /** Lets clicks fall through to whatever lies below. */
  setIgnoreMouseEvents(ignore: boolean, options?: { forward?: boolean }): void
  /** From 0 to 1. */
  setOpacity(opacity: number): void
  setTitle(title: string): void
  getTitle(): string
  isVisible(): boolean
  isFocused(): boolean
  isMinimized(): boolean
  isMaximized(): boolean
  isFullScreen(): boolean
  isAlwaysOnTop(): boolean
  isDestroyed(): boolean
  /** Reports `close` and, without a veto, destroys the window. */
  close(): void
  destroy(): void
}

export interface PageEvents {
  'did-start-loading': []
  'did-finish-load': []
  'did-fail-load': [failure: { errorCode: number; errorDescription: string; url: string }]
  /** The page's process has ended. `reload` revives it. */
  'render-process-gone': [details: { reason: string; exitCode: number }]
  unresponsive: []
  responsive: []
  /** Warnings (level 2) and errors (level 3) only, uncaught ones included. */
  'console-message': [details: { level: number; message: string; line: number; sourceId: string }]
}

export type WindowOpenAnswer =
  { action: 'deny' } | { action: 'allow'; options?: WindowOptions; onCreated?: (window: DesktopWindow) => void }

/** What a window shows. It never leaves the application's origin: foreign links open in the user's browser. */
export interface Page extends EventSource<PageEvents> {
  /** Sends an event. One sent while the page is loading waits for it; one sent to a destroyed window is dropped. */
  send: SendEvent
  getURL(): string
  reload(): void
  openDevTools(): void
  closeDevTools(): void
  isDevToolsOpened(): boolean
  /** Decides the page's `window.open` calls, foreign links aside. Without a handler all are denied. */
  setWindowOpenHandler(handler: (request: { url: string; features: string }) => WindowOpenAnswer): void
}

export interface WindowList {
  /** False where the desktop insists on its own title bar and buttons. */
  readonly canBeFrameless: boolean
  /** The window can be used at once; it appears in the background. */
  create(options?: WindowOptions): DesktopWindow
  getAll(): DesktopWindow[]
  getFocused(): DesktopWindow | undefined
}
