import type { EventSource, VetoableEvent } from './events'
import type { DesktopWindow } from './window'

export type PathName = 'home' | 'appData' | 'userData' | 'temp' | 'desktop' | 'documents' | 'downloads' | 'music'

export interface StartOptions {
  /** The name that taskbars, the tray and notifications show. */
  name: string
  /** The application's reverse-domain id. */
  id: string
  /** The build's folder. It holds `renderer/` (the pages), `bridge/index.js` and `platform/`. */
  buildDir: string
  /** The address of a development server that serves the pages in place of `renderer/`. */
  devServerUrl?: string
  /** An image file for notifications and the desktop's list of applications. */
  icon?: string
  /** Handed to the bridge script. */
  isAutomation?: boolean
}

export interface HostLogLine {
  level: 'debug' | 'info' | 'warn' | 'error'
  event: string
  message: string
  context?: Record<string, unknown>
}

export interface AppEvents {
  /** A line for the application's log. Lines from before the first listener are kept for it. */
  log: [line: HostLogLine]
  /** The user picked or dropped these files or folders. Reported before any page or caller learns of them. */
  'paths-chosen': [paths: string[], how: 'open' | 'save' | 'drop']
  /** Another copy was started with these arguments, and quits. */
  'second-instance': [commandLine: string[]]
  /** The system asks to open a link. Hosts that get links as a second start never report this. */
  'open-url': [url: string]
  /** A click on the Dock icon. Hosts without a Dock icon of their own never report this. */
  activate: [hasVisibleWindows: boolean]
  'window-created': [window: DesktopWindow]
  /** The last window has closed, and the application is not quitting already. */
  'window-all-closed': []
  /** A promise that a listener returns is awaited, for a few seconds at most, before the process exits. */
  'before-quit': [event: VetoableEvent]
}

export interface App extends EventSource<AppEvents> {
  /** True when started with `--headless`: windows exist and work, but nobody sees them. */
  readonly isHeadless: boolean
  /** Needs no start. `userData` is "quillmere" inside `appData` until it is set. */
  getPath(name: PathName): string
  /** The keys, browser data and locks that the host keeps in the user-data folder. No page may ever get at them. */
  getPrivatePaths(): string[]
  setPath(name: 'userData', path: string): void
  /** The system's language, such as "en-US". */
  getLocale(): string
  /**
   * One copy runs for each user-data folder. When another holds the lock, it is told of this start
   * (`second-instance`) and the answer is false. The lock ends with the process, however that ends.
   */
  requestSingleInstanceLock(): Promise<boolean>
  /**
   * Brings the host up; call it as soon as the lock is held. It resolves quickly, and the slow part goes on beside
   * the rest of start-up until the first window needs it. Rejects, with a sentence for the user, when there is no
   * display or no browser.
   */
  start(options: StartOptions): Promise<void>
  /** Has the desktop hand links of this scheme to the application. Answers whether it now does. Call after `start`. */
  setAsDefaultProtocolClient(scheme: string): Promise<boolean>
  /** Brings the application to the front. */
  focus(): void
  /** Hides every window. */
  hide(): void
  /** Reports `before-quit`, asks every window to close, then exits with code 0. A veto of either calls it off. */
  quit(): void
  /** Exits without asking anybody. Windows still get to save their storage. */
  exit(code?: number): void
  /** Starts the application anew (or the given program) once this process has exited. Does not quit by itself. */
  relaunch(options?: { execPath?: string; args?: string[] }): void
}
