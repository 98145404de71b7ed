/*
 * Feeds live sound to a whisper process, reports its text, and remembers sound so that it can be
 * heard again. Chunks go straight to send(), or first through the enhancer in a chain that keeps
 * their order; send() writes them or, when too much is waiting, drops them. pause() and finish()
 * let that path drain before they send their command. If the process fails at the end, finish()
 * gives the remembered sound to a second one and then still throws the first failure.
 */
import { once } from 'node:events'
import { dirname } from 'node:path'
import { CONFIG } from '@main/core/config'
import { int16ToFloat32 } from '@main/engines/ml-engine/stream/audio-pipe'
import { DtlnVoiceEnhancer } from '@main/engines/ml-engine/stream/dtln-voice-enhancer'
import { whisperUtils } from '@main/engines/whisper/whisper-utils.action'
import type { RealtimeWhisperParams } from '@shared/constants/live/engine-params'
import { withTimeout } from '@shared/utils/with-timeout'
import { HeardSound } from '../heard-sound'
import type { Recognizer, RecognizerEvents } from '../recognizer'
import { UnwrittenSound } from '../unwritten-sound'
import { buildRealtimeArgs } from './runner-args'
import { RunnerProcess } from './runner-process'
import { RunnerTranscript } from './runner-transcript'

/**
 * 16 samples per millisecond of two bytes each: 16 × 1,000 × 2.
 */
const BYTES_PER_SECOND = 32_000
/** What may wait here, besides what the runner itself has read ahead. */
const MAX_BACKLOG_SEC = 60
/** A slow computer may still be at the last sentence. */
const LAST_WORDS_MS = 30_000
/**
 * How long a runner has to go after SIGTERM before SIGKILL follows.
 */
const TERMINATE_MS = 750
const ENDED_BY_ITSELF = 'whisper process ended by itself'

/** Whisper, listening. */
export class WhisperRecognizer implements Recognizer {
  readonly args: string[]
  private readonly transcript: RunnerTranscript
  private readonly unwritten = new UnwrittenSound()
  private readonly heard = new HeardSound()
  private onReady = () => {}
  private runner?: RunnerProcess
  private enhancer?: DtlnVoiceEnhancer
  /** Sound that is being enhanced, in its order. */
  private enhancing: Promise<unknown> = Promise.resolve()
  /**
   * While this is true, the end of the runner is expected and not reported as a failure.
   */
  private isFinishing = false
  private isDisposed = false
  private hasWarned = false

  constructor(
    private readonly params: RealtimeWhisperParams,
    private readonly logName: string,
    private readonly events: RecognizerEvents,
  ) {
    this.args = buildRealtimeArgs(params)
    this.transcript = new RunnerTranscript({
      language: () => params.language,
      // Looked up at each call, since every start of a runner puts its own resolver into the
      // field.
      onReady: () => this.onReady(),
      onHeard: (samples) => this.unwritten.forget(samples),
      // The runner counts only the sound it was sent, so its times are moved to their place in the
      // recording.
      onData: (data) => events.text(data.span ? { ...data, span: this.heard.inRecording(data.span) } : data),
    })
  }

  async start(): Promise<void> {
    const runner = await this.startRunner()
    // Attached after start-up, whose failure startRunner() throws instead. A runner started by
    // hearAgain() is not watched here.
    void runner.ended.then((failure) => {
      if (!this.isFinishing) this.events.failed(failure ?? new Error(ENDED_BY_ITSELF))
    })
    if (this.params.advances.voiceEnhance) this.enhancer = await DtlnVoiceEnhancer.tryCreate()
    // dispose() may have run while the enhancer was loading and found nothing to dispose of.
    if (this.isDisposed) this.enhancer?.dispose()
  }

  /** Resolves when it takes sound. */
  private async startRunner(): Promise<RunnerProcess> {
    const program = CONFIG.whisperCpp.realtimeAppBinPath[whisperUtils.getWhisperGPUEngine()]
    const ready = new Promise<void>((resolve) => {
      this.onReady = resolve
    })
    const runner = await RunnerProcess.start({
      logName: this.logName,
      program,
      args: this.args,
      folder: dirname(program),
      onLines: (lines) => this.transcript.read(lines),
      onDiagnostics: (text) => this.events.log(text),
    })
    this.runner = runner
    // What is written to a runner that has gone is lost, and its end tells why.
    runner.input.on('error', () => {})
    // The same holds for a runner that was still being started when dispose() ran.
    if (this.isDisposed) runner.kill('SIGKILL')
    // Even an end without a failure becomes an Error here, because the race below tells readiness
    // by undefined.
    const ended = runner.ended.then((failure) => failure ?? new Error(ENDED_BY_ITSELF))
    const failure = await Promise.race([ready, ended])
    if (failure) throw failure
    return runner
  }

  write(pcm: Uint8Array): void {
    // Held in a constant, since dispose() clears the field while chunks in the chain may still be
    // waiting for their turn.
    const { enhancer } = this
    if (!enhancer) {
      this.send(pcm)
      return
    }
    // Each chunk waits for the one before it. The catch at the end keeps the chain resolved, so
    // that one failure neither stops later chunks nor rejects drain().
    this.enhancing = this.enhancing
      .then(() => enhancer.process(int16ToFloat32(pcm)))
      .then((samples) => this.send(float32ToInt16(samples)))
      .catch((error: Error) => this.events.failed(error))
  }

  /** The runner reads the sound that came before the command, whichever of its two pipes is faster. */
  async pause(): Promise<void> {
    await this.drain()
    this.runner?.sendCommand('PAUSE')
  }

  async resume(): Promise<void> {
    this.runner?.sendCommand('RESUME')
  }

  async finish(): Promise<void> {
    const { runner } = this
    if (!runner) return
    this.isFinishing = true
    // Draining and shutting down share one limit, counted from here.
    const startedAt = performance.now()
    // A runner that stands still takes no more sound.
    await withTimeout(this.drain(), LAST_WORDS_MS)
    const failure = await endRunner(runner, startedAt)
    if (!failure) return
    // A failure of the second attempt is only logged, so that the caller gets the reason why the
    // first runner failed.
    await this.hearAgain().catch((error: Error) => this.events.log(`${error.message}\n`))
    throw failure
  }

  async dispose(): Promise<void> {
    this.isDisposed = true
    // Keeps the kill below from being reported as a failure.
    this.isFinishing = true
    this.enhancer?.dispose()
    this.enhancer = undefined
    this.runner?.kill('SIGKILL')
    await this.runner?.ended
  }

  /** A runner that dies takes the line in progress with it. Another one hears that once more. */
  private async hearAgain(): Promise<void> {
    const { position } = this.unwritten
    const sound = this.unwritten.take()
    // With nothing left to hear, or nobody left to hear it for, no second runner is started.
    if (sound.length === 0 || this.isDisposed) return
    this.transcript.expectRunner(position)
    // This also replaces the runner field, so dispose() can kill the second runner as well.
    const runner = await this.startRunner()
    runner.input.write(sound)
    // Without a start time, this runner gets the full 30 seconds for itself.
    await endRunner(runner)
  }

  private async drain(): Promise<void> {
    // Comes first, because chunks that finish enhancing are still added to the input.
    await this.enhancing
    const input = this.runner?.input
    // A runner that dies meanwhile tells why by its end.
    const drained = input?.writableNeedDrain && once(input, 'drain').catch(() => {})
    // The end of the runner also ends the wait, as a dead one would never drain. When the input
    // has no need to drain, there is no wait at all.
    if (drained) await Promise.race([drained, this.runner?.ended])
  }

  private send(pcm: Uint8Array): void {
    const input = this.runner?.input
    if (!input || pcm.length === 0) return
    // Counts what still waits in this process: 960,000 bytes are 30 seconds and the chunk is
    // taken, 1,920,000 bytes are 60 and it is dropped.
    const backlogSec = input.writableLength / BYTES_PER_SECOND
    if (backlogSec < MAX_BACKLOG_SEC) {
      // Remembered even if the input can no longer be written to, so that hearAgain() has this
      // sound too.
      this.unwritten.add(pcm)
      this.heard.hear(pcm.length)
      if (input.writable) input.write(pcm)
      return
    }
    // Dropped sound has to be counted, or the spans of later text would lie too early in the
    // recording.
    this.heard.miss(pcm.length)
    // The warning comes once for each recognizer, however many chunks are dropped.
    if (!this.hasWarned) {
      this.hasWarned = true
      const limits = { thresholdSec: MAX_BACKLOG_SEC, maxBacklogSec: MAX_BACKLOG_SEC }
      this.events.overload({ type: 'overload_warning', backlogSec, ...limits, droppedAudio: true })
    }
  }
}

/** Waits for its last words. Answers why it failed, or nothing. */
async function endRunner(runner: RunnerProcess, startedAt = performance.now()): Promise<Error | undefined> {
  runner.sendCommand('SHUTDOWN')
  runner.input.end()
  // If draining took 12 seconds, 18 are left here.
  if ((await withTimeout(runner.ended, LAST_WORDS_MS - (performance.now() - startedAt))).timedOut) {
    runner.kill('SIGTERM')
    await withTimeout(runner.ended, TERMINATE_MS)
    runner.kill('SIGKILL')
  }
  // By now the runner has ended or been sent SIGKILL, so this wait is for its reason, which is
  // undefined after a good end.
  return runner.ended
}

function float32ToInt16(samples: Float32Array): Uint8Array {
  // The two factors fit the uneven range of 16 bits: -1 gives -32,768 and 1 gives 32,767.
  // Fractions are cut off, so 0.5 gives 16,383.
  const pcm = Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * (sample < 0 ? 32_768 : 32_767))
  // A view of the same memory, two bytes to a sample, with nothing copied.
  return new Uint8Array(pcm.buffer)
}
