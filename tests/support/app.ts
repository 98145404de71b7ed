import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, delimiter, dirname, join } from 'node:path'
import type { BridgeGlobals } from '@shared/types/bridge'
import { type Browser, chromium, type Locator, type Page } from 'playwright-core'
import { buildFolder } from '../../scripts/setup/folders.mjs'
import { createPrivateHome, startDisplay, type TestDisplay } from './desktop'
import { descendantsOf, listProcesses } from './processes'
import { PATIENCE_MS, waitFor } from './wait'

export interface AppOptions {
  /** "x11" is a display of its own with a window manager, "bare-x11" one without. Default "headless". */
  display?: 'headless' | 'x11' | 'bare-x11'
  env?: Record<string, string>
  args?: string[]
  /** Default: the release build. */
  buildDir?: string
  /** The command that starts the application, before the command of its own. It must take that one's place. */
  launcher?: (userData: string) => string[]
  /** Fills the user-data folder before the first start. */
  prepare?: (userData: string) => unknown
}

/** Starts the built application with folders of its own, and resolves when its main page has loaded. */
export async function startApp(options: AppOptions = {}): Promise<TestApp> {
  const app = await createApp(options)
  try {
    return await app.start()
  } catch (error) {
    await app.dispose()
    throw error
  }
}

/** Everything but the start, for a test of a start that fails: see `run`. */
export async function createApp(options: AppOptions = {}): Promise<TestApp> {
  const { display = 'headless' } = options
  const desktop = display === 'headless' ? undefined : await startDisplay({ isBare: display === 'bare-x11' })
  const app = new TestApp(options, desktop)
  await options.prepare?.(app.userData)
  return app
}

/** The real application, driven from outside. End with `dispose`. */
export class TestApp {
  private readonly root = mkdtempSync(join(tmpdir(), 'qm-journey-'))
  readonly userData = join(this.root, 'user-data')
  /** The user's home folder: a place for files that are not the application's own. */
  readonly home = join(this.root, 'home')
  private readonly privateHome = createPrivateHome(this.home)
  /** The links and paths that the application asked the desktop to open. */
  readonly opened = this.privateHome.opened
  /** The main window's page. A restart brings a new one. */
  page!: Page
  process!: ChildProcess
  /** What the main process has printed, over all its starts. */
  output = ''
  private browser?: Browser
  /** With their commands, for the system gives the number of a process that has ended to others. */
  private readonly everSeen = new Map<number, string>()

  constructor(
    private readonly options: AppOptions,
    readonly desktop?: TestDisplay,
  ) {
    mkdirSync(this.userData)
  }

  async start(): Promise<this> {
    const portFile = join(this.userData, 'browser', 'DevToolsActivePort')
    rmSync(portFile, { force: true })
    const before = this.output.length
    this.process = this.spawn(['--remote-debugging-port=0'])
    const port = await this.whileRunning('the browser', () => existsSync(portFile) && readFileSync(portFile, 'utf8'))
    const address = `http://127.0.0.1:${Number.parseInt(port, 10)}`
    this.browser = await chromium.connectOverCDP(address, { timeout: PATIENCE_MS })
    this.browser.contexts()[0]!.setDefaultTimeout(PATIENCE_MS)
    // The host answers the pages' "leave this page?" itself; without a listener Playwright would answer too.
    this.browser.contexts()[0]!.on('dialog', () => {})
    this.page = await this.findPage(/^http:\/\/quillmere\.localhost\/(?!@shell)/)
    // Until the page has asked what is in line, it would also start runs that a test adds and ends itself.
    await this.whileRunning('the line', () => this.output.includes('runHistory.takeUpQueue', before))
    return this
  }

  /** Starts one more process on the same folders, and answers when it has ended. */
  async run(...args: string[]): Promise<{ code: number | null; output: string }> {
    const from = this.output.length
    const [code] = await once(this.spawn(args), 'close')
    return { code, output: this.output.slice(from) }
  }

  action<Result = unknown>(path: string, ...args: unknown[]): Promise<Result> {
    return this.request('action', path, args)
  }

  database<Result = unknown>(path: string, ...args: unknown[]): Promise<Result> {
    return this.request('database', path, args)
  }

  /** Answers a list that grows by the arguments of each event, until the page is reloaded. */
  async collectEvents(channel: string, page = this.page): Promise<unknown[][]> {
    const events: unknown[][] = []
    const name = `collect${Math.random().toString(36).slice(2)}`
    await page.exposeFunction(name, (...args: unknown[]) => events.push(args))
    await page.evaluate(`void shellBridge.on(${JSON.stringify(channel)}, ${name})`)
    return events
  }

  /** Waits for the window whose address matches, such as /caption\.html/, and for its page to load. */
  async findPage(address: RegExp): Promise<Page> {
    const pages = () => this.browser!.contexts()[0]!.pages()
    const page = await this.whileRunning(`the page ${address}`, () => pages().find((each) => address.test(each.url())))
    await page.waitForLoadState()
    return page
  }

  /** All that it has said of itself, on the terminal and in its log files. */
  logged(): string {
    const files = readdirSync(join(this.userData, 'data', 'logs'), { recursive: true, withFileTypes: true })
    const texts = files.flatMap((file) => (file.isFile() ? readFileSync(join(file.parentPath, file.name), 'utf8') : []))
    return [this.output, ...texts].join('\n')
  }

  /** Drops files from the disk on an element, as a file manager would. */
  async dropFiles(target: Locator, files: string[]): Promise<void> {
    await target.scrollIntoViewIfNeeded()
    const box = (await target.boundingBox())!
    const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
    const session = await target.page().context().newCDPSession(target.page())
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', {
        type,
        ...place,
        data: { items: [], files, dragOperationsMask: 1 },
      })
    }
    await session.detach()
  }

  /** Answers the next file dialog with one path, or several of one folder; with none, cancels it. */
  async answerFileDialog(...paths: string[]): Promise<void> {
    const dialog = await this.findPage(/@shell\/dialog/)
    const [first] = paths
    if (!first) return closeBy(dialog, 'Cancel')
    const name = dialog.getByLabel('Name or path')
    await name.fill(paths.length > 1 ? dirname(first) : first)
    if (paths.length > 1) {
      await name.press('Enter')
      await dialog.getByLabel('Folder contents').selectOption(paths.map((path) => ({ label: basename(path) })))
    }
    if (existsSync(first) && (await dialog.getByRole('button', { name: 'Save' }).isVisible())) {
      await name.press('Enter')
      return closeBy(dialog, 'Replace')
    }
    await closeBy(dialog, /^(Open|Save|Choose folder)$/)
  }

  /** Has the user pick a path, or several, and answers what the page gets. */
  async pickFiles(request: { directory?: boolean }, ...paths: string[]): Promise<string[]> {
    // A page is there a moment before its window, and no dialog opens for a window that nobody has before them.
    await waitFor(
      'the focus',
      async () => (await this.action<{ isFocused: boolean }>('windows.getFrameState')).isFocused,
    )
    const picking = this.action<string[]>('file.selectFiles', request)
    const [picked] = await Promise.all([picking, this.answerFileDialog(...paths)])
    return picked
  }

  /** Presses a button of the next message box, and answers what the box said. */
  async answerMessageBox(button: string): Promise<string> {
    const dialog = await this.findPage(/@shell\/dialog/)
    const text = await dialog.getByRole('alertdialog').innerText()
    await closeBy(dialog, button)
    return text
  }

  /** Of the whole display where there is one, else of the main page. */
  async screenshot(file: string): Promise<void> {
    mkdirSync(dirname(file), { recursive: true })
    await (this.desktop ? this.desktop.screenshot(file) : this.page.screenshot({ path: file }))
  }

  /** Asks the application to end, as a logout does, and answers its exit code. */
  quit(): Promise<number | null> {
    return this.endBy(() => this.process.kill('SIGTERM'))
  }

  async kill(): Promise<void> {
    await this.endBy(() => this.process.kill('SIGKILL'))
  }

  /** Does something that should end the application, and answers its exit code. */
  async endBy(deed: () => unknown): Promise<number | null> {
    if (this.hasEnded) return this.process.exitCode
    for (const { pid, command } of descendantsOf(this.process.pid!)) this.everSeen.set(pid, command)
    await Promise.all([once(this.process, 'exit'), deed()])
    return this.process.exitCode
  }

  async restart(): Promise<this> {
    await this.quit()
    return this.start()
  }

  /** What is left of the application after its end: `await expect.poll(() => app.leftProcesses()).toEqual([])`. */
  leftProcesses(): string[] {
    return listProcesses()
      .filter(({ pid, command }) => this.everSeen.get(pid) === command || command.includes(this.root))
      .map(({ command }) => command)
  }

  async dispose(): Promise<void> {
    try {
      if (this.process) await this.kill()
      await waitFor('the last process to end', () => this.leftProcesses().length === 0)
    } finally {
      this.desktop?.stop()
      rmSync(this.root, { recursive: true, force: true, maxRetries: 3 })
    }
  }

  /** The main process, without a debugging port unless the arguments ask for one. */
  spawn(args: string[]): ChildProcess {
    const { desktop, options } = this
    const commandLine = [...(desktop ? [] : ['--headless']), ...(options.args ?? []), ...args]
    // No test asks the downloader's publisher for its newest version; nothing can answer at this address.
    const nobody = { QM_GITHUB_API_URL: 'http://127.0.0.1:1' }
    const own = { ...this.privateHome.env, ...desktop?.env, ...nobody, QM_APP_USER_DATA_DIR: this.userData }
    const words = [process.execPath, join(options.buildDir ?? buildFolder(), 'main', 'index.js'), ...commandLine]
    const [command = '', ...rest] = [...(options.launcher?.(this.userData) ?? []), ...words]
    const env = { ...process.env, ...own, ...options.env }
    // A test with programs of its own must not open the desktop's either.
    env.PATH = `${this.privateHome.programs}${delimiter}${env.PATH}`
    const child = spawn(command, rest, {
      env,
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    for (const stream of [child.stdout, child.stderr]) {
      stream.on('data', (text) => {
        this.output += text
      })
    }
    return child
  }

  private get hasEnded(): boolean {
    return this.process.exitCode !== null || this.process.signalCode !== null
  }

  private whileRunning<Found>(what: string, look: () => Found | undefined | false): Promise<Found> {
    return waitFor(what, () => {
      if (this.hasEnded) throw new Error(`The application ended while we waited for ${what}:\n${this.output}`)
      return look()
    })
  }

  /** Fails with exactly the message that the page got. */
  private async request<Result>(kind: 'action' | 'database', path: string, args: unknown[]): Promise<Result> {
    const outcome = await this.page.evaluate(
      (call) =>
        (globalThis as unknown as BridgeGlobals).api[call.kind](call.path, ...call.args).then(
          (value) => ({ value }),
          (error: Error) => ({ failure: error.message }),
        ),
      { kind, path, args },
    )
    if ('failure' in outcome) throw new Error(outcome.failure)
    return outcome.value as Result
  }
}

/** Presses the button that closes a window, and resolves when its page has gone. */
export async function closeBy(window: Page, button: string | RegExp): Promise<void> {
  const closed = window.waitForEvent('close')
  // The window may be gone before the click is confirmed.
  const clicked = window
    .getByRole('button', { name: button, exact: true })
    .click()
    .catch(() => {})
  await Promise.all([closed, clicked])
}
