/*
 * Runs a speech engine as a child process, writes audio and control packets to its standard input
 * and turns the messages on its standard output into events and promise results. A start first
 * stops the old process, then spawns a new one and waits for its `ready` message; until then
 * audio, `flush` and `reset` send nothing. Three queues, one per kind of reply, settle the callers
 * who wait for an answer. A wanted stop and an unexpected exit both end in `detach`, which drops
 * the process state and rejects whoever still waits.
 */
import { EventEmitter } from 'node:events'
import { OBS_LOGGER } from '@main/core/logger'
import type { SoundSpan } from '@shared/live/stream-group'
import { bytesOfSamples, encodeJsonPacket, MSG_TYPE_CONTROL } from '@shared/ml-engine/packets'
import { cleanMlEngineText } from '../../clean-text'
import { followKills } from '../../memory-kills'
import { type EngineProcess, hasExited, readMessages, waitForExit } from '../engine-process'
import { waitForAsrWarmup } from '../warmup-registry'
import { AudioPipe, int16ToFloat32 } from './audio-pipe'
import { ReplyQueue } from './reply-queue'
import type { StreamBridgeStartOptions } from './stream-options'
import { type StreamMessage, spawnStreamProcess, startupTimeoutMs } from './stream-process'

/**
 * How long the engine may take to obey `quit` before it gets SIGTERM. The limit below counts from
 * the same moment, so SIGTERM has 2500 ms to work before the wait reaches it.
 */
const TERMINATE_AFTER_MS = 500
const KILL_AFTER_MS = 3000
const FLUSH_TIMEOUT_MS = 30_000
/**
 * The timeout text in `reset` spells out 10s by hand, so the two must change together.
 */
const RESET_TIMEOUT_MS = 10_000

export interface StreamBridgeReadyInfo {
  provider: string
  totalMs: number
}

export interface StreamBridgeOverloadPayload {
  type: 'overload_warning'
  backlogSec: number
  thresholdSec: number
  maxBacklogSec: number
  droppedAudio: boolean
}

export interface StreamBridgeDecodeTrace {
  phase: string
  mode: string
  bufferDurationMs: number
  reason: string
}

interface StreamBridgeEvents {
  stage: [stage: string]
  ready: [StreamBridgeReadyInfo]
  /** Replaces the preview before it. */
  preview: [text: string]
  /** An empty text takes back the preview. */
  commit: [text: string, span: SoundSpan]
  commitDone: [text: string]
  overload: [StreamBridgeOverloadPayload]
  decodeTrace: [StreamBridgeDecodeTrace]
  error: [message: string]
}

/** One long-lived engine process that is fed live audio and answers with text. */
export class MlEngineStreamBridge extends EventEmitter<StreamBridgeEvents> {
  private child: EngineProcess | undefined
  private audio: AudioPipe | undefined
  private ready = false
  private stopping: Promise<void> | undefined
  /** Counts stops, so that a start which is still waiting learns that it is no longer wanted. */
  private stops = 0
  private lastStartOptions: StreamBridgeStartOptions | undefined
  private lastDecodeTrace: StreamBridgeDecodeTrace | undefined
  /** An engine that says why it fails and then exits has failed once. */
  private hasJustReportedError = false
  private commitDoneText = ''
  private readonly starts = new ReplyQueue<StreamBridgeReadyInfo>(() => this.getPid())
  private readonly flushes = new ReplyQueue<string>(() => this.getPid())
  private readonly resets = new ReplyQueue(() => this.getPid())

  /** Completes when the engine takes audio. */
  async start(options: StreamBridgeStartOptions): Promise<StreamBridgeReadyInfo> {
    const stopped = this.stop()
    // `stop` has already raised the count when it returns, so this is the number of this very
    // start. If it reads 5 and another start or stop follows during the waits, the count becomes 6
    // and this start gives up before it spawns anything.
    const stops = this.stops
    await stopped
    await waitForAsrWarmup()
    if (stops !== this.stops) throw new Error('bridge stopped')

    this.lastStartOptions = options
    // Nothing is awaited between attaching and `expect`, so the `ready` message cannot be handled
    // before somebody waits for it.
    this.attach(spawnStreamProcess(options))
    const timeoutMs = startupTimeoutMs(options)
    try {
      return await this.starts.expect(timeoutMs, `ml-engine 启动超时（${Math.ceil(timeoutMs / 1000)}s）`)
    } catch (error) {
      // After a newer start or stop the current child may belong to somebody else, so only the
      // latest start cleans up. The stop is not awaited, and the caller gets the error at once.
      if (stops === this.stops) void this.stop()
      throw error
    }
  }

  /** Completes when the process has gone, also for a caller who joins a stop that is under way. */
  stop(): Promise<void> {
    this.stops++
    if (this.child) this.stopping ??= this.quit(this.child)
    return this.stopping ?? Promise.resolve()
  }

  async reset(): Promise<void> {
    // Resolves without having reset anything when the engine is not ready. A caller who must know
    // has to ask `isReady` afterwards.
    if (!this.isReady()) return
    this.sendControl({ cmd: 'reset' })
    await this.resets.expect(RESET_TIMEOUT_MS, 'reset 超时（10s）')
  }

  /** Makes the engine commit what it holds. With `emitCommitDone`, answers all text since the last flush or reset. */
  async flush({ emitCommitDone = false, timeoutMs = FLUSH_TIMEOUT_MS } = {}): Promise<string> {
    // An engine that is not ready gives an empty text, not an error.
    if (!this.isReady()) return ''
    this.sendControl({ cmd: 'flush', emit_commit_done: emitCommitDone })
    return this.flushes.expect(timeoutMs, 'flush 超时')
  }

  /**
   * All three take 16 kHz mono audio, and drop it while the engine is not ready or its pipe is full. They answer, once it
   * has left this process, whether it did.
   */
  async handleChunkInt16(pcm: Uint8Array): Promise<boolean> {
    return this.isReady() && this.handleChunkFloat32(int16ToFloat32(pcm))
  }

  handleChunkFloat32(samples: Float32Array): Promise<boolean> {
    return this.handleChunk(bytesOfSamples(samples))
  }

  async handleChunk(floatBytes: Uint8Array): Promise<boolean> {
    return (this.isReady() && (await this.audio?.sendAudio(floatBytes))) ?? false
  }

  get backpressured(): boolean {
    return this.audio?.backpressured ?? false
  }

  isReady(): boolean {
    // `ready` stays true until the `close` event is handled, so the exit check covers the time
    // between the end of the process and that event.
    return this.ready && this.child !== undefined && !hasExited(this.child)
  }

  isReadyForConfig(modelArch: string, modelDir: string): boolean {
    // Compares the architecture and the folder alone. Language, provider and extra arguments play
    // no part in the answer.
    return (
      this.isReady() && this.lastStartOptions?.modelArch === modelArch && this.lastStartOptions.modelDir === modelDir
    )
  }

  getLastDecodeTrace(): StreamBridgeDecodeTrace | undefined {
    // A copy, so that a caller who changes it does not change the stored trace.
    return this.lastDecodeTrace && { ...this.lastDecodeTrace }
  }

  getPid(): number | undefined {
    return this.child?.pid
  }

  /** Forgets the last user. */
  prepareForReuse(): void {
    // The process, its readiness and its start options stay, so the next session can send audio
    // without a new start.
    this.removeAllListeners()
    this.lastDecodeTrace = undefined
    this.flushes.abandonAll()
    this.resets.abandonAll()
  }

  private attach(child: EngineProcess): void {
    const nameSignal = followKills()
    this.child = child
    this.audio = new AudioPipe(child.stdin)
    this.hasJustReportedError = false
    // Output of a process that has been replaced or detached is ignored.
    readMessages<StreamMessage>(child.stdout, (message) => child === this.child && this.handleMessage(message))
    child.on('error', (error) => {
      OBS_LOGGER.error({ event: 'ml-engine-stream-bridge.error', message: `Process error: ${error.message}` })
      if (child === this.child) this.emitBridgeError(error.message)
    })
    child.on('close', (code, signal) => {
      const message = `ml-engine process exited with code=${code}${signal ? ` (${nameSignal(signal)})` : ''}`
      OBS_LOGGER.info({ event: 'ml-engine-stream-bridge.exit', message })
      // During a wanted stop `quit` does the detaching. The late exit of an older process must not
      // clear the state of its successor.
      if (child !== this.child || this.stopping) return
      // Read before `detach`, which rejects the waiting start and so empties the queue.
      const isStarting = this.starts.isWaiting
      this.detach(new Error(message))
      if (!this.hasJustReportedError) this.emitBridgeError(message, isStarting)
    })
  }

  private detach(reason: Error): void {
    this.audio?.logSummary()
    this.child = undefined
    this.audio = undefined
    this.ready = false
    this.commitDoneText = ''
    // Without this, callers would wait for their timeout although no answer can come any more.
    for (const queue of [this.starts, this.flushes, this.resets]) queue.rejectAll(reason)
  }

  private async quit(child: EngineProcess): Promise<void> {
    // Cleared before `quit` is sent, so that no audio, flush or reset follows that command.
    this.ready = false
    this.sendControl({ cmd: 'quit' })
    const impatience = setTimeout(() => child.kill('SIGTERM'), TERMINATE_AFTER_MS)
    await waitForExit(child, KILL_AFTER_MS)
    clearTimeout(impatience)
    this.stopping = undefined
    this.detach(new Error('bridge stopped'))
  }

  private sendControl(command: object): void {
    this.child?.stdin.write(encodeJsonPacket(MSG_TYPE_CONTROL, command))
  }

  /**
   * The default is worked out on entry, before the start is rejected below. The `close` handler
   * passes its own value because it has detached by then.
   */
  private emitBridgeError(message: string, isStarting = this.starts.isWaiting): void {
    this.hasJustReportedError = true
    this.starts.rejectAll(new Error(message))
    // Node throws when `error` is emitted without a listener, so the count is checked first. A
    // failed start is not logged here, since its caller gets the rejection.
    if (this.listenerCount('error') > 0) this.emit('error', message)
    else if (!isStarting) {
      const context = { lastDecodeTrace: this.lastDecodeTrace }
      OBS_LOGGER.error({ event: 'ml-engine-stream-bridge.unhandled-error', message, context })
    }
  }

  private handleMessage(message: StreamMessage): void {
    // The `error` case sets it again, so an exit stays silent only when an error was the last
    // thing reported.
    this.hasJustReportedError = false
    switch (message.type) {
      case 'stage':
        this.emit('stage', message.stage)
        break
      case 'ready':
        // A `ready` that arrives during a stop must not open the bridge for audio again.
        if (!this.stopping) this.becomeReady({ provider: message.provider, totalMs: message.load_ms })
        break
      case 'preview':
      case 'commit':
      case 'commit_done':
        this.handleText(message)
        break
      case 'overload_warning':
        this.emit('overload', {
          type: message.type,
          backlogSec: message.backlog_sec,
          thresholdSec: message.threshold_sec,
          maxBacklogSec: message.max_backlog_sec,
          droppedAudio: message.dropped_audio,
        })
        break
      case 'decode_trace': {
        const { phase, mode, reason, buffer_ms: bufferDurationMs } = message
        this.lastDecodeTrace = { phase, mode, bufferDurationMs, reason }
        this.emit('decodeTrace', this.lastDecodeTrace)
        break
      }
      case 'flushed':
        // The text comes from a `commit_done` that arrived before this message. Without one the
        // flush answers an empty text, and clearing it keeps it out of the next answer.
        this.flushes.answer(this.commitDoneText)
        this.commitDoneText = ''
        break
      case 'reset_done':
        this.resets.answer()
        break
      case 'error':
        this.emitBridgeError(message.message)
    }
  }

  private becomeReady(info: StreamBridgeReadyInfo): void {
    // Set before anybody is told, so that a listener can send audio straight away.
    this.ready = true
    this.starts.answer(info)
    this.emit('ready', info)
  }

  private handleText(message: Extract<StreamMessage, { type: 'preview' | 'commit_done' } | { type: 'commit' }>): void {
    const text = cleanMlEngineText(message.text ?? '', message.type, this.lastStartOptions?.modelArch)
    if (message.type === 'commit_done') {
      // Text that no flush waits for still goes to the listeners, but is not kept as the answer to
      // a later flush.
      if (this.flushes.isWaiting) this.commitDoneText = text
      this.emit('commitDone', text)
    } else if (message.type === 'commit') {
      // The engine counts in seconds and the span in milliseconds: 1.5 becomes 1500.
      this.emit('commit', text, { startMs: 1000 * message.start_sec, endMs: 1000 * message.end_sec })
    } else if (text) {
      // A preview with no text left after cleaning is dropped, whereas an empty commit is sent on
      // because it has a meaning of its own.
      this.emit('preview', text)
    }
  }
}
