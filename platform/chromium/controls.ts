import type { DisplayMediaRequest } from '../types/services'
import type { Bounds } from '../types/window'

/** What the host's own script in a page asks of the host. The application's code never sees these. */
export interface PageControls {
  /** The page has loaded, been resized, or gained or lost the focus. */
  changed(hasFocus: boolean): void
  pressShortcut(shortcut: string): void
  openWindow(url: string, features: string): void
  /** The path of the file that `FILE_HOLDER` gives for this number. */
  findPath(fileNumber: number): Promise<string>
  /** The pointer has come this far since it took hold of the title bar or an edge. */
  drag(grip: Grip, dx: number, dy: number, isFirst: boolean): void
  toggleMaximized(): void
  /** The window shows no more of its page than this box. The colour, as 0xrrggbb, is there before the page is drawn. */
  cut(box: Bounds, cornerRadius: number, color: number): void
  /** Readies the browser to capture the source that the application chooses, and answers its kind. */
  chooseCapture(request: DisplayMediaRequest): Promise<'screen' | 'window' | undefined>
  /** The page has stored these texts, or removed those that are nothing. */
  store(changes: Record<string, string | null>): void
}

/** The title bar, or an edge or corner by its compass points. */
export type Grip = 'title' | 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw'

export interface PageSettings {
  host: string
  /** Opens this window's socket. */
  key: string
  arch: string
  isAutomation: boolean
  isMovable: boolean
  isResizable: boolean
  isTransparent: boolean
}

export const SOCKET_PATH = '/@shell/socket'
export const STORED_PATH = '/@shell/stored'
/** The code with which a page closes its socket when it is unloaded. A crashed page closes it with another. */
export const PAGE_LEFT = 4000
export const FILE_HOLDER = '__shellFile'
