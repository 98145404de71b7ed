/*
 * Carries one background transcription from start to its final event. `start` launches the runner,
 * whose output lines become data events and whose diagnostics become progress, language and
 * metadata events; handleClose then sends the close or error and fills the logs. One abort
 * controller both ends the process and records that a stop was asked for. Every event passes
 * through `send`, which falls silent once the run is forgotten.
 */
import type { Dispatch } from '@main/core/events/default-targets'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { modelUse } from '@main/models/model-use'
import { I18nKey } from '@shared/i18n/keys'
import { summarizeArgsForLog } from '@shared/log/summary'
import { TranscriptionStage, WhisperLanguage } from '@shared/types/enums'
import type { RunId } from '@shared/types/events'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { Segment } from '@shared/types/segment'
import { type EngineFault, faultIn, keyOfFault } from '../failure-key'
import type { HalfHeard } from '../half-heard'
import { valueAfter } from './run-args'
import { type RunnerEnd, runRunner } from './run-runner'
import { nonBlankLines, parseLanguages, parseProgress, parseRuntimeMeta, parseSegments } from './runner-output'

/**
 * The newest 200 diagnostic lines are kept to find the cause of a failure; the last 10 of them
 * become failedLog.
 */
const STDERR_LOG_LIMIT = 200
const FAILURE_LOG_LINES = 10
const WHISPER_SLOW_INIT_HINT_FRAGMENT = 'first run on a device may take a while'
const VAD_VERBOSE_PREFIXES = [
  'whisper_vad_segments_from_probs: VAD segment',
  ...['encoder_', 'lstm_', 'final_conv_', 'n_encoder_'].map((layer) => `whisper_vad_init_with_params: ${layer}`),
  'whisper_vad_detect_speech: props size',
]

/** One run that reports to the windows: its events, ending with exactly one close or error, and its logs. */
export class WhisperRun {
  /**
   * Null until `start`, then a string, so an empty log means a run that has printed nothing yet.
   */
  runLog: string | null = null
  failedLog: string | null = null
  fault?: EngineFault
  /** Settles when the runner has gone. */
  ended: Promise<void> = Promise.resolve()
  private readonly stopper = new AbortController()
  private stderrLines: string[] = []
  private hasEnded = false
  private isForgotten = false
  private hasProgress = false
  private hasHintedSlowStart = false

  constructor(
    private readonly runId: RunId,
    private readonly args: readonly string[],
    private readonly heard?: HalfHeard,
  ) {}

  /**
   * True from construction, before `start` is called, and false from the moment a stop is asked
   * for, even while the process is still going down. Await `ended` to know that it has gone.
   */
  get isActive(): boolean {
    return !this.hasEnded && !this.stopper.signal.aborted
  }

  /** The model cannot be deleted or moved until the run has ended. */
  start(model: string): void {
    const releaseModel = modelUse.keep(model)
    // Undefined if the flag is absent or its value is not one of the WhisperLanguage codes.
    const language = Object.values(WhisperLanguage).find((code) => code === valueAfter(this.args, '--language'))
    this.runLog = ''
    // Segments from before are sent first, so the windows have them ahead of the new ones.
    if (this.heard) this.tell(this.heard.segments)
    this.sendProgress({ progress: 0, stage: TranscriptionStage.ModelLoading })
    // The order of the chain matters: a rejected launch becomes an ordinary end with a fault, then
    // the model is released, and then the final event goes out. Whoever reacts to that event finds
    // the model already released by this run.
    this.ended = runRunner({
      logPrefix: 'WHISPER-MAIN',
      args: this.args,
      signal: this.stopper.signal,
      onOutput: (lines) => this.handleTranscribeData(lines, language),
      onDiagnostics: (lines) => this.handleTranscribeInfo(lines),
    })
      .catch((error: Error) => ({ exitCode: null, signal: null, fault: error.message }))
      .finally(releaseModel)
      .then((end) => this.handleClose(end))
  }

  stop(): void {
    // Sends nothing by itself; the error event comes from handleClose.
    this.stopper.abort()
  }

  /** Ends the run without another word: its id may already belong to a newer one. */
  forget(): void {
    // Set before the abort, so nothing that the stop brings about can still be sent.
    this.isForgotten = true
    this.stop()
  }

  sendMeta(meta: { segmentationFinalizationMode?: string; effectiveProcessors: number }): void {
    this.send(Channel.WhisperRunMeta, { runningId: this.runId, ...meta })
  }

  private handleTranscribeData(lines: string, language: WhisperLanguage | undefined): void {
    this.runLog += lines
    const segments = parseSegments(lines, language)
    this.heard?.add(segments)
    this.tell(segments)
  }

  private tell(segments: Segment[]): void {
    const items = segments.map((segment) => ({ ...segment, runningId: this.runId }))
    // A piece without segments sends no event.
    if (items.length === 0 || this.isForgotten) return
    this.send(Channel.WhisperRunData, items)
  }

  private handleTranscribeInfo(lines: string): void {
    this.runLog += lines
    this.stderrLines = [...this.stderrLines, ...nonBlankLines(lines)].slice(-STDERR_LOG_LIMIT)
    // One verbose line keeps the whole piece out of the debug log, but the piece stays in runLog
    // and stderrLines.
    if (!VAD_VERBOSE_PREFIXES.some((prefix) => lines.includes(prefix))) {
      OBS_LOGGER.debug({ event: 'whisper.transcribe.info', message: 'Transcription info', extra: { lines } })
    }
    // The hint is sent once per run, however often the line appears.
    if (!this.hasHintedSlowStart && lines.includes(WHISPER_SLOW_INIT_HINT_FRAGMENT)) {
      this.hasHintedSlowStart = true
      const messageKey = I18nKey.transcription.progress.modelInitializing
      this.sendProgress({ progress: 0, stage: TranscriptionStage.ModelLoading, messageKey })
    }
    // Which lines share a read is chance, so none of them may hide another.
    const meta = parseRuntimeMeta(lines)
    if (meta) this.sendMeta(meta)
    const [detected] = parseLanguages(lines)
    if (detected && this.heard) this.heard.language = detected.language
    if (detected) this.send(Channel.WhisperRunLanguageDetect, { ...detected, runningId: this.runId })
    const progress = parseProgress(lines)
    if (progress === undefined) return
    // Only the first percentage moves the stage to transcribing; later events carry the number
    // alone. If 10% and 20% share a piece, there is one event with 20.
    this.sendProgress(this.hasProgress ? { progress } : { progress, stage: TranscriptionStage.Transcribing })
    this.hasProgress = true
  }

  private handleClose({ exitCode, signal, fault }: RunnerEnd): void {
    const { runId } = this
    const isManualStop = this.stopper.signal.aborted
    // Set before any event is sent, so a listener that asks sees the run as no longer active.
    this.hasEnded = true
    const context = { runId, exitCode, signal }
    OBS_LOGGER.info({ event: 'whisper.transcribe.close', message: 'Transcription finished', context })
    // A stopped run counts as stopped even if the runner still exited with 0.
    if (exitCode === 0 && !isManualStop) {
      this.send(Channel.WhisperRunClose, { runId, code: exitCode, signal })
      return
    }

    // Progress lines say nothing about the cause: after "error: no good" and a 5% line, the error
    // line is chosen.
    const lastLine = this.stderrLines.findLast((line) => parseProgress(line) === undefined)
    const record = { context, extra: { lastLine, fault, args: summarizeArgsForLog(this.args) } }
    if (isManualStop) {
      OBS_LOGGER.info({ event: 'whisper.transcribe.stopped', message: 'Transcription stopped manually', ...record })
    } else {
      OBS_LOGGER.error({ event: 'whisper.transcribe.error', message: 'Transcription failed', ...record })
    }
    const log = this.stderrLines.slice(-FAILURE_LOG_LINES).join('\n')
    this.failedLog = log
    const message = fault ?? lastLine
    // A manual stop leaves `fault` unset. Otherwise the message and all kept lines are searched,
    // since the cause may stand above the last line.
    if (!isManualStop) this.fault = faultIn(message ?? '', this.stderrLines.join('\n'), this.args)
    const messageKey = keyOfFault(this.fault)
    this.send(Channel.WhisperRunError, { runId, isManualStop, message, messageKey, exitCode, log })
  }

  private sendProgress(event: { progress: number; stage?: TranscriptionStage; messageKey?: string }): void {
    // With earlier segments the runner's percentage covers just the rest, so `heard` converts it
    // first. Rounding down comes last.
    const progress = Math.floor(this.heard?.percentOf(event.progress) ?? event.progress)
    this.send(Channel.WhisperRunProgress, { runningId: this.runId, ...event, progress })
  }

  private readonly send: Dispatch = (...event) => {
    // The single gate for events: the check is made at each call, so forgetting a run also
    // silences lines that are still on their way.
    if (!this.isForgotten) syncDispatchAction.dispatch(...event)
  }
}
