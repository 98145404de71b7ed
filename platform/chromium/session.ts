import { PAGE_HOST } from '@shared/page-address'
import type { Protocol } from 'devtools-protocol'
import type { CaptureSource, DisplayMediaRequest, Session } from '../types/services'
import { CAPTURE_TITLE } from './browser/command'
import type { DevToolsSession } from './browser/devtools'
import type { Runtime } from './runtime'

/** The permissions that this host can grant, with the browser's names for them. */
const GRANTABLE: Record<string, Protocol.Browser.PermissionType[]> = {
  media: ['audioCapture', 'videoCapture'],
  notifications: ['notifications'],
  'clipboard-sanitized-write': ['clipboardSanitizedWrite'],
  'display-capture': ['displayCapture'],
  'window-management': ['windowManagement'],
}

/** Long enough for the browser to list the windows once. */
const CAPTURE_TITLE_MS = 3000

export class ChromiumSession implements Session {
  private allowed: Protocol.Browser.PermissionType[] = []
  private readonly browsersByOrigin = new Map<string, DevToolsSession>()
  private chooseSource?: (request: DisplayMediaRequest) => Promise<CaptureSource | undefined>

  constructor(private readonly runtime: () => Runtime) {}

  /** The browser cannot ask when a page does, so the handler is asked about everything now. */
  setPermissionRequestHandler(handler: (permission: string) => boolean): void {
    this.allowed = Object.entries(GRANTABLE).flatMap(([name, types]) => (handler(name) ? types : []))
    for (const [origin, browser] of this.browsersByOrigin) this.grant(browser, origin).catch(() => {})
  }

  setDisplayMediaRequestHandler(handler: (request: DisplayMediaRequest) => Promise<CaptureSource | undefined>): void {
    this.chooseSource = handler
  }

  async renewSound(connected: number[]): Promise<void> {
    await this.runtime().renewSound(connected)
  }

  /** The browser denies the origin whatever is not granted here, without asking the user. */
  async grant(browser: DevToolsSession, origin: string, ...extra: Protocol.Browser.PermissionType[]): Promise<void> {
    this.browsersByOrigin.set(origin, browser)
    await browser.send('Browser.grantPermissions', { origin, permissions: [...this.allowed, ...extra] })
  }

  async chooseCapture(request: DisplayMediaRequest, runtime: Runtime): Promise<'screen' | 'window' | undefined> {
    const source = this.allowed.includes('displayCapture') ? await this.chooseSource?.(request) : undefined
    if (!source || runtime.options.isHeadless) return undefined
    const [kind, id] = source.id.split(':')
    const desktop = await runtime.desktop
    desktop?.hideCaptureNotice(PAGE_HOST).catch(() => {})
    if (kind === 'screen') return 'screen'
    await desktop?.lendTitle(Number(id), CAPTURE_TITLE, CAPTURE_TITLE_MS)
    return desktop && 'window'
  }
}
