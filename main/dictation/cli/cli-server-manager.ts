/*
 * Runs the helper program as a child process with a local HTTP server, and keeps one state record
 * that the rest of the app can read or follow. A start looks for a free port, launches the helper
 * with a fresh token and polls it until it answers; only then are port and token published. The
 * status steers the rest: an exit while running leads to restarts with growing waits, whereas an
 * exit during a start or a stop is left to that operation. Lines on its standard output are parsed
 * into events for the subscribers.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { CONFIG } from '@main/core/config'
import { findFreePort } from '@main/core/free-port'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { onStandstill } from '@main/core/standstill'
import {
  type CliOutputEvent,
  CONSENT_VARIABLE,
  LISTENING_LINE,
  PORT_TAKEN_CODE,
  TOKEN_VARIABLE,
} from '@shared/dictation/helper-protocol'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import { buildCliOutputMessage, CliOutputParser, describeOutput, truncateLogText } from './output-parser'

export interface CliServerState {
  status: 'stopped' | 'starting' | 'running' | 'stopping' | 'error'
  /** The port and the token are set only while the helper runs. */
  port?: number
  token?: string
  pid?: number
  /**
   * The number of the restart attempt in progress. A successful start sets it back to 0.
   */
  restartCount: number
  lastError?: string
}

const DEFAULTS = {
  healthCheckTimeout: 5000,
  maxRestartAttempts: 3,
  restartBaseDelay: 100,
  /** For the helper to give back what it has borrowed: keys, and the clipboard. */
  shutdownTimeout: 1500,
}

/**
 * The undefined values are spelled out on purpose: merged into the state, they wipe the old port,
 * token and pid, which left-out keys would not.
 */
const STOPPED = { status: 'stopped', port: undefined, token: undefined, pid: undefined } as const
const HEALTH_POLL_MS = 100
const HEARTBEAT_S = '30'
const MOST_RESTARTS = 'Max restart attempts reached'

const authorization = (token: string) => ({ Authorization: `Bearer ${token}` })

/** Owns the helper program: starts it, hears what it writes, starts it again when it dies, and stops it. */
export class CliServerManager {
  static readonly shared = new CliServerManager()
  static readonly PORT_RANGE = 100

  /**
   * A copy, so that updating the settings leaves the defaults alone.
   */
  private config = { ...DEFAULTS }
  private state: CliServerState = { status: 'stopped', restartCount: 0 }
  /**
   * The child whose exit matters. It is cleared before a deliberate kill, so the exit handler
   * takes that child for an old one and does not restart it.
   */
  private process?: ChildProcess
  /** The helper that has said so. Nothing is sent to a port before, which might be another program's. */
  private listening?: ChildProcess
  private startingPromise?: Promise<boolean>
  /**
   * Counts the calls to stop. A restart remembers the count it began with and gives up as soon as
   * it differs.
   */
  private stopCount = 0
  private readonly eventHandlers = new Set<(state: CliServerState) => void>()
  private readonly outputHandlers = new Set<(event: CliOutputEvent) => void>()

  /**
   * The path is asked for at each start, not when the manager is created.
   */
  constructor(private readonly getCliPath = () => CONFIG.libs.cliBin) {}

  /**
   * Hands out a copy, so callers can't change the state behind the handlers' backs.
   */
  getState = (): CliServerState => ({ ...this.state })
  getConfig = () => ({ ...this.config })
  getToken = () => this.state.token
  getBaseUrl = () => (this.state.port ? `http://127.0.0.1:${this.state.port}` : undefined)
  isAvailable = () => this.state.status === 'running' && this.state.port !== undefined

  updateConfig(config: Partial<typeof DEFAULTS>): void {
    Object.assign(this.config, config)
  }

  /**
   * Returns the function that unsubscribes. The same handler added twice is held once and called
   * once.
   */
  onStateChange(handler: (state: CliServerState) => void): () => void {
    this.eventHandlers.add(handler)
    return () => void this.eventHandlers.delete(handler)
  }

  onOutput(handler: (event: CliOutputEvent) => void): () => void {
    this.outputHandlers.add(handler)
    return () => void this.outputHandlers.delete(handler)
  }

  /** True once the helper answers. Calls that come during a start share it. */
  start(): Promise<boolean> {
    if (this.isAvailable()) return Promise.resolve(true)
    // The promise is dropped once it settles, after a failure too, so the next call launches anew
    // instead of getting the old result.
    this.startingPromise ??= this.launchUntilHealthy().finally(() => {
      this.startingPromise = undefined
    })
    return this.startingPromise
  }

  async stop(): Promise<void> {
    // Counted before the early return. While a restart waits, the status is already "stopped", and
    // this count is the only sign that tells it to give up.
    this.stopCount += 1
    const { status, port, token } = this.state
    if (status === 'stopped' || status === 'stopping') return
    await observeOperation({
      event: 'cliservermanager.stop',
      context: { status, port },
      handler: async (collector) => {
        collector.addMessage('Stopping server')
        // Must come before the shutdown request. The exit handler restarts only a running helper,
        // and a start in progress sees from this that it was stopped.
        this.updateState({ status: 'stopping' })
        // During a start neither value is in the state yet, so the helper is killed without being
        // asked first.
        if (port && token) await this.sendShutdown(port, token)
        // Runs whether or not the request got through, as a failed request is only recorded. A
        // helper that has already gone is left alone.
        await this.forceStop()
        collector.end({ status: 'success', message: 'Server stopped' })
      },
    })
  }

  /** Resolves when the process has gone. */
  async forceKill(): Promise<void> {
    const child = this.process
    this.process = undefined
    // A child that never got a pid or has already ended will send no further exit event, and
    // waiting for one would hang.
    if (!child?.pid || child.exitCode !== null || child.signalCode !== null) return
    // The listener is set up before the kill so that the exit can't be missed.
    const gone = once(child, 'exit')
    child.kill('SIGKILL')
    await gone
  }

  async forceStop(): Promise<void> {
    await this.forceKill()
    this.updateState({ ...STOPPED, restartCount: 0 })
  }

  async reset(): Promise<void> {
    await this.forceKill()
    // Replaces the state directly, so unlike the other changes this one is not announced to the
    // handlers.
    this.state = { status: 'stopped', restartCount: 0 }
  }

  private updateState(changes: Partial<CliServerState>): void {
    this.state = { ...this.state, ...changes }
    for (const handler of this.eventHandlers) {
      try {
        // Each handler gets its own copy, and one that throws is logged without keeping the others
        // from being called.
        handler(this.getState())
      } catch (error) {
        const message = `State handler error: ${tryGetErrorMessage(error)}`
        OBS_LOGGER.error({ event: 'cliservermanager.state-handler-error', message })
      }
    }
  }

  private launchUntilHealthy(): Promise<boolean> {
    return observeOperation({
      event: 'cliservermanager.start',
      context: { status: this.state.status },
      handler: async (collector) => {
        this.updateState({ status: 'starting', lastError: undefined })
        try {
          // 32 random bytes make 64 hex characters. Each start draws a new token and keeps it
          // while it tries several ports.
          const token = randomBytes(32).toString('hex')
          const path = this.getCliPath()
          // The search begins just above the app's own port. If that were 5000, the limits would
          // be 5001 and 5101.
          const first = CONFIG.server.localServerPort + 1
          const last = first + CliServerManager.PORT_RANGE
          let port = await findFreePort(first, last)
          let child = this.launch(path, port, token)
          // A false answer means that the port was lost to another program between the search and
          // the launch, so the next one up is tried. Any other failure throws and ends the loop in
          // the catch.
          while (!(await this.isHealthy(child, port, token))) {
            port = await findFreePort(port + 1, last)
            child = this.launch(path, port, token)
          }
          this.updateState({ status: 'running', port, token, restartCount: 0, lastError: undefined })
          collector.end({ status: 'success', message: 'Server started', context: { pid: child.pid, port, path } })
          return true
        } catch (error) {
          // A stop meanwhile has the last word.
          const wasStopped = this.state.status !== 'starting'
          const lastError = tryGetErrorMessage(error, 'Unknown error')
          collector.end({ status: 'fail', message: 'Server start failed', extra: { error: lastError } })
          if (wasStopped) return false
          await this.forceKill()
          // The status comes after the spread and replaces the "stopped" in it, while port, token
          // and pid stay cleared.
          this.updateState({ ...STOPPED, status: 'error', lastError })
          return false
        }
      },
    })
  }

  private launch(path: string, port: number, token: string): ChildProcess {
    const appPort = String(CONFIG.server.localServerPort)
    const args = ['server', '--port', String(port), '--app-port', appPort, '--heartbeat-interval', HEARTBEAT_S]
    // The token travels in the environment, since command-line arguments show up in process lists.
    // Both output pipes are read below; a pipe that nobody reads can fill up and block the helper.
    const child = spawn(path, args, {
      stdio: ['ignore', 'pipe', 'pipe'],
      env: {
        ...process.env,
        [TOKEN_VARIABLE]: token,
        [CONSENT_VARIABLE]: join(CONFIG.dirs.appDir, 'desktop-consent'),
      },
    })
    this.process = child
    this.updateState({ pid: child.pid })
    createInterface({ input: child.stdout as Readable }).on('line', (line) => {
      // Compared before trimming, so the line has to match exactly. Noting the child, not a flag,
      // keeps an earlier launch from vouching for this one.
      if (line === LISTENING_LINE) this.listening = child
      this.hear(line.trim())
    })
    child.stderr?.on('data', (data) => {
      const text = String(data).trim()
      const context = { lineLength: text.length }
      const message = `[CLI][STDERR] ${truncateLogText(text)}`
      if (text) OBS_LOGGER.warn({ event: 'cliservermanager.cli.stderr', message, context, extra: { line: text } })
    })
    // An error event without a listener would be thrown as an uncaught exception, for instance
    // when the program file can't be run.
    child.on('error', (error) => {
      const extra = serializeErrorForLog(error)
      OBS_LOGGER.error({ event: 'cliservermanager.process-error', message: 'Process error', extra })
    })
    child.on('exit', (code, signal) => {
      const context = { code, signal }
      OBS_LOGGER.info({ event: 'cliservermanager.process.exit', message: 'Process exited', context })
      // During a start, the start itself deals with it.
      if (child !== this.process || this.state.status !== 'running') return
      this.process = undefined
      // The state must leave "running" before the restart, or start would find the helper
      // available and return true without launching anything.
      this.updateState(STOPPED)
      void this.restart()
    })
    return child
  }

  private hear(line: string): void {
    const event = CliOutputParser.parse(line)
    if (!event) return
    // Subscribers hear the event before it is logged.
    CliOutputParser.handleEvent(event, this.outputHandlers)
    const context = { eventType: event.type, lineLength: line.length }
    const message = buildCliOutputMessage(event, line)
    const entry = { event: 'cliservermanager.cli.stdout', message }
    // For other events the whole line is logged. A result is logged by its ids and a description
    // of its output instead.
    if (event.type !== 'RESULT') return void OBS_LOGGER.info({ ...entry, context, extra: { line } })
    const { requestId, commandIndex, status, stage, output } = event
    const extra = { output: describeOutput(status, output) }
    OBS_LOGGER.info({ ...entry, context: { ...context, requestId, commandIndex, status, stage }, extra })
  }

  /** Waits until the helper answers, or stands still without. False when another program has taken its port. */
  private async isHealthy(child: ChildProcess, port: number, token: string): Promise<boolean> {
    // One signal ends the wait for all three reasons: the process fails, it exits, or it stands
    // still.
    const end = new AbortController()
    // The text for a standstill, which only aborts. An error or an exit puts its own reason in
    // place first.
    let fault = 'Health check failed'
    const onEnd = (reason: string) => {
      fault = reason
      end.abort()
    }
    child.once('error', (error) => onEnd(error.message))
    // A helper killed by SIGKILL has no exit code and is reported by the signal; one that exits
    // with 1 is reported as 1.
    child.once('exit', (code, signal) => onEnd(`The helper ended with ${signal ?? code}`))
    const stopWatching = onStandstill(
      () => child.pid,
      this.config.healthCheckTimeout,
      () => end.abort(),
    )
    try {
      while (!end.signal.aborted) {
        if (this.listening === child && (await this.healthCheck(port, token))) return true
        // The abort cuts the pause short by rejecting it. The rejection is swallowed here, and the
        // loop condition then ends the loop.
        await sleep(HEALTH_POLL_MS, undefined, { signal: end.signal }).catch(() => {})
      }
    } finally {
      stopWatching()
    }
    // Only this exit code lets the caller go on to the next port; every other end becomes an
    // error.
    if (child.exitCode === PORT_TAKEN_CODE) return false
    throw new Error(fault)
  }

  private async healthCheck(port: number, token: string): Promise<boolean> {
    // The limit is per request, so one that hangs can't hold up the polling for good.
    const signal = AbortSignal.timeout(this.config.healthCheckTimeout)
    const request = { headers: authorization(token), signal }
    // A refused connection gives false like a bad status does, so the caller simply polls again.
    return await fetch(`http://127.0.0.1:${port}/health`, request).then(
      ({ ok }) => ok,
      () => false,
    )
  }

  /** The helper died by itself. The wait doubles each time that a new one dies before it has answered. */
  private restart(): Promise<void> {
    const { maxRestartAttempts, restartBaseDelay } = this.config
    // Remembered now and compared after each wait, since a stop may come during the pause or
    // during the start itself.
    const { stopCount } = this
    return observeOperation({
      event: 'cliservermanager.restart',
      escape: true,
      context: { maxRestartAttempts },
      handler: async (collector) => {
        for (let attempt = 1; attempt <= maxRestartAttempts; attempt++) {
          // With the default settings the three waits are 100, 200 and 400 ms.
          const delay = restartBaseDelay * 2 ** (attempt - 1)
          collector.addMessage(`Attempting restart ${attempt}/${maxRestartAttempts} after ${delay}ms`)
          await sleep(delay)
          if (this.stopCount !== stopCount) return
          this.updateState({ restartCount: attempt })
          if (await this.start()) return collector.end({ status: 'success', message: 'Restart completed' })
          // A start that was stopped also returns false. Without this check the loop would launch
          // the helper again, or end by reporting an error over a deliberate stop.
          if (this.stopCount !== stopCount) return
        }
        collector.end({ status: 'fail', message: MOST_RESTARTS })
        // Replaces the error of the last failed start with the general one.
        this.updateState({ status: 'error', lastError: MOST_RESTARTS })
      },
    })
  }

  private sendShutdown(port: number, token: string): Promise<void> {
    return observeOperation({
      event: 'cliservermanager.shutdown',
      context: { port },
      handler: async (collector) => {
        // A failure is recorded but not passed on, because stop must still get to the kill that
        // follows. The request is given up after the shutdown timeout.
        try {
          await fetch(`http://127.0.0.1:${port}/shutdown`, {
            method: 'POST',
            headers: { ...authorization(token), 'Content-Type': 'application/json' },
            signal: AbortSignal.timeout(this.config.shutdownTimeout),
          })
          collector.end({ status: 'success', message: 'Shutdown request sent' })
        } catch (error) {
          const extra = serializeErrorForLog(error)
          collector.end({ status: 'fail', message: 'Shutdown request failed', extra })
        }
      },
    })
  }
}
