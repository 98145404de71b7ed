import { PAGE_ORIGIN } from '@shared/page-address'
import { PageLoad } from '../common/channels'
import { Emitter } from '../common/emitter'
import { WindowModel } from '../common/window-model'
import type { Page, PageEvents } from '../types/window'

type WindowOpenHandler = Parameters<Page['setWindowOpenHandler']>[0]

export class MemoryPage extends Emitter<PageEvents> implements Page {
  /** Every event that the page was sent: its channel, then its arguments. */
  readonly received: [channel: string, ...args: unknown[]][] = []
  url = ''
  reloads = 0
  windowOpenHandler?: WindowOpenHandler
  private hasDevTools = false

  send = (channel: string, ...args: unknown[]) => void this.received.push([channel, ...structuredClone(args)])
  getURL = () => this.url
  reload = () => void this.reloads++
  isDevToolsOpened = () => this.hasDevTools

  openDevTools(): void {
    this.hasDevTools = true
  }

  closeDevTools(): void {
    this.hasDevTools = false
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.windowOpenHandler = handler
  }
}

/** A window without a desktop. Play the user with `observe`, `close` and `emit`; look at `state` and `options`. */
export class MemoryWindow extends WindowModel {
  readonly page = new MemoryPage()
  readonly hasDesktopFrame = this.options.frame !== false
  /** The page as a request's sender. `sender.end('reloaded')` plays its going. */
  readonly sender: PageLoad = new PageLoad(this, (channel, args) => this.page.send(channel, ...args))

  async loadPage(file: string, query?: Record<string, string>): Promise<void> {
    this.page.url = `${PAGE_ORIGIN}/${file}${query ? `?${new URLSearchParams(query)}` : ''}`
    await Promise.resolve()
    this.emit('ready-to-show')
    this.page.emit('did-finish-load')
  }

  protected carryOut(): void {}

  protected dispose(): void {
    this.sender.end('closed')
  }
}
