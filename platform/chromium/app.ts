import { spawn } from 'node:child_process'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { AppEmitter } from '../common/app-events'
import { withDeadline } from '../common/deadline'
import { Veto } from '../common/emitter'
import { registerLinkHandler } from '../common/link-handler'
import { systemPath } from '../common/paths'
import { KEY_FILE } from '../common/secrets'
import { type InstanceLock, LOCK_FILES, takeInstanceLock } from '../common/single-instance'
import type { App, PathName, StartOptions } from '../types/app'
import type { DesktopWindow } from '../types/window'
import { optionsOf } from './browser/command'
import { PROFILE_FOLDER } from './browser/profile'
import { Runtime } from './runtime'
import type { PageRoutes } from './serving/routes'

const BEFORE_QUIT_MS = 5000
/** What is cut off then has to bear a loss of power, too. */
const LAST_FILES_MS = 5000
const LOOK_EVERY_MS = 20

/** Waits for what files are still asked and told. Answers false when a disk hangs. */
async function awaitFiles(): Promise<boolean> {
  const areOpen = () => process.getActiveResourcesInfo().some((name) => name.startsWith('FSReq'))
  for (let waited = 0; areOpen() && waited < LAST_FILES_MS; waited += LOOK_EVERY_MS) await sleep(LOOK_EVERY_MS)
  return !areOpen()
}

export class ChromiumApp extends AppEmitter implements App {
  readonly isHeadless = optionsOf(process.argv).some((argument) => /^--headless(=|$)/.test(argument))
  /** The application's windows, oldest first; the host's own dialogs are not among them. */
  readonly windows = new Set<DesktopWindow>()
  /** Blank until `start`, so that a failure before it can still be announced. */
  identity: Pick<StartOptions, 'id' | 'name' | 'icon'> = { id: '', name: '' }
  private started?: Runtime
  private userData?: string
  private lock?: InstanceLock
  private next?: { execPath: string; args: string[] }
  private isQuitting = false
  private isExiting = false

  constructor(
    private readonly routes: PageRoutes,
    private readonly onStarted: () => void,
  ) {
    super()
  }

  get runtime(): Runtime {
    if (!this.started) throw new Error('The desktop layer has not been started')
    return this.started
  }

  getPath(name: PathName): string {
    return (name === 'userData' && this.userData) || systemPath(name)
  }

  getPrivatePaths(): string[] {
    return [KEY_FILE, PROFILE_FOLDER, ...LOCK_FILES].map((name) => path.join(this.getPath('userData'), name))
  }

  setPath(_name: 'userData', folder: string): void {
    this.userData = path.resolve(folder)
  }

  getLocale(): string {
    return Intl.DateTimeFormat().resolvedOptions().locale
  }

  async requestSingleInstanceLock(): Promise<boolean> {
    this.lock ??= await takeInstanceLock(this.getPath('userData'), process.argv, (commandLine) => {
      this.emit('second-instance', commandLine)
      // With no Dock icon to click, a second start is the one way back to an application without windows.
      if (this.windows.size === 0 && !this.isQuitting) this.emit('activate', false)
    })
    return this.lock !== undefined
  }

  async start(options: StartOptions): Promise<void> {
    if (this.started) return
    this.identity = options
    const { isHeadless } = this
    this.started = await Runtime.start(
      { ...options, userData: this.getPath('userData'), isHeadless },
      this.routes,
      this,
    )
    // Not `once`: execa ends the process by force when, with a child running, it finds no listener but its own.
    for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => this.quit())
    this.onStarted()
  }

  async setAsDefaultProtocolClient(scheme: string): Promise<boolean> {
    if (this.isHeadless) return false
    try {
      await registerLinkHandler(scheme, this.runtime.options, [process.execPath, ...process.argv.slice(1, 2)])
      return true
    } catch (error) {
      this.logAbsence('link-handler', `The desktop will not hand ${scheme} links to the application`, error)
      return false
    }
  }

  focus(): void {
    for (const window of [...this.windows].reverse()) window.focus()
  }

  hide(): void {
    for (const window of this.windows) window.hide()
  }

  track(window: DesktopWindow): void {
    this.windows.add(window)
    window.once('closed', () => {
      this.windows.delete(window)
      // After the window's other listeners, which may open the next one.
      queueMicrotask(() => this.windows.size === 0 && !this.isQuitting && this.emit('window-all-closed'))
    })
    this.emit('window-created', window)
  }

  quit(): void {
    if (this.isQuitting) return
    this.isQuitting = true
    const veto = new Veto()
    const cleaning = Promise.allSettled(this.emit('before-quit', veto))
    if (!veto.isCast) for (const window of [...this.windows].reverse()) window.close()
    if (veto.isCast || this.windows.size > 0) {
      this.isQuitting = false
      return
    }
    withDeadline(cleaning, BEFORE_QUIT_MS, 'Cleaning up took too long')
      .catch((error) => this.log('warn', 'quit', 'Quitting without waiting any longer', error))
      .then(() => this.exit(0))
  }

  exit(code = 0): void {
    if (this.isExiting) return
    this.isExiting = this.isQuitting = true
    Promise.resolve(this.started?.stop()).finally(async () => {
      const hasAnswers = await awaitFiles()
      this.lock?.release()
      // After the others who waited for the exit: one of them may be installing what is about to start.
      process.once('exit', () => this.startNext())
      // Node.js would wait for the disk.
      if (!hasAnswers) process.once('exit', () => process.kill(process.pid, 'SIGKILL'))
      // Without a browser the windows merely close, and the application takes that for an ordinary end.
      const failure = this.started?.failure
      if (failure) process.stderr.write(`${failure}\n`)
      process.exit(code || (failure ? 1 : 0))
    })
  }

  private startNext(): void {
    if (this.next) spawn(this.next.execPath, this.next.args, { detached: true, stdio: 'ignore' }).unref()
  }

  relaunch({ execPath, args }: { execPath?: string; args?: string[] } = {}): void {
    const sameArgs = execPath ? [] : [...process.execArgv, ...process.argv.slice(1)]
    this.next = { execPath: execPath ?? process.execPath, args: args ?? sameArgs }
  }
}
