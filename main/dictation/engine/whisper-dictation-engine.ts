/*
 * Turns dictated sound into text by feeding it to a child process and reading the lines that come
 * back. Sound enters through write, goes to the runner and is also kept in unwritten until a HEARD
 * line or a completed pause lets go of it. In read, previews and committed lines become events,
 * and committed lines also gather in heard until pause hands them over. The calls go start, write,
 * pause, then resume before more sound, and dispose at the end. When a started runner ends, a
 * second engine hears the sound still kept.
 */
import { dirname } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'
import { cleanWhisperText } from '@main/engines/clean-text'
import { whisperUtils } from '@main/engines/whisper/whisper-utils.action'
import { wordLiveFailure } from '@main/live/failure-words'
import { UnwrittenSound } from '@main/live/unwritten-sound'
import { RunnerProcess } from '@main/live/whisper/runner-process'
import type { AsrStage } from '@shared/asr/drop-rules'
import { withTimeout } from '@shared/utils/with-timeout'
import { buildDictationArgs } from './dictation-args'
import type { DictationEngine, DictationEngineConfig, DictationEngineEvents } from './dictation-engine'
import { languageOf, realtimeOf, recordOf } from './engine-settings'
import { joinSpoken } from './join-spoken'
import { Patience } from './patience'

const BYTES_PER_MS = 32
const READY = '[RUN_START]'
/**
 * The colon tells COMMIT from COMMIT_DONE: on "COMMIT_DONE:yes" the shorter word fails at the
 * underscore, and the longer one is tried next.
 */
const TEXT_LINE = /^(PREVIEW|COMMIT|COMMIT_DONE):(.*)$/s
/** How much of the sound is text now, in samples. */
const HEARD_LINE = /^HEARD:(\d+)$/

/** Whisper, on a runner that stays loaded between its pauses. */
export class WhisperDictationEngine implements DictationEngine {
  private runner?: RunnerProcess
  private readonly params
  private readonly realtime
  private readonly patience
  /** What was heard since the last pause. */
  private heard = { text: '', bytes: 0 }
  /**
   * Stays set after the pause has its text, until resume clears it; write drops sound in the
   * meantime.
   */
  private pausing?: Promise<string>
  /** The runner's answer to the last pause, which may still be under way when nobody waits for it any more. */
  private answered = Promise.resolve('')
  private readonly unwritten = new UnwrittenSound()
  /** Hears once more what a runner that died had not written. */
  private second?: WhisperDictationEngine
  private isSecond = false
  /**
   * Set only when a started runner has ended. A pause that merely ran out of patience leaves it
   * false, and fail then hears nothing again.
   */
  private hasEnded = false
  private failing?: Promise<void>
  private isDisposed = false
  private becomeReady = () => {}
  private answer: (text: string) => void = () => {}

  constructor(
    private readonly config: DictationEngineConfig,
    private readonly events: DictationEngineEvents,
  ) {
    this.params = recordOf(config.engineParams)
    this.realtime = realtimeOf(this.params)
    this.patience = new Patience(this.realtime.finalIdleTotalTimeoutMs)
  }

  async start(): Promise<void> {
    const program = CONFIG.whisperCpp.dictationAppBinPath[whisperUtils.getWhisperGPUEngine()]
    const params = { ...this.params, model: this.config.modelLocation }
    const args = buildDictationArgs(params, configStore.getModelSaveLocation(), this.realtime)
    // Made before the process starts, so that a READY line read early already finds its resolver.
    const ready = new Promise<void>((resolve) => {
      this.becomeReady = resolve
    })
    let startLog = ''
    let isReady = false
    const runner = await RunnerProcess.start({
      logName: 'DictationWhisper',
      program,
      args,
      folder: dirname(program),
      onLines: (lines) => {
        for (const line of lines) this.read(line)
      },
      onDiagnostics: (text) => {
        if (!isReady) startLog += text
        if (!this.isDisposed) this.events.log(text)
      },
    })
    this.runner = runner
    // What is written to a runner that has gone is lost, and its end tells why.
    runner.input.on('error', () => {})
    // A dispose during the start had no runner to kill yet.
    if (this.isDisposed) runner.kill('SIGKILL')
    // "ready" resolves with nothing and "ended" with an error, so a value here means that the
    // runner ended first.
    const failure = await Promise.race([ready, this.ended])
    if (failure) throw new Error(wordLiveFailure(failure, startLog), { cause: failure })
    isReady = true
    void this.ended.then((error) => {
      this.hasEnded = true
      return this.fail(error)
    })
  }

  write(pcm: Uint8Array): void {
    if (this.pausing || !this.runner) return
    this.heard.bytes += pcm.length
    // Kept even when the input no longer takes it, because hearAgain needs what a dead runner
    // missed.
    this.unwritten.add(pcm)
    if (this.runner.input.writable) this.runner.input.write(pcm)
  }

  async pause(isRevised = false): Promise<string> {
    const { runner, pausing } = this
    if (!runner) return ''
    // The first caller gets the text; a later one waits for the same pause and gets an empty
    // string, so the text is handed out once.
    if (pausing) {
      await pausing
      await this.answered
      return ''
    }
    this.pausing = this.completeText(runner, isRevised)
    return this.pausing
  }

  async resume(): Promise<void> {
    if (!this.pausing) return
    this.pausing = undefined
    this.runner?.sendCommand('RESUME')
  }

  async dispose(): Promise<void> {
    this.isDisposed = true
    this.runner?.kill('SIGKILL')
    await Promise.all([this.runner?.ended, this.second?.dispose()])
  }

  private get ended(): Promise<Error> {
    const ended = this.runner?.ended ?? Promise.resolve(undefined)
    return ended.then((failure) => failure ?? new Error('whisper process ended by itself'))
  }

  /**
   * The empty write calls back after the writes queued before it, so PAUSE follows the sound. The
   * answer to this first PAUSE is dropped, since takeLine has gathered the text from the COMMIT
   * lines.
   */
  private async completeText(runner: RunnerProcess, isRevised: boolean): Promise<string> {
    try {
      // The runner can look only into its own end of the pipe.
      await this.patience.wait(this.unlessEnded(new Promise((resolve) => runner.input.write('', resolve))))
      await this.patience.wait(this.askForAll(runner))
    } catch (error) {
      await this.fail(error as Error)
      throw error
    }
    const { text, bytes } = this.heard
    this.heard = { text: '', bytes: 0 }
    this.unwritten.forget(Number.POSITIVE_INFINITY)
    return (isRevised && text && (await this.revise(runner, bytes / BYTES_PER_MS))) || text
  }

  /** Tells of it once all that was said is text. */
  private fail(error: Error): Promise<void> {
    // The watch in start and a failed pause can both come here for the same end; they share one
    // run, so the failure is told once at most.
    this.failing ??= (async () => {
      if (this.hasEnded) await this.hearAgain().catch((failure: Error) => this.events.log(`${failure.message}\n`))
      if (!this.isDisposed) this.events.failed(error)
    })()
    return this.failing
  }

  private async hearAgain(): Promise<void> {
    if (this.isDisposed || this.isSecond || this.unwritten.isEmpty()) return
    // Text and log events still reach the same listener, but a failure of the second engine stays
    // silent, as the first one reports its own.
    const second = new WhisperDictationEngine(this.config, { ...this.events, failed() {} })
    second.isSecond = true
    this.second = second
    await second.start()
    second.write(this.unwritten.take())
    // Its words have already gone out as events, so only the waiting matters here.
    await second.pause()
    await second.dispose()
  }

  /** Nothing when that takes too long: there is a text already. */
  private async revise(runner: RunnerProcess, spokenMs: number): Promise<string> {
    runner.sendCommand('BATCH_DONE')
    // Longer speech gets more time: 160000 bytes / 32 are 5000 ms, and with a timeout setting of
    // 3000 the limit is 8000 ms.
    const limitMs = this.realtime.finalIdleTotalTimeoutMs + spokenMs
    const outcome = await withTimeout(this.askForAll(runner), limitMs).catch(() => undefined)
    if (outcome?.result === undefined) {
      const message = 'The dictation could not be decoded anew'
      OBS_LOGGER.warn({ event: 'dictation.engine.revise', message, context: { limitMs } })
    }
    return outcome?.result ?? ''
  }

  private askForAll(runner: RunnerProcess): Promise<string> {
    // The resolver must be in place before the command goes out, or a quick COMMIT_DONE would
    // answer the previous request.
    this.answered = new Promise((resolve) => {
      this.answer = resolve
    })
    runner.sendCommand('PAUSE 1')
    return this.unlessEnded(this.answered)
  }

  private async unlessEnded<Result>(work: Promise<Result>): Promise<Result> {
    const ended = this.ended.then((error) => {
      throw error
    })
    // The race also listens to the loser, so an end that comes later is no unhandled rejection.
    return await Promise.race([work, ended])
  }

  /** The runner tells each line once, so that nothing has to be compared with what came before. */
  private read(line: string): void {
    if (this.isDisposed) return
    this.patience.renew()
    if (line === READY) this.becomeReady()
    const [, heard] = HEARD_LINE.exec(line) ?? []
    // "HEARD:0" passes this check too, because the text "0" is truthy.
    if (heard) this.unwritten.forget(Number(heard))
    const [, kind, rawText = ''] = TEXT_LINE.exec(line) ?? []
    const clean = (stage: AsrStage) => cleanWhisperText(rawText, stage, languageOf(this.params))
    if (kind === 'PREVIEW') this.events.text({ text: clean('preview'), isNew: false })
    else if (kind === 'COMMIT') this.takeLine(clean('commit'))
    else if (kind === 'COMMIT_DONE') this.answer(clean('commit_done'))
  }

  private takeLine(text: string): void {
    this.heard.text = joinSpoken(this.heard.text, text)
    // Without words, it only takes back the preview.
    this.events.text({ text, isNew: text !== '' })
  }
}
