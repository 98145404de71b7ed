import { type ChildProcess, spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import type { HostLog } from '../../common/app-events'
import {
  type BrowserSetup,
  blamesSandbox,
  browserArguments,
  browserEnvironment,
  type LaunchWay,
  launchWays,
} from './command'
import { DevToolsPipe, type DevToolsSession } from './devtools'
import { isFetched } from './installed.mjs'
import { prepareProfile } from './profile'

const KEPT_OUTPUT = 4000
const CLOSING_MS = 5000
const NOBODYS_STORAGE = { origin: 'http://nobody.invalid', storageTypes: 'local_storage' }

/** The running browser. It ends by itself when its pipe closes, so it never outlives this process, even a killed one. */
export class BrowserProcess {
  readonly pipe: DevToolsPipe
  /** Answers whether it has crashed, or was killed. A computer that shuts down only asks it to end. */
  readonly exited: Promise<boolean>
  private readonly child: ChildProcess
  private readonly outputEnded: Promise<unknown>
  private output = ''

  /** Resolves once the browser answers. */
  static async launch(setup: BrowserSetup, log: HostLog): Promise<BrowserProcess> {
    await prepareProfile(setup.profileDir)
    let output = ''
    for (const way of launchWays(process.platform, process.getuid?.() === 0)) {
      if (!way.isSandboxed) {
        if (!blamesSandbox(output)) break
        log.logAbsence('sandbox', 'This machine allows root no sandbox, so the pages run without one', output)
      }
      const browser = new BrowserProcess(setup, way)
      try {
        // Also the first sign of life. No page has anything to put into the user's folders by itself.
        await browser.pipe.browser.send('Browser.setDownloadBehavior', { behavior: 'deny' })
        return browser
      } catch {
        await browser.outputEnded
        output = browser.output.trim()
      }
    }
    const remedy = isFetched(setup.executable)
      ? 'start Quillmere with "npm start"'
      : 'install the package chromium-sandbox'
    const advice = blamesSandbox(output) ? `It needs its sandbox: ${remedy}. ` : ''
    throw new Error(`The browser ${setup.executable} ended before it opened a window. ${advice}${output}`)
  }

  private constructor(setup: BrowserSetup, { before, after }: LaunchWay) {
    const [command = '', ...args] = [...before, setup.executable, ...after, ...browserArguments(setup)]
    this.child = spawn(command, args, {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      // In a group of its own, so that Ctrl+C in a terminal is the application's to handle.
      detached: process.platform !== 'win32',
      env: browserEnvironment(setup),
    })
    const remember = (text: unknown) => {
      this.output = `${this.output}${text}`.slice(-KEPT_OUTPUT)
    }
    this.child.on('error', remember).stderr?.on('data', remember)
    this.exited = new Promise((resolve) => {
      this.child.once('exit', (_code, signal) => resolve(signal !== null && signal !== 'SIGTERM'))
      this.child.once('error', () => resolve(false))
    })
    this.outputEnded = new Promise((resolve) => this.child.once('close', resolve))
    this.pipe = new DevToolsPipe(this.child.stdio[3] as Writable, this.child.stdio[4] as Readable)
  }

  get pid(): number {
    return this.child.pid ?? 0
  }

  /** Lets the browser save what the pages have stored. One of them, if any is left, helps with that. */
  async close(page?: DevToolsSession): Promise<void> {
    const timer = setTimeout(() => this.child.kill('SIGKILL'), CLOSING_MS)
    // The browser's end loses what its storage process has not read by then. That answers this after all the rest.
    await page?.send('Storage.clearDataForOrigin', NOBODYS_STORAGE).catch(() => {})
    this.pipe.browser.send('Browser.close').catch(() => {})
    await this.exited
    clearTimeout(timer)
  }
}
