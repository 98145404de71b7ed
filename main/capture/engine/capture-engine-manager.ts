/*
 * Keeps one process of the engine alive in its `serve` mode and talks to it in lines of JSON:
 * requests go to its stdin, answers and events come from its stdout. Each request waits in
 * `pending` under its number until an answer, a timeout or the end of the process settles it. A
 * launch succeeds only when its first ping is answered; after that a timer pings, and an exit that
 * nobody asked for leads to restarts with growing delays. `isShuttingDown` keeps a wanted stop
 * from being undone that way.
 */
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { onStandstill, onTimeout } from '@main/core/standstill'
import {
  type CaptureEngineSource,
  type CaptureMethod,
  type CaptureMicrophone,
  type ImageAsset,
  MICROPHONES_CHANGED,
  type SourceListOptions,
} from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'

const KILL_AFTER_MS = 3000
const FIRST_RESTART_MS = 1000
const LONGEST_RESTART_MS = 10_000

// Only the log and the developer's tools show these.
const NOT_RUNNING = "The capture engine's service is not running"
const HAS_EXITED = 'The capture engine has ended'
const NOT_HERE = 'This system has no capture engine'

export interface CaptureEngineOptions {
  maxRestartAttempts?: number
  requestTimeoutMs?: number
  healthCheckIntervalMs?: number
}

export interface ServiceEvent {
  type: 'event'
  event: string
  payload: Record<string, unknown>
}

/**
 * What listeners of `engineEvent` receive. 'ready' follows each successful launch, restarts
 * included. An 'error' may come without an 'exited', as when the process could not be spawned.
 */
export type EngineNotice =
  | { type: 'ready' }
  | { type: 'exited'; code: number | null }
  | { type: 'error'; error: Error }
  | { type: 'event'; event: ServiceEvent }

/**
 * Whoever settles an entry early must also call `stopWaiting`, or its timer goes on for a request
 * that is done.
 */
interface PendingRequest {
  resolve(result: unknown): void
  reject(error: Error): void
  stopWaiting(): void
}

type LogFields = Record<string, unknown>

function log(level: 'debug' | 'info' | 'warn' | 'error', name: string, context: LogFields): void {
  OBS_LOGGER[level]({ event: `capture-engine.${name}`, message: `Capture engine service: ${name}`, context })
}

/** The executable is the same file for the service and for each capture. */
export function captureEnginePath(): string {
  const path = CONFIG.libs.captureEngineBin
  // Only a missing setting is caught here; whether the file exists is for checkBinaryExists to
  // find out.
  if (!path) throw new Error(NOT_HERE)
  return path
}

/** The engine's long-lived process, which knows the sources and the microphones. It is started again when it dies. */
export class CaptureEngineManager extends EventEmitter<{ engineEvent: [EngineNotice] }> {
  private child?: ChildProcessWithoutNullStreams
  private readonly pending = new Map<string, PendingRequest>()
  /**
   * Goes on counting across restarts, so no number is used twice and a late answer cannot meet a
   * newer request.
   */
  private lastId = 0
  private isShuttingDown = false
  private restartAttempts = 0
  /**
   * Set from the first answered ping until ignoreHealth. Besides holding the timer, it tells
   * limitWait and the exit handler that the service has started.
   */
  private healthCheck?: NodeJS.Timeout
  private readonly maxRestartAttempts: number
  private readonly requestTimeoutMs: number
  private readonly healthCheckIntervalMs: number

  constructor(options: CaptureEngineOptions = {}) {
    super()
    this.maxRestartAttempts = options.maxRestartAttempts ?? 3
    this.requestTimeoutMs = options.requestTimeoutMs ?? 5000
    this.healthCheckIntervalMs = options.healthCheckIntervalMs ?? 30_000
  }

  /**
   * True as soon as there is a process, even before its first answer, and false from the moment a
   * stop begins.
   */
  get isRunning(): boolean {
    return this.child !== undefined && !this.isShuttingDown
  }

  get pid(): number | undefined {
    return this.child?.pid
  }

  /** Resolves once the service has answered. A service that does not is ended again. */
  async start(): Promise<void> {
    if (this.child) return log('warn', 'start-already-running', { pid: this.pid })
    this.isShuttingDown = false
    try {
      await this.launch()
    } catch (error) {
      // Whoever asked for the start hears of it; only a service that has run is brought back unasked.
      await this.stop()
      throw error
    }
  }

  /** Resolves when the process has gone. */
  async stop(): Promise<void> {
    // Must be set before the process is ended, because the exit handler reads it. A restart that
    // is waiting out its delay reads it too, and gives up.
    this.isShuttingDown = true
    this.ignoreHealth()
    await this.endProcess()
  }

  request<Result = unknown>(method: CaptureMethod, params?: object): Promise<Result> {
    const input = this.child?.stdin
    if (!input?.writable) return Promise.reject(new Error(NOT_RUNNING))
    const id = String(++this.lastId)
    return new Promise<Result>((resolve, reject) => {
      const stopWaiting = this.limitWait(() => {
        // An answer that still comes after this finds no entry, and `read` drops it.
        this.pending.delete(id)
        reject(new Error(`The capture engine did not answer in time: ${method} (${this.requestTimeoutMs}ms)`))
      })
      this.pending.set(id, { resolve: (result) => resolve(result as Result), reject, stopWaiting })
      input.write(`${JSON.stringify({ id, type: 'request', method, params })}\n`)
    })
  }

  /** While it starts, only its standstill counts: a busy computer may take long to load it. */
  private limitWait(giveUp: () => void): () => void {
    // Chosen once, when the request is sent. The first ping of a launch goes out before
    // watchHealth, so for it requestTimeoutMs is the length of a standstill and not of the whole
    // wait.
    if (this.healthCheck) return onTimeout(this.requestTimeoutMs, giveUp)
    return onStandstill(() => this.pid, this.requestTimeoutMs, giveUp)
  }

  async ping(): Promise<unknown> {
    return (await this.request<{ status: unknown }>('health.ping')).status
  }

  /**
   * These are arrow functions, so they keep their `this` when they are handed over without the
   * manager, as the debug actions do.
   */
  getCapabilities = () => this.request('capabilities.get')
  getPermissions = () => this.request('permissions.get')
  requestPermission = (target: string) => this.request('permissions.request', { target })
  resolveSource = (sourceId: string) => this.request('sources.resolve', { sourceId })
  previewSource = (sourceId: string) =>
    this.request<ImageAsset & { logo?: ImageAsset }>('sources.preview', { sourceId })
  capturePreflight = (sourceId: string) => this.request('capture.preflight', { sourceId })

  async openPermissionSettings(): Promise<void> {
    await this.request('permissions.openSettings')
  }

  async listSources(options: SourceListOptions = {}): Promise<CaptureEngineSource[]> {
    const result = await this.request('sources.list', options)
    // Both a bare list and an object with `sources` are accepted. The entries themselves are not
    // checked.
    const sources = isRecord(result) ? result.sources : result
    if (!Array.isArray(sources)) throw new Error('Invalid sources.list result shape')
    return sources
  }

  async listMicrophoneDevices(): Promise<CaptureMicrophone[]> {
    return (await this.request<{ devices: CaptureMicrophone[] }>('microphones.list')).devices
  }

  /**
   * Returns the function that ends the subscription. A notice without a list reaches the callback
   * as an empty one.
   */
  onMicrophoneDevicesChanged(callback: (devices: CaptureMicrophone[]) => void): () => void {
    const listener = (notice: EngineNotice) => {
      if (notice.type !== 'event' || notice.event.event !== MICROPHONES_CHANGED) return
      const { devices } = notice.event.payload ?? {}
      callback(Array.isArray(devices) ? devices : [])
    }
    this.on('engineEvent', listener)
    return () => this.off('engineEvent', listener)
  }

  private async launch(): Promise<void> {
    const binPath = captureEnginePath()
    log('info', 'starting', { binPath })
    const child = spawn(binPath, ['serve'], { env: { ...process.env }, stdio: 'pipe' })
    this.child = child
    createInterface(child.stdout).on('line', (line) => this.read(line))
    // What is written to a process that has just gone is answered by its exit.
    child.stdin.on('error', () => {})
    child.stderr.on('data', (text) => {
      const message = String(text).trim()
      if (message) log('debug', 'stderr', { message, pid: child.pid })
    })
    // A process that could not be spawned may never emit 'exit'. Forgetting it here rejects the
    // waiting first ping, and so makes `launch` fail at once.
    child.once('error', (error) => {
      log('error', 'spawn-error', { error: error.message })
      this.forget(child)
      this.emit('engineEvent', { type: 'error', error })
    })
    child.once('exit', (code, signal) => {
      log('info', 'exited', { code, signal, pid: child.pid })
      // Tells a crash of a running service from a start that failed. The latter is left to the
      // caller of `launch`, who sees the rejected ping; a restart from here as well would launch
      // twice.
      const hadStarted = this.healthCheck !== undefined
      this.forget(child)
      this.emit('engineEvent', { type: 'exited', code })
      if (!this.isShuttingDown && hadStarted) void this.restart()
    })
    try {
      await this.ping()
    } catch (error) {
      log('error', 'start-ping-failed', { pid: child.pid, error: tryGetErrorMessage(error) })
      throw error
    }
    // Only an answered ping resets the count, so a service that keeps dying while it starts uses
    // up its attempts.
    this.restartAttempts = 0
    this.watchHealth()
    this.emit('engineEvent', { type: 'ready' })
    log('info', 'started', { pid: child.pid })
  }

  /** One further attempt for each that failed, however it showed. */
  private async restart(): Promise<void> {
    // A timer left from the dead process would make the new one look started: its first ping would
    // get the strict limit, and an early exit would set off a second restart beside this one.
    this.ignoreHealth()
    while (this.restartAttempts < this.maxRestartAttempts) {
      const attempt = ++this.restartAttempts
      // Doubles from attempt to attempt up to the limit: 1000, 2000, 4000, 8000, then 10000 ms.
      // The default of three attempts ends at 4000.
      const delay = Math.min(FIRST_RESTART_MS * 2 ** (attempt - 1), LONGEST_RESTART_MS)
      log('info', 'restarting', { attempt, delay })
      await sleep(delay)
      // During the delay a stop may have been asked for, or a call of `start` may have made a
      // process of its own.
      if (this.isShuttingDown || this.child) return
      try {
        return await this.launch()
      } catch (error) {
        log('error', 'restart-failed', { attempt, error: tryGetErrorMessage(error) })
        // A process that runs but does not answer still occupies `child`, and the check after the
        // next delay would take it for somebody else's start.
        await this.endProcess()
      }
    }
    log('error', 'restart-exhausted', { attempts: this.restartAttempts })
  }

  private ignoreHealth(): void {
    clearInterval(this.healthCheck)
    this.healthCheck = undefined
  }

  private watchHealth(): void {
    // An unanswered ping is logged and no more; it is the exit that brings a restart.
    this.healthCheck = setInterval(() => {
      this.ping().catch((error) => {
        log('warn', 'health-check-failed', { pid: this.pid, error: tryGetErrorMessage(error) })
      })
    }, this.healthCheckIntervalMs)
    this.healthCheck.unref()
  }

  private async endProcess(): Promise<void> {
    const { child } = this
    // A process that has already ended emits no second 'exit', and the wait below would never
    // finish.
    if (!child || child.exitCode !== null || child.signalCode !== null) return
    log('info', 'stopping', { pid: child.pid })
    const exited = once(child, 'exit')
    child.stdin.end()
    child.kill('SIGTERM')
    const timer = setTimeout(() => {
      log('warn', 'kill-sigkill', { pid: child.pid })
      child.kill('SIGKILL')
    }, KILL_AFTER_MS)
    await exited
    clearTimeout(timer)
  }

  private read(line: string): void {
    const message = parseRecord(line)
    if (!message) return void log('warn', 'invalid-json', { line: line.slice(0, 200) })
    if (message.type === 'event') {
      this.emit('engineEvent', { type: 'event', event: message as unknown as ServiceEvent })
      return
    }
    const request = message.type === 'response' ? this.pending.get(String(message.id)) : undefined
    if (!request) return
    this.pending.delete(String(message.id))
    request.stopWaiting()
    const error = isRecord(message.error) ? message.error : {}
    // Anything but `ok: true` is a failure. An error with only the code x reads "Capture engine
    // error [x]: unknown error".
    if (message.ok === true) request.resolve(message.result)
    else request.reject(new Error(`Capture engine error [${error.code}]: ${error.message || 'unknown error'}`))
  }

  private forget(child: ChildProcessWithoutNullStreams): void {
    // A late event of an earlier process must not reject the requests of its successor. It also
    // lets 'error' and 'exit' both call this for the same process.
    if (this.child !== child) return
    this.child = undefined
    for (const { reject, stopWaiting } of this.pending.values()) {
      stopWaiting()
      reject(new Error(HAS_EXITED))
    }
    this.pending.clear()
  }
}

export const captureEngineManager = new CaptureEngineManager()
