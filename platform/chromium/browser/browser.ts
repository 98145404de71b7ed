/*
 * Keeps the set of open tabs in step with what the browser reports about its targets. A window
 * that attaches does not say who asked for it, so receiveTab leaves a resolver in onNextTab before
 * the window is requested, and greet hands the next page to it. The set also decides the end: when
 * the last tab leaves it the process is closed, and when the process exits first, the tabs still
 * there are marked and forgotten.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import type { HostLog } from '../../common/app-events'
import { withDeadline } from '../../common/deadline'
import { Emitter } from '../../common/emitter'
import type { X11Desktop } from '../../linux/x11-desktop'
import type { BrowserSetup } from './command'
import { BrowserProcess } from './process'
import { Tab } from './tab'

const OPENING_MS = 60_000
const MOST_ATTEMPTS = 10
const RETRY_MS = 100

/** One run of the browser, and its windows. It starts with one window; every other is opened by one that is there. */
export class Browser extends Emitter<{ lost: [] }> {
  readonly tabs = new Set<Tab>()
  private spare?: Promise<Tab>
  private onNextTab?: (tab: Tab) => void
  private closing?: Promise<void>

  /**
   * The native window is claimed without waiting for the launch, because the first window may show
   * before the launch resolves.
   */
  static async launch(setup: BrowserSetup, desktop: Promise<X11Desktop | undefined>, log: HostLog): Promise<Browser> {
    const launching = BrowserProcess.launch(setup, log)
    const native = desktop.then((x11) => x11?.claimNextWindow())
    return new Browser(await launching, setup, desktop, native, log)
  }

  private constructor(
    private readonly process: BrowserProcess,
    private readonly setup: BrowserSetup,
    private readonly desktop: Promise<X11Desktop | undefined>,
    firstNative: Promise<Tab['native']>,
    private readonly log: HostLog,
  ) {
    super()
    const { browser } = process.pipe
    // These listeners must stand before the commands below are sent: turning on auto-attach also
    // reports the window that is already open.
    browser.on('Target.attachedToTarget', (event) => this.greet(event))
    browser.on('Target.detachedFromTarget', ({ targetId }) => this.forget(this.find(targetId)))
    browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      const tab = this.find(targetId)
      if (tab) tab.isCrashed = true
      tab?.emit('crashed', { reason: status, exitCode: errorCode })
    })
    process.exited.then((hasCrashed) => {
      if (!this.closing && this.tabs.size > 0) this.emit('lost')
      // Set before the loop, because forget calls close for the last tab and would otherwise ask
      // an ended process to close.
      this.closing ??= Promise.resolve()
      for (const tab of this.tabs) {
        tab.isCrashed ||= hasCrashed
        this.forget(tab)
      }
    })

    const filter = [{ type: 'page' }]
    this.spare = this.receiveTab(firstNative, () =>
      Promise.all([
        // The developer tools are of no kind of their own.
        browser.send('Target.setDiscoverTargets', { discover: true, filter: [...filter, { type: 'other' }] }),
        browser.send('Target.setAutoAttach', {
          autoAttach: true,
          waitForDebuggerOnStart: false,
          flatten: true,
          filter,
        }),
      ]),
    )
    // Whoever takes the spare window hears of its failure.
    this.spare.catch(() => {})
  }

  get pid(): number {
    return this.process.pid
  }

  get isClosing(): boolean {
    return this.closing !== undefined
  }

  /** One at a time: a new window is told from others only by being the next to appear. */
  async openTab(): Promise<Tab> {
    const { spare } = this
    // Cleared before anything is awaited, so that a second caller cannot get the same tab and a
    // failed spare is reported once.
    this.spare = undefined
    if (spare) return spare

    // Only a window without an address bar opens another without one.
    const opener = [...this.tabs].find((tab) => !tab.isCrashed) ?? (await this.reviveOne())
    // The claim comes before the request for the window; its result is awaited in receiveTab, once
    // the tab has attached.
    const native = (await this.desktop)?.claimNextWindow()
    return this.receiveTab(native, () => this.askForWindow(opener))
  }

  async closeTab(tab: Tab): Promise<void> {
    // A tab deleted here is no longer found when its detachment is reported, so closing it this
    // way emits no "gone".
    if (!this.tabs.delete(tab)) return
    // The set is empty by now, so the tab is passed along for its session. Of two tabs, the first
    // to close ends just its target, the second ends the browser.
    if (this.tabs.size === 0) await this.close([tab])
    else await tab.browser.send('Target.closeTarget', { targetId: tab.targetId }).catch(() => {})
  }

  close(tabs: Iterable<Tab> = this.tabs): Promise<void> {
    this.closing ??= this.process.close([...tabs].find(({ isCrashed }) => !isCrashed)?.session)
    return this.closing
  }

  /** A page that is being replaced by the next takes the script with it, before or after it has run. */
  private async askForWindow(opener: Tab): Promise<void> {
    const script = `open(${JSON.stringify(this.setup.blankUrl)}, '', 'popup,noopener,width=400,height=300')`
    // greet clears onNextTab when the window attaches, so a script that ran but lost its answer is
    // not run again. Ten failures mean nine pauses of 100 ms, then the last error is thrown.
    for (let attempt = 1; this.onNextTab; attempt++) {
      try {
        return await opener.run(script)
      } catch (error) {
        if (attempt === MOST_ATTEMPTS) throw error
        await sleep(RETRY_MS)
      }
    }
  }

  private async receiveTab(native: Promise<Tab['native']> | undefined, open: () => Promise<unknown>): Promise<Tab> {
    const attached = new Promise<Tab>((resolve) => {
      // The executor runs at once, so the resolver is in place before open() is called.
      this.onNextTab = resolve
    })
    const opening = async () => {
      const [tab] = await Promise.all([attached, open()])
      tab.native = await native
      return tab
    }
    // The race also handles this rejection when the browser ends long after the tab has opened.
    const ended = this.process.exited.then(() => Promise.reject(new Error('The browser ended while a window opened')))
    try {
      return await withDeadline(Promise.race([opening(), ended]), OPENING_MS, 'The window did not open')
    } finally {
      // After a failure or timeout, a window that still turns up is a stray one to greet, which
      // closes it.
      this.onNextTab = undefined
    }
  }

  private greet({ sessionId, targetInfo: { targetId, url } }: Protocol.Target.AttachedToTargetEvent): void {
    if (url.startsWith('devtools://')) return
    const { pipe } = this.process
    if (!this.onNextTab) {
      this.log.log('debug', 'stray-window', 'Closed a window that the browser opened by itself')
      pipe.browser.send('Target.closeTarget', { targetId }).catch(() => {})
      return
    }
    const tab = new Tab(targetId, pipe.session(sessionId), pipe.browser)
    this.tabs.add(tab)
    this.onNextTab(tab)
    this.onNextTab = undefined
  }

  private async reviveOne(): Promise<Tab> {
    const [tab] = this.tabs
    if (!tab) throw new Error('The browser has no window left')
    // Listening starts before the reload, or a quick navigation could be missed.
    const loaded = new Promise((resolve) => tab.session.once('Page.frameNavigated', resolve))
    await tab.session.send('Page.reload')
    await withDeadline(loaded, OPENING_MS, 'The crashed page did not come back')
    return tab
  }

  private find(targetId?: string): Tab | undefined {
    return [...this.tabs].find((tab) => tab.targetId === targetId)
  }

  private forget(tab?: Tab): void {
    if (!tab) return
    this.tabs.delete(tab)
    if (this.tabs.size === 0) this.close()
    tab.emit('gone')
  }
}
