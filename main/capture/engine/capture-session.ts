/*
 * Runs the capture engine as a child process and turns what it writes into notices. Samples come
 * as raw bytes on stdout, events as lines of JSON on stderr, and commands go out as lines of JSON
 * on stdin. Each notice leaves through the one event `sessionEvent`, so listeners should subscribe
 * before `start`. Closing notices are held back for a moment, because the two outputs are read
 * independently and the last samples could otherwise arrive after the news of the end.
 */
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { createInterface } from 'node:readline'
import { OBS_LOGGER } from '@main/core/logger'
import {
  type CaptureCommandName,
  type CaptureCommands,
  type CaptureError,
  type CaptureOptions,
  captureArguments,
} from '@shared/capture-engine/protocol'
import type { MicrophoneState } from '@shared/types/recording'
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'
import { desktopChoice } from '../sources/desktop-choice'
import { captureEnginePath } from './capture-engine-manager'

/**
 * How long the process has to obey SIGTERM before SIGKILL follows.
 */
const KILL_AFTER_MS = 2000
/** For an engine that says that it is done, and stays. */
const LAST_SAMPLES_MS = 1000

type Payload = Record<string, unknown>

export type CaptureNotice =
  | { type: 'data'; buffer: Buffer }
  | { type: 'ready' | 'metrics' | 'ended' | 'warning'; payload: Payload }
  | { type: 'error'; payload: CaptureError }
  | { type: 'micVolume'; payload: { sessionId: string; rms: number; peak: number } }
  | { type: 'micState'; payload: { sessionId: string; state: MicrophoneState; uid?: string } }
  | { type: 'recordingFinished'; payload: { sessionId: string; outputPath: string } }
  | { type: 'paused' }
  | { type: 'exited'; code: number | null }

/** What went wrong, in the engine's own words where it has any. */
export function describeCaptureError({ type, details }: CaptureError, fallback?: string): string {
  // Empty texts are passed over as well as missing ones. With type "a" and details { reason: "",
  // error: "b" } the answer is "b"; without details it is "a".
  return details?.reason || details?.error || type || (fallback ?? 'capture_failed')
}

const toText = (value: unknown) => (value === undefined || value === null ? '' : String(value))
/**
 * What is no number counts as 0: "0.5" gives 0.5, while undefined gives NaN and so 0.
 */
const toNumber = (value: unknown) => Number(value) || 0

function log(level: 'debug' | 'info' | 'warn' | 'error', name: string, context: Payload, message?: string) {
  OBS_LOGGER[level]({ event: `capture-session.${name}`, message: message ?? `Capture process: ${name}`, context })
}

/** One run of the engine that captures one thing. It is used once. */
export class CaptureSession extends EventEmitter<{ sessionEvent: [CaptureNotice] }> {
  /**
   * Stays true after the end, so whoever asks whether the capture runs must look at `isEnded` too.
   */
  isReady = false
  /**
   * Set when the process has gone or could not be started, not when the engine reports that it has
   * ended.
   */
  isEnded = false
  currentSessionId?: string
  bytesRead = 0
  private child?: ChildProcessWithoutNullStreams
  /**
   * Closing notices that wait until the remaining samples have been read.
   */
  private readonly last: CaptureNotice[] = []

  constructor(private readonly options: CaptureOptions) {
    super()
  }

  get pid(): number | undefined {
    return this.child?.pid
  }

  get filmPath(): string | undefined {
    return this.options.recordingOutputPath
  }

  start(): void {
    if (this.child) {
      log('warn', 'already-started', { pid: this.pid })
      return
    }
    const binPath = captureEnginePath()
    const args = captureArguments(this.options)
    log('info', 'starting', { binPath, args, options: this.options })
    const child = spawn(binPath, args, { env: { ...process.env }, stdio: 'pipe' })
    this.child = child
    if (this.options.pictureNode !== undefined) {
      // When the picture goes away the engine is told to end that part only; the process keeps
      // running. If the process has gone already, `sendCommand` drops the command with a warning.
      desktopChoice.onGone(this.options.pictureNode, () => this.sendCommand('picture.end', {}))
    }
    // A write to a process that has just died raises an error on this stream. Without a listener
    // Node would throw it as an uncaught exception; the end itself is reported by "close".
    child.stdin.on('error', () => {})
    child.stdout.on('data', (buffer: Buffer) => {
      this.bytesRead += buffer.length
      this.notify({ type: 'data', buffer })
    })
    createInterface(child.stderr).on('line', (line) => this.read(line))
    child.once('error', (error) => {
      log('error', 'spawn-error', { error: error.message })
      // A process that never started has no samples to wait for, so the session ends here and the
      // error is told at once. It takes the place of an "exited" notice.
      this.isEnded = true
      this.child = undefined
      this.giveBackPicture()
      const details = { error: error.message }
      const payload = { type: 'capture_start_failed', retryable: true, fallbackAvailable: false, details }
      this.notify({ type: 'error', payload })
    })
    // "close" comes when both outputs have been read to their end, "exit" may come before.
    child.once('close', (code, signal) => {
      // After a failed start the child is already cleared, and a "close" that still follows must
      // not report a second end.
      if (!this.child) return
      log('info', 'exited', { code, signal, pid: child.pid, bytesRead: this.bytesRead })
      this.isEnded = true
      this.child = undefined
      this.giveBackPicture()
      // The held notices go before "exited", so that listeners learn why the capture ended before
      // they learn that the process is gone.
      this.tellLast()
      this.notify({ type: 'exited', code })
    })
  }

  stop(): void {
    this.sendCommand('stop', {})
  }

  pause(): void {
    this.sendCommand('pause', {})
  }

  resume(): void {
    this.sendCommand('resume', {})
  }

  sendCommand<Name extends CaptureCommandName>(command: Name, params: CaptureCommands[Name]): void {
    // Commands are dropped with a warning before the start, after the end and once `kill` has
    // closed stdin. None are queued.
    if (!this.child?.stdin.writable) {
      log('warn', 'command-no-process', { command })
      return
    }
    // One command takes one line, such as {"command":"mic.switch","uid":"x"}. JSON escapes line
    // breaks inside values, so a value cannot split the line.
    this.child.stdin.write(`${JSON.stringify({ command, ...params })}\n`)
    log('debug', 'command-sent', { command, params, pid: this.pid })
  }

  /** What the process had not written yet is lost. */
  kill(): void {
    const { child } = this
    if (!child) return
    log('info', 'killing', { pid: child.pid })
    // Only asks for the end. `isEnded` changes later, when "close" arrives, so a caller that needs
    // the process gone has to wait for that.
    child.stdin.end()
    child.kill('SIGTERM')
    // The timer uses the local `child`, since the field is cleared on "close". An exit in time
    // cancels it.
    const timer = setTimeout(() => child.kill('SIGKILL'), KILL_AFTER_MS)
    child.once('exit', () => clearTimeout(timer))
  }

  private giveBackPicture(): void {
    const { pictureNode } = this.options
    if (pictureNode !== undefined) desktopChoice.giveBack(pictureNode)
  }

  private notify(notice: CaptureNotice): void {
    this.emit('sessionEvent', notice)
  }

  private read(line: string): void {
    const message = parseRecord(line)
    // Lines that are no JSON record are ordinary text from the engine. They are logged, cut to 300
    // characters, and go no further.
    if (!message) log('debug', 'stderr-text', {}, `[capture-engine] ${line.slice(0, 300)}`)
    if (message?.type !== 'event') return
    const payload = isRecord(message.payload) ? message.payload : {}
    const notice = toNotice(String(message.event), payload)
    if (!notice) return
    // Kinds without an entry, such as metrics and microphone volume, are passed on without a log
    // line.
    const record = LOGGED[notice.type]
    if (record) log(record.level, record.name, { errorType: payload.type, ...payload })
    if (notice.type === 'ready') {
      this.isReady = true
      this.currentSessionId = toText(payload.sessionId)
    }
    // Samples may still wait to be read when the engine has said that it is done.
    const isLast = notice.type === 'ended' || (notice.type === 'error' && this.isReady)
    // An error before "ready" is told at once, because a caller is waiting for the start. After
    // "ready" it is held like "ended", until the process closes or 1000 ms have passed, whichever
    // comes first.
    if (isLast) {
      this.last.push(notice)
      // `unref` keeps this timer from holding the application open.
      setTimeout(() => this.tellLast(), LAST_SAMPLES_MS).unref()
    } else if (notice.type === 'paused') {
      // The samples before it are there as well, and are read in this same turn.
      setImmediate(() => this.notify(notice))
    } else {
      this.notify(notice)
    }
  }

  private tellLast(): void {
    // `splice` empties the list before anybody is told, so the timer and "close" can both call
    // this and each notice still goes out once.
    for (const notice of this.last.splice(0)) this.notify(notice)
  }
}

const LOGGED: Partial<Record<CaptureNotice['type'], { level: 'info' | 'warn' | 'error'; name: string }>> = {
  ready: { level: 'info', name: 'ready' },
  ended: { level: 'info', name: 'ended' },
  error: { level: 'error', name: 'capture-error' },
  warning: { level: 'warn', name: 'warning' },
}

/**
 * Translates the engine's event names. An unknown name gives undefined, and `read` then ignores
 * the event.
 */
function toNotice(event: string, payload: Payload): CaptureNotice | undefined {
  const sessionId = toText(payload.sessionId)
  switch (event) {
    case 'capture.ready':
      return { type: 'ready', payload }
    case 'capture.metrics':
      return { type: 'metrics', payload }
    case 'capture.paused':
      return { type: 'paused' }
    case 'capture.ended':
      return { type: 'ended', payload }
    case 'capture.warning':
      return { type: 'warning', payload }
    case 'capture.error':
      return { type: 'error', payload: payload as unknown as CaptureError }
    case 'capture.recordingFinished':
      return { type: 'recordingFinished', payload: { sessionId, outputPath: toText(payload.outputPath) } }
    case 'capture.micVolume':
      return { type: 'micVolume', payload: { sessionId, rms: toNumber(payload.rms), peak: toNumber(payload.peak) } }
    case 'mic.started':
    case 'mic.stopped':
    case 'mic.muted':
    case 'mic.unmuted': {
      // The state is the name without its prefix: "mic.muted" gives "muted". An empty or missing
      // uid becomes undefined.
      const state = event.slice('mic.'.length) as MicrophoneState
      return { type: 'micState', payload: { sessionId, state, uid: toText(payload.uid) || undefined } }
    }
    default:
      return undefined
  }
}
