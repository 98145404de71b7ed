/*
 * Takes one audio file through transcription and tells a window about it. `transcribe` waits for a
 * warm-up of the model, gets a voice detection file and starts recognition, whose callbacks send
 * progress and segments as they come; `execute` catches what it throws and chooses the final
 * event. `stop` only aborts the shared signal. That signal goes to each waiting step and also
 * silences further progress and newly recognised segments.
 */
import type { Dispatch } from '@main/core/events/default-targets'
import { OBS_LOGGER } from '@main/core/logger'
import { MANUAL_STOP } from '@main/core/manual-stop'
import { modelUse } from '@main/models/model-use'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { TranscriptionStage } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { Segment } from '@shared/types/segment'
import { type EngineFault, faultOf, keyOfFault } from '../../failure-key'
import type { HalfHeard } from '../../half-heard'
import { waitForAsrWarmup } from '../warmup-registry'
import type { AsrNotice, AsrSegment } from './asr-bridge'
import { percentOfRecognition, recognize, toSegments, VAD_PERCENT } from './recognize'
import type { RunPlan } from './run-plan'
import { unlessStopped } from './unless-stopped'
import { resolveVadFile } from './vad-cache'

const LOADING_STAGES = ['loading-model', 'compiling-coreml']
const MODEL_LOADING = {
  stage: TranscriptionStage.ModelLoading,
  messageKey: I18nKey.transcription.progress.modelInitializing,
}

/** One transcription that a window follows through events. It ends with exactly one close or error. */
export class TranscriptionTask {
  /**
   * True from construction on, so a task that has not been executed yet already counts as running.
   */
  isRunning = true
  runLog = ''
  failedLog = ''
  fault?: EngineFault
  private readonly controller = new AbortController()
  /**
   * A set, because the engine may report the same line more than once; it keeps the order of
   * arrival.
   */
  private readonly fallbackLines = new Set<AsrNotice['line']>()
  /**
   * Starts where voice detection ends, since the first transcribing report is sent before the
   * engine has given a value.
   */
  private progress = VAD_PERCENT
  private sentSegments = 0

  constructor(
    private readonly runningId: number,
    private readonly plan: RunPlan,
    private readonly audioPath: string,
    private readonly send: Dispatch,
    private readonly heard?: HalfHeard,
  ) {}

  stop(): void {
    this.controller.abort()
  }

  async execute(): Promise<void> {
    const { runningId: runId, plan } = this
    const context = { runningId: runId, model: plan.model }
    OBS_LOGGER.info({ event: 'ml-engine-asr.task.start', message: 'Starting transcription task', context })
    let failure: string | undefined
    try {
      // The model counts as in use for the whole of `transcribe`, including the wait for the
      // warm-up and voice detection.
      await modelUse.during(plan.model, () => this.transcribe())
    } catch (error) {
      failure = tryGetErrorMessage(error)
      this.fault = faultOf(error)
    }
    this.isRunning = false

    // A stop outranks the other outcomes: once the signal is aborted, even a run that completed
    // ends as a manual stop. `isRunning` is already false here, so whoever reacts to the final
    // event finds the task ended.
    if (this.controller.signal.aborted || failure === MANUAL_STOP) {
      this.send(IpcMainSendType.WhisperRunError, { runId, isManualStop: true })
    } else if (failure !== undefined) {
      this.failedLog = failure
      OBS_LOGGER.error({
        event: 'ml-engine-asr.transcribe.error',
        message: 'ml-engine ASR transcription failed',
        context: { ...context, error: failure, sentSegments: this.sentSegments },
      })
      this.send(IpcMainSendType.WhisperRunError, {
        runId,
        isManualStop: false,
        message: failure,
        messageKey: keyOfFault(this.fault),
      })
    } else {
      // Has to come before the close event, which is the last one a window gets.
      this.report(100)
      this.runLog += `ml-engine ASR completed: ${this.sentSegments} segments, model=${plan.model}, arch=${plan.engine.modelArch}\n`
      this.send(IpcMainSendType.WhisperRunClose, { runId, code: 0, signal: null })
    }
  }

  private async transcribe(): Promise<void> {
    const { signal } = this.controller
    // Sent through `tell` and not sendSegments, so that they are neither added to `heard` again
    // nor counted. If they were counted, the check at the end of this method would hold back a
    // result that was not streamed.
    if (this.heard) this.tell(this.heard.segments)
    if (await unlessStopped(waitForAsrWarmup(this.plan.model), signal)) this.report(VAD_PERCENT, MODEL_LOADING)
    this.report(0, { stage: TranscriptionStage.VadAnalyzing })
    // The fraction is scaled to the detection part of the bar: 0.5 gives 5.
    const onProgress = (value: number) => this.report(value * VAD_PERCENT)
    const vadFilePath = await resolveVadFile(this.audioPath, this.plan.vad, { signal, onProgress })

    this.reportTranscribing()
    const recognized = await recognize(this.plan, {
      inputPath: this.audioPath,
      vadFilePath,
      signal,
      heard: this.heard,
      onProgress: (value, stage) => this.onEngineProgress(value, stage),
      onNotice: (notice) => this.onNotice(notice),
      onSegment: (segment) => this.sendSegments([segment]),
    })
    // The final list is for an engine that streamed nothing; after live segments it would show
    // them twice. The count is taken after cleaning, so segments that cleaned to nothing do not
    // stand in the way.
    if (this.sentSegments === 0) this.sendSegments(recognized)
  }

  private onEngineProgress(value: number, stage = ''): void {
    // A fraction of 0.5 becomes 10 + 0.5 * 90 = 55. It is kept because a notice can call for a
    // report between two progress messages.
    this.progress = percentOfRecognition(value)
    // A loading stage is shown as such only below 2 percent of recognition, with the bar held at
    // 10. From 0.02 on the same stage is reported as transcribing, so the bar does not jump back.
    if (LOADING_STAGES.includes(stage) && value < 0.02) this.report(VAD_PERCENT, MODEL_LOADING)
    else this.reportTranscribing()
  }

  private onNotice({ code, line, state }: AsrNotice): void {
    if (code !== 'relaxed-language-fallback' || this.controller.signal.aborted) return
    this.fallbackLines.add(line)
    const context = { line, state, progress: this.progress }
    OBS_LOGGER.info({ event: 'ml-engine-asr.notice.relaxed-language-fallback', context })
    this.reportTranscribing()
  }

  private reportTranscribing(): void {
    const fallback = this.fallbackLines.size > 0 && {
      messageKey: I18nKey.transcription.progress.relaxedLanguageFallbackRetrying,
      messageParams: { line: [...this.fallbackLines].join(',') },
    }
    this.report(this.progress, { stage: TranscriptionStage.Transcribing, ...fallback })
  }

  private report(percent: number, details?: { stage: TranscriptionStage }): void {
    if (this.controller.signal.aborted) return
    // Rounded down and held between 0 and 100, so 99.9 shows as 99 and 100 is not reached early.
    const progress = Math.min(100, Math.max(0, Math.floor(percent)))
    this.send(IpcMainSendType.WhisperRunProgress, { runningId: this.runningId, progress, ...details })
  }

  private sendSegments(recognized: AsrSegment[]): void {
    if (this.controller.signal.aborted) return
    // Cleaning comes first, so the count, `heard` and the window all get the same segments.
    const segments = toSegments(recognized, this.plan)
    this.sentSegments += segments.length
    this.heard?.add(segments)
    this.tell(segments)
  }

  private tell(heard: Segment[]): void {
    const segments = heard.map((segment) => ({ runningId: this.runningId, ...segment }))
    // An empty list sends no event, which is what remains when cleaning has removed everything.
    if (segments.length === 0) return
    this.send(IpcMainSendType.WhisperRunData, segments)
  }
}
