/*
 * Runs one whisper process as a speech engine: sound goes into its input, and the lines it prints
 * pass through a RunnerTranscript that turns them into text events. start() has to come first and
 * resolves after the ready line. A pause is a command whose text arrives later as a line of its
 * own, so complete() and revise() wait for it in a shared queue. Start-up and these waits race
 * against `ended`, so that a process that dies makes them fail instead of leaving them open.
 */
import { dirname } from 'node:path'
import { OBS_LOGGER } from '@main/core/logger'
import { unlessStill } from '@main/core/standstill'
import { faultIn, keyOfFault } from '@main/engines/failure-key'
import { int16ToFloat32 } from '@main/engines/ml-engine/stream/audio-pipe'
import { DtlnVoiceEnhancer } from '@main/engines/ml-engine/stream/dtln-voice-enhancer'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { WhisperLanguage } from '@shared/types/enums'
import type { SpeechEngine, SpeechEngineEvents } from '../speech-engine'
import { RunnerProcess } from './runner-process'
import { RunnerTranscript } from './runner-transcript'

const START_PATIENCE_MS = 30_000

export interface WhisperRequest {
  /** Names the session in the log. */
  logName: string
  program: string
  args: string[]
  language?: WhisperLanguage
  voiceEnhance?: boolean
}

/** A whisper runner, listening. */
export class WhisperEngine implements SpeechEngine {
  readonly ended: Promise<Error>
  private tellEnd: (error: Error) => void = () => {}
  private tellReady = () => {}
  private readonly transcript: RunnerTranscript
  private runner?: RunnerProcess
  private enhancer?: DtlnVoiceEnhancer
  /** They come in the order of the pauses. */
  private readonly answers: ((text: string) => void)[] = []
  private isOver = false

  constructor(
    private readonly request: WhisperRequest,
    private readonly events: SpeechEngineEvents,
  ) {
    this.ended = new Promise((resolve) => {
      this.tellEnd = resolve
    })
    this.transcript = new RunnerTranscript({
      language: () => request.language,
      // Called through `this` because start() puts the real resolver in place only later.
      onReady: () => this.tellReady(),
      onHeard: events.heard,
      onData: events.text,
      // Answers carry no number, so the oldest waiting call gets the first text. A text that
      // nobody waits for is dropped.
      onPaused: (text) => this.answers.shift()?.(text),
    })
  }

  get args(): string[] {
    return this.request.args
  }

  get pid(): number | undefined {
    return this.runner?.pid
  }

  async start(): Promise<void> {
    const ready = new Promise<void>((resolve) => {
      this.tellReady = resolve
    })
    const { logName, program, args, voiceEnhance } = this.request
    // Kept only until the runner is ready, to help find the key of a failed start.
    let startLog = ''
    let isReady = false
    const runner = await RunnerProcess.start({
      logName,
      program,
      args,
      folder: dirname(program),
      onLines: (lines) => !this.isOver && this.transcript.read(lines),
      onDiagnostics: (text) => {
        if (!isReady) startLog += text
        this.log(text)
      },
    })
    this.runner = runner
    void runner.ended.then((failure) => this.tellEnd(failure ?? new Error('whisper process ended by itself')))
    // end() may have run while the process was being started, when it had no runner to kill.
    if (this.isOver) runner.kill()
    // The race gives undefined when the runner is ready and an Error when it ended first, which is
    // how the next line tells them apart.
    const failure = await unlessStill(() => runner.pid, START_PATIENCE_MS, Promise.race([ready, this.ended]))
    if (failure) {
      const key = keyOfFault(faultIn(failure.message, startLog, args))
      throw new Error(key ?? failure.message, { cause: failure })
    }
    isReady = true
    // Sound that comes before the enhancer is there goes to the runner as it is.
    if (voiceEnhance) this.enhancer = await DtlnVoiceEnhancer.tryCreate()
    if (this.isOver) this.enhancer?.dispose()
  }

  async hear(pcm: Uint8Array): Promise<boolean> {
    const clear = await this.enhance(pcm)
    // A write that fails, or a missing runner, gives false and does not reject.
    return new Promise((resolve) => {
      if (this.runner) this.runner.input.write(clear, (error) => resolve(!error))
      else resolve(false)
    })
  }

  async complete(): Promise<void> {
    await this.askForText()
  }

  resume(): void {
    this.runner?.sendCommand('RESUME')
  }

  revise(): Promise<string> {
    this.runner?.sendCommand('BATCH_DONE')
    return this.askForText()
  }

  async end(): Promise<void> {
    // Set before the kill, so that lines and diagnostics still on their way are ignored, and a
    // start() in progress cleans up after itself.
    this.isOver = true
    this.enhancer?.dispose()
    this.runner?.kill()
    await this.runner?.ended
  }

  private askForText(): Promise<string> {
    const answer = new Promise<string>((resolve) => this.answers.push(resolve))
    this.runner?.sendCommand('PAUSE 1')
    // `ended` resolves with its error, so it has to be thrown here to reject the caller.
    const ended = this.ended.then((error) => {
      throw error
    })
    return Promise.race([answer, ended])
  }

  /** Words in noise are better than none. */
  private async enhance(pcm: Uint8Array): Promise<Uint8Array> {
    if (!this.enhancer) return pcm
    try {
      return float32ToInt16(await this.enhancer.process(int16ToFloat32(pcm)))
    } catch (error) {
      this.log('The voice is no longer enhanced.\n')
      OBS_LOGGER.warn({ event: 'voice-enhance.lost', message: tryGetErrorMessage(error) })
      this.enhancer.dispose()
      this.enhancer = undefined
      return pcm
    }
  }

  private log(text: string): void {
    if (!this.isOver) this.events.log(text)
  }
}

function float32ToInt16(samples: Float32Array): Uint8Array {
  // Clamping comes first because an Int16Array wraps around: 1.2 would become 39,320 and be stored
  // as -26,216, a loud crack. With it, 1.2 gives 32,767 and -1.2 gives -32,768.
  const pcm = Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * (sample < 0 ? 32_768 : 32_767))
  return new Uint8Array(pcm.buffer)
}
