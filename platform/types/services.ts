import type { EventSource } from './events'
import type { Bounds } from './window'

export interface NotificationOptions {
  title: string
  body?: string
  silent?: boolean
  onClick?: () => void
}

export interface Notifications {
  /** Answers false when the desktop has no notifications. */
  show(options: NotificationOptions): Promise<boolean>
}

/** Each of these rejects when the desktop cannot do it. Whether a path may be opened is the caller's question. */
export interface Shell {
  /** Opens an http, https or mailto address, and refuses every other. */
  openExternal(url: string): Promise<void>
  /** Opens a file or folder with its default application. */
  openPath(path: string): Promise<void>
  showItemInFolder(path: string): Promise<void>
  trashItem(path: string): Promise<void>
}

/** Needs an open window, which may be hidden. */
export interface Clipboard {
  writeText(text: string): Promise<void>
  readText(): Promise<string>
}

/** Encrypts with a key from the desktop's secret store or, without one, from a file that only the user can read. */
export interface Secrets {
  isEncryptionAvailable(): boolean
  encryptString(text: string): Buffer
  /** Throws when the bytes were altered or their key is gone. */
  decryptString(encrypted: Buffer): string
}

export interface Display {
  id: string
  bounds: Bounds
  /** The display less its panels and docks. */
  workArea: Bounds
  scaleFactor: number
}

export interface CaptureSource {
  /** "screen:N:0" or "window:N:0". */
  id: string
  name: string
  /** That of a screen's `Display`. */
  displayId?: string
  /** Pictures are data addresses. A window that does not show has no thumbnail, and some have no icon. */
  thumbnail?: string
  icon?: string
}

export interface CaptureSourceOptions {
  /** The longer side of the thumbnails, in pixels. Without it sources come without pictures, and sooner. */
  thumbnailSide?: number
}

export interface Displays {
  /** As last seen by a window; a common laptop screen before the first one has opened. */
  getPrimaryDisplay(): Display
  /** All of them, as last seen by a window. */
  getAllDisplays(): Display[]
  /** The screen first, then the windows of other programs. */
  getCaptureSources(options?: CaptureSourceOptions): Promise<CaptureSource[]>
}

export type PowerEventName = 'suspend' | 'resume' | 'lock-screen' | 'unlock-screen'
/** May be subscribed to at any time; events come once the application has started. */
export interface Power extends EventSource<Record<PowerEventName, []>> {
  /** Keeps the computer from falling asleep by itself, until the answer is called. The desktop may show the reason. */
  stayAwake(reason: string): () => void
}

export type FetchHandler = (request: Request) => Response | Promise<Response>

/** Handlers are reached by the application's own pages only, in every window. See `toPageAddress`. */
export interface Protocol {
  /** The handler sees addresses in their own form, such as "quillmere://media/home/a.wav". */
  handle(scheme: 'quillmere', handler: FetchHandler): void
  /** Answers what pages ask of "http://localhost:PORT/...", without the network in between. */
  handleLocalServer(handler: FetchHandler): void
}

export interface DisplayMediaRequest {
  videoRequested: boolean
  audioRequested: boolean
}

/** Pages reach no foreign address, so they have no proxy to set and no connections to close. */
export interface Session {
  /**
   * Decides what the application's own pages may do ("media", "notifications", ...); others may do nothing. A host
   * may ask ahead of time, once for each permission that it can grant.
   */
  setPermissionRequestHandler(handler: (permission: string) => boolean): void
  /** Chooses what a page gets when it asks to capture the screen. No source, or no handler, refuses the request. */
  setDisplayMediaRequestHandler(handler: (request: DisplayMediaRequest) => Promise<CaptureSource | undefined>): void
  /**
   * For when Linux has a new sound server. A host that stays with the old one could neither record nor play any more;
   * one whose process is among those connected has nothing to do.
   */
  renewSound(connected: number[]): Promise<void>
}

export type MediaAccessKind = 'microphone' | 'screen'

/** The system's own switches, which hold whatever the session allows. */
export interface Privacy {
  /** "unknown" where the system has no switch or does not tell. */
  getMediaAccessStatus(kind: MediaAccessKind): Promise<'granted' | 'denied' | 'unknown'>
  /** Does nothing where the system has no such page. */
  openSettings(kind: MediaAccessKind | 'files'): Promise<void>
}
