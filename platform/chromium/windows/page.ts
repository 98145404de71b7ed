/*
 * Runs one window's page over the browser's debugging protocol, from its first navigation to the
 * end of its connection. The constructor starts preparing the tab at once: listeners, guards, the
 * cookie and the first script are set up there, and `load`, `reload` and other work on the tab
 * wait for it through `prepared`. Browser events then pass through `follow`, which keeps the
 * current address, tells the connection when a page is replaced and emits the page's own events.
 * `load` waits for those events in turn.
 */
import { randomBytes } from 'node:crypto'
import { PAGE_HOST } from '@shared/page-address'
import { messageOf } from '../../common/app-events'
import { Emitter } from '../../common/emitter'
import type { Page, PageEvents } from '../../types/window'
import type { Tab } from '../browser/tab'
import type { PageSettings } from '../controls'
import { HOME_PAGE } from '../serving/routes'
import { PageConnection } from './connection'
import type { WindowContext } from './context'
import { watchConsole, watchResponsiveness } from './diagnostics'
import { allowQuestion, askBeforeClosing, keepAtOrigin } from './guards'
import type { HostWindow } from './host-window'
import { WindowControls } from './page-controls'

/** The browser's number for a failure that it has no better number for. */
const FAILED = -2

/** Else the window is as small as the browser's first one. */
const TOOLS_SIZE = { width: 1000, height: 700 }

export class ChromiumPage extends Emitter<PageEvents> implements Page {
  private readonly host: string
  private readonly key = randomBytes(24).toString('hex')
  private readonly controls: WindowControls
  private readonly connection: PageConnection
  private readonly prepared: Promise<Tab>
  private url = ''
  /**
   * Set as soon as opening begins, so a second call finds it before the browser has answered. The
   * promise itself also tells one opening from a later one.
   */
  private devToolsId?: Promise<string>
  private wasReadyToShow = false
  private isConsoleWatched = false

  constructor(
    private readonly window: HostWindow,
    private readonly context: WindowContext,
  ) {
    super()
    // A partition becomes part of the host, and so of the page's origin. "persist:Mail-2" is
    // lowercased, loses its prefix and the hyphen, and puts "mail2" before the page host. If
    // nothing is left, the plain host is used.
    const partition = window.options.partition?.toLowerCase().replace(/^persist:|[^a-z0-9]/g, '')
    this.host = partition ? `${partition}.${PAGE_HOST}` : PAGE_HOST
    this.controls = new WindowControls(window, context, this.host)
    this.connection = new PageConnection(window, context.receiver, this.controls.run, context.app)
    context.runtime.server.doors.set(this.key, {
      take: (socket, loadId) => this.connection.take(socket, loadId),
      renewCookie: () => this.inBackground('It got no new cookie', (tab) => this.giveCookie(tab)),
    })
    this.prepared = window.tab.then((tab) => this.prepare(tab).then(() => tab))
    // Whoever waits for `prepared` still meets its failure. This handler only keeps it from
    // counting as an unhandled rejection while nobody waits.
    this.prepared.catch(() => {})
  }

  override on<Name extends keyof PageEvents>(name: Name, listener: (...args: PageEvents[Name]) => unknown): this {
    // Watching makes the browser report every line that the page prints, so it waits until somebody listens.
    if (name === 'console-message' && !this.isConsoleWatched) {
      this.isConsoleWatched = true
      this.inBackground('Its console could not be watched', (tab) => watchConsole(tab, this))
    }
    return super.on(name, listener)
  }

  async load(file: string, query?: Record<string, string>): Promise<void> {
    const url = `http://${this.host}/${file === HOME_PAGE ? '' : file}${query ? `?${new URLSearchParams(query)}` : ''}`
    this.url = url
    try {
      const tab = await this.prepared
      // Listens before it navigates, since a quick page could finish before the browser's reply is
      // handled. A crash or a closed window also ends the wait, which would hang otherwise; the
      // check further down turns both into errors.
      const loaded = new Promise<void>((resolve) => {
        this.once('did-finish-load', resolve)
        this.once('render-process-gone', () => resolve())
        this.window.once('closed', resolve)
      })
      const { errorText } = await tab.session.send('Page.navigate', { url })
      if (errorText) throw new Error(`${file} did not load: ${errorText}`)
      await loaded
      // From here on the caller counts on its `close` event. A crashed page would never answer.
      if (!tab.isCrashed) await allowQuestion(tab.session)
      if (tab.isCrashed || this.window.isDestroyed()) throw new Error(`${file} went away while it was loading`)
    } catch (error) {
      // A failed load also makes a window that still exists ready to show, so whoever waits for
      // that event is not left waiting. The caller gets the error as well.
      this.emit('did-fail-load', { errorCode: FAILED, errorDescription: messageOf(error), url })
      this.becomeReadyToShow()
      throw error
    }
  }

  send(channel: string, ...args: unknown[]): void {
    this.connection.send(channel, args)
  }

  getURL(): string {
    return this.url
  }

  reload(): void {
    this.inBackground('Its page did not reload', (tab) => tab.session.send('Page.reload'))
  }

  setWindowOpenHandler(handler: Parameters<Page['setWindowOpenHandler']>[0]): void {
    this.controls.windowOpenHandler = handler
  }

  isDevToolsOpened(): boolean {
    return this.devToolsId !== undefined
  }

  openDevTools(): void {
    if (this.devToolsId || this.window.options.devTools === false) return
    const opening = this.prepared.then(async ({ browser, targetId }) => {
      const tools = await browser.send('Target.openDevTools', { targetId })
      const forget = (gone: { targetId: string }) => {
        if (gone.targetId !== tools.targetId) return
        browser.off('Target.targetDestroyed', forget)
        // A close and a new opening may have put another promise here, which the end of the old
        // tools must not clear.
        if (this.devToolsId === opening) this.devToolsId = undefined
      }
      browser.on('Target.targetDestroyed', forget)
      const { windowId } = await browser.send('Browser.getWindowForTarget', tools)
      await browser.send('Browser.setWindowBounds', { windowId, bounds: TOOLS_SIZE })
      return tools.targetId
    })
    this.devToolsId = opening
    opening.catch((error) => {
      this.devToolsId = undefined
      this.window.report('The developer tools did not open', error)
    })
  }

  closeDevTools(): void {
    const { devToolsId } = this
    // Cleared first, so the tools count as closed at once and can be opened again. The closing
    // itself waits for the opening, which alone yields the target's id.
    this.devToolsId = undefined
    if (!devToolsId) return
    this.inBackground('The developer tools did not close', async ({ browser }) =>
      browser.send('Target.closeTarget', { targetId: await devToolsId }),
    )
  }

  /** Runs one of the browser's editing commands on whatever has the focus in the page. */
  edit(command: string): void {
    this.inBackground('An editing command failed', (tab) =>
      tab.session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }),
    )
  }

  dispose(): void {
    this.context.runtime.server.doors.delete(this.key)
    this.connection.end('closed')
  }

  private async prepare(tab: Tab): Promise<void> {
    const { session } = this.context
    const origin = `http://${this.host}`
    const color = parseColor(this.window.options.backgroundColor)
    // The listeners come first, so that nothing the tab tells during the steps below is missed.
    // Those steps run side by side, and if one fails, `prepared` fails and `load` does not
    // navigate.
    this.follow(tab)
    watchResponsiveness(tab, this.window, this)
    await Promise.all([
      tab.session.send('Page.addScriptToEvaluateOnNewDocument', { source: this.firstScript() }),
      this.giveCookie(tab),
      color && tab.session.send('Emulation.setDefaultBackgroundColorOverride', { color }),
      session.grant(tab.browser, origin),
      keepAtOrigin(tab, origin),
      askBeforeClosing(tab, this.window),
      tab.surroundings,
    ])
  }

  private giveCookie({ browser }: Tab): Promise<unknown> {
    const { cookie } = this.context.runtime.server
    const attributes = { url: `http://${this.host}`, httpOnly: true, sameSite: 'Strict' } as const
    return browser.send('Storage.setCookies', { cookies: [{ ...cookie, ...attributes }] })
  }

  /** The connection and its key stay in a closure, where only the given script can see them. */
  private firstScript(): string {
    const { runtime, script } = this.context
    const { hasDesktopFrame, options } = this.window
    const settings: PageSettings = {
      host: this.host,
      key: this.key,
      arch: process.arch,
      isAutomation: runtime.options.isAutomation ?? false,
      isMovable: !hasDesktopFrame,
      isResizable: !hasDesktopFrame && options.resizable !== false,
      isTransparent: options.transparent ?? false,
    }
    // The given script runs only if `connect` returns a shell. The line breaks around it keep a
    // `//` comment on its last line from swallowing the closing brackets.
    return `(() => {
      ${runtime.readBuilt('platform/transport.js')}
      const pageShell = transport.connect(${JSON.stringify(settings)});
      if (pageShell) (() => {\n${runtime.readBuilt(script)}\n})()
    })()`
  }

  private follow(tab: Tab): void {
    const { session, targetId } = tab
    // False until a page has arrived, and again while the browser shows its own page for an
    // address it could not reach. The load event of such a page must not count as a finished load.
    let isOurs = false
    let isFirst = true
    session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      if (frameId !== targetId) return
      if (!/sameDocument/i.test(navigationType)) this.connection.noteLoadBegun()
      this.emit('did-start-loading')
    })
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === targetId) this.url = url
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== targetId) return
      this.connection.notePageReplaced()
      isOurs = !frame.unreachableUrl
      this.url = frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? '')
      // Else "back" would lead to the empty page.
      if (isFirst) session.send('Page.resetNavigationHistory').catch(() => {})
      isFirst = false
    })
    session.on('Page.loadEventFired', () => {
      if (!isOurs) return
      // Quoted as JSON, so that a quote in the title does not end the string in the expression.
      // `||=` leaves a title that the page has set itself.
      const title = JSON.stringify(this.window.getTitle() || this.context.runtime.options.name)
      tab.run(`document.title ||= ${title}`).catch(() => {})
      this.becomeReadyToShow()
      this.emit('did-finish-load')
    })
    tab.on('crashed', (details) => {
      this.connection.end('crashed')
      this.emit('render-process-gone', details)
    })
    // With the whole browser, which then takes the window along.
    tab.on('gone', () => tab.isCrashed && this.connection.end('crashed'))
  }

  private becomeReadyToShow(): void {
    // Failed loads and finished ones both lead here, reloads included, but the window hears of it
    // only once.
    if (this.wasReadyToShow || this.window.isDestroyed()) return
    this.wasReadyToShow = true
    this.window.emit('ready-to-show')
  }

  private inBackground(failure: string, work: (tab: Tab) => Promise<unknown>): void {
    this.prepared.then(work).catch((error) => this.window.report(failure, error))
  }
}

function parseColor(color = '') {
  // "#ff8000" gives 255, 128 and 0. Other forms, such as "#fff" or a colour's name, give
  // undefined, and `prepare` then sends no background colour.
  if (!/^#[0-9a-f]{6}$/i.test(color)) return undefined
  const [r = 0, g = 0, b = 0] = Buffer.from(color.slice(1), 'hex')
  return { r, g, b }
}
