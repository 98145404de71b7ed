import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { PAGE_ORIGIN } from '@shared/page-address'
import pLimit from 'p-limit'
import { type HostLog, messageOf } from '../common/app-events'
import { findDescendants } from '../linux/process-tree'
import { X11Desktop } from '../linux/x11-desktop'
import type { SourceWindow } from '../linux/x11-sources'
import type { StartOptions } from '../types/app'
import { Browser } from './browser/browser'
import { type BrowserSetup, findBrowser } from './browser/command'
import { PROFILE_FOLDER } from './browser/profile'
import type { Tab } from './browser/tab'
import { PageStorage } from './page-storage'
import { BLANK_PATH, PageServer } from './serving/page-server'
import type { PageRoutes } from './serving/routes'

const SOUND_PROCESS = '--utility-sub-type=audio.mojom.AudioService'

export interface RuntimeOptions extends StartOptions {
  userData: string
  isHeadless: boolean
}

/** What a started host runs on: the page server, the browser and, on Linux, the X server. */
export class Runtime {
  readonly desktop: Promise<X11Desktop | undefined>
  /** Why the browser did not start, or that it ended unasked. */
  failure?: string
  private readonly setup: Omit<BrowserSetup, 'executable'>
  private browser: Promise<Browser>
  private readonly inTurn = pLimit(1)
  private isStopped = false

  static async start(options: RuntimeOptions, routes: PageRoutes, log: HostLog): Promise<Runtime> {
    if (process.platform === 'linux' && !options.isHeadless && !process.env.DISPLAY) {
      throw new Error('There is no display. To run without one: npm start -- --headless --remote-debugging-port=9222')
    }
    // Without a browser, nothing else is worth starting.
    findBrowser()
    const storage = new PageStorage(path.join(options.userData, PROFILE_FOLDER, 'stored.json'))
    return new Runtime(options, await PageServer.listen(options, routes, storage, log), log)
  }

  private constructor(
    readonly options: RuntimeOptions,
    readonly server: PageServer,
    private readonly log: HostLog,
  ) {
    const { userData, isHeadless, name } = options
    // The browser names its X windows after its first address, so this mark tells ours from another copy's.
    const mark = createHash('sha256').update(userData).digest('hex').slice(0, 12)
    const blankUrl = `${PAGE_ORIGIN}${BLANK_PATH}${mark}`
    const profileDir = path.join(userData, PROFILE_FOLDER)
    this.setup = { profileDir, port: server.port, blankUrl, isHeadless }
    const hasX11 = process.platform === 'linux' && !isHeadless
    // A turn later: the browser takes longest, so it is started first.
    this.desktop = new Promise(setImmediate).then(() => (hasX11 ? X11Desktop.connect(mark, name, log) : undefined))
    this.browser = this.launch()
  }

  readBuilt(file: string): string {
    return readFileSync(path.join(this.options.buildDir, file), 'utf8')
  }

  /** The browser ends with its last window, and is started again for the next. */
  openTab(): Promise<Tab> {
    return this.inTurn(async () => {
      if (this.isStopped) throw new Error('The application is quitting')
      const browser = await this.browser
      if (browser.isClosing) {
        await browser.close()
        this.browser = this.launch()
      }
      return (await this.browser).openTab()
    })
  }

  /** The windows of other programs. None of the browser's is among them, nor its notice that something is captured. */
  async listForeignWindows(): Promise<SourceWindow[]> {
    const [desktop, browser] = await Promise.all([this.desktop, this.browser])
    return desktop?.listWindows(browser.pid) ?? []
  }

  /** The browser starts its process for sound anew when a page next needs it. */
  async renewSound(connected: number[]): Promise<void> {
    const { pid } = await this.browser
    const lost = findDescendants(pid, SOUND_PROCESS).filter((each) => !connected.includes(each))
    for (const each of lost) process.kill(each, 'SIGKILL')
  }

  closeTab(tab: Tab): Promise<void> {
    return this.inTurn(async () => (await this.browser).closeTab(tab))
  }

  /** A living page, for what only a page can do. */
  async anyTab(): Promise<Tab> {
    const { tabs } = await this.inTurn(() => this.browser)
    const tab = [...tabs].find(({ isCrashed }) => !isCrashed)
    if (!tab) throw new Error('No window is open')
    return tab
  }

  async stop(): Promise<void> {
    this.isStopped = true
    const browser = await this.browser.catch(() => undefined)
    await browser?.close()
    this.server.close()
    await this.server.storage.save()
  }

  private launch(): Promise<Browser> {
    // Found anew, for the browser that the set-up fetched may have made way for a newer one.
    const browser = Browser.launch({ ...this.setup, executable: findBrowser() }, this.desktop, this.log)
    const fail = (message: string, cause?: unknown) => {
      this.failure = cause ? messageOf(cause) : message
      this.log.log('error', 'browser', message, cause)
    }
    browser.then(
      (running) => running.once('lost', () => fail('The browser ended unasked')),
      (error) => fail('The browser did not start', error),
    )
    return browser
  }
}
