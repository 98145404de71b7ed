/*
 * Entry point for transcribing files with whisper models. Background runs are claimed in a map
 * under their id, checked, started, and kept after their end so that logs and faults can be asked
 * for; clearing removes them. The awaited calls and language detection go through whisperExecutor
 * instead and do not touch that map. A claim is made before anything is awaited, which is what
 * lets a stop or a second start see a run that has not launched yet.
 */
import { basename } from 'node:path'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { pathAccess } from '@main/core/path-access'
import { resolveWhisperSegmentationFinalizationMode } from '@shared/constants/transcribe/whisper-cli-args'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WhisperFileNameMapToModel } from '@shared/models/whisper-models'
import type { WhisperModel } from '@shared/types/enums'
import type { RunId } from '@shared/types/events'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { type EngineFault, MissingModel } from '../failure-key'
import type { HalfHeard } from '../half-heard'
import type { OnProgress, RunLogs } from '../run-types'
import {
  buildArgs,
  estimateEffectiveProcessorsFromArgs,
  findModelFaultInArgs,
  toWhisperOptions,
  valueAfter,
} from './run-args'
import { type DetectedLanguage, extractDetectedLanguage } from './runner-output'
import { whisperExecutor } from './whisper-executor'
import { WhisperRun } from './whisper-run'

/** Transcribes files with whisper models: in the background with events, or for a caller that waits. */
export class WhisperTranscribeAction {
  /** By the text of their id. A run that has ended stays, for its logs, until it is cleared. */
  private readonly runs = new Map<string, WhisperRun>()

  get running(): boolean {
    // Counts runs that are claimed but not yet started, and leaves out those that are stopping.
    return [...this.runs.values()].some((run) => run.isActive)
  }

  isRunning(runId: RunId): boolean {
    // Ids are compared as text, so 1 and '1' mean the same run.
    return this.runs.get(String(runId))?.isActive ?? false
  }

  /** Answers once the run is under way, or false when one with this id already is. */
  async runWithParams(
    runId: RunId,
    params: TranscribeParams,
    audioPath: string,
    outputFile?: string,
    heard?: HalfHeard,
  ): Promise<boolean> {
    // Wrong parameters or an unknown model throw here, before the id is claimed, so an earlier run
    // and its logs stay as they were.
    const options = toWhisperOptions(params, 'async')
    const args = buildArgs(options, audioPath, outputFile, heard)
    const hasStarted = await this.run(runId, args, heard)
    if (hasStarted) {
      // These values are worked out from the options and arguments; the runner may report its own
      // later, in another event of the same kind. The run is looked up again because it may have
      // been cleared during the wait.
      this.runs.get(String(runId))?.sendMeta({
        segmentationFinalizationMode: resolveWhisperSegmentationFinalizationMode(options),
        effectiveProcessors: estimateEffectiveProcessorsFromArgs(args),
      })
    }
    return hasStarted
  }

  /** The arguments name any file, so pages must never reach this. */
  run(runId: RunId, args: readonly string[], heard?: HalfHeard): Promise<boolean> {
    // Claimed before anything is awaited, so that a stop or a second start in the meantime finds it.
    const run = this.claim(runId, args, heard)
    return observeOperation({
      event: 'whisper.transcribe.run',
      context: { runId },
      handler: async (operation) => {
        if (!run) {
          operation.end({ status: 'fail', message: 'Transcription already running' })
          return false
        }
        const modelPath = valueAfter(args, '--model') ?? ''
        const detail = await findModelFaultInArgs(args)
        if (detail) {
          // While the file was checked, the id may have been cleared and claimed again. Only this
          // run's own entry may be removed, not that of its successor.
          if (this.runs.get(String(runId)) === run) this.runs.delete(String(runId))
          const message = 'Transcribe model is not readable'
          operation.end({ status: 'fail', message, context: { modelPath }, extra: { detail } })
          throw new MissingModel(`Model file not found: ${modelPath}`)
        }
        // Also called when a stop came during the check: runRunner then sees the aborted signal,
        // launches no process, and the run ends with its manual-stop error. A file name without a
        // known model is tracked by its path.
        run.start(WhisperFileNameMapToModel[basename(modelPath)] ?? modelPath)
        operation.end({ status: 'success', message: 'Transcription started' })
        return true
      },
    })
  }

  /** The run's error event follows when its process has gone. */
  async stop(runId: RunId): Promise<boolean> {
    const run = this.runs.get(String(runId))
    // Runs that have ended or are already stopping are refused as well, so a second stop answers
    // false.
    if (!run?.isActive) {
      OBS_LOGGER.warn({ event: 'whisper.transcribe.stop', message: 'Stop failed: run not found', context: { runId } })
      return false
    }
    run.stop()
    return true
  }

  async stopAll(): Promise<void> {
    // All runs are asked to stop before any is awaited, so they go down side by side. For runs
    // that ended earlier the abort has no effect, as the runner's listener was removed.
    const runs = [...this.runs.values()]
    for (const run of runs) run.stop()
    await Promise.all(runs.map((run) => run.ended))
  }

  getLog(runId: RunId): RunLogs {
    const run = this.runs.get(String(runId))
    return { runLog: run?.runLog ?? null, failedLog: run?.failedLog ?? null }
  }

  getFault(runId: RunId): EngineFault | undefined {
    return this.runs.get(String(runId))?.fault
  }

  /** A run that still works is ended, and sends nothing more. */
  async clearRunningInfo(runId: RunId): Promise<void> {
    OBS_LOGGER.info({ event: 'whisper.transcribe.clear', message: 'Clear running info', context: { runId } })
    const run = this.runs.get(String(runId))
    // The entry goes first, so the id is free at once, while the caller still waits until the old
    // process has gone.
    this.runs.delete(String(runId))
    run?.forget()
    await run?.ended
  }

  async transcribe(
    params: TranscribeParams,
    audioPath: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
  ): Promise<Segment[]> {
    // A run without `heard` starts from the order's own range, and the log is dropped; use
    // transcribeWithMeta if the language is needed.
    const job = { params: toWhisperOptions(params, 'sync'), audioPath, onProgress, signal }
    return (await whisperExecutor.execute(job)).segments
  }

  async transcribeWithMeta(
    params: TranscribeParams,
    audioPath: string,
    onProgress?: OnProgress,
    signal?: AbortSignal,
    heard?: HalfHeard,
  ) {
    const job = { params: toWhisperOptions(params, 'sync meta'), audioPath, onProgress, signal, heard }
    const { segments, log } = await whisperExecutor.execute(job)
    // Taken from the whole log, so the likeliest detection counts and not the first one. Null if
    // the runner reported none.
    return { segments, detectedLanguage: extractDetectedLanguage(log) }
  }

  /**
   * Both aliases are bare references to the methods. They also work when called without their
   * object, as long as neither method uses `this`.
   */
  readonly runSync = this.transcribe
  readonly runSyncWithMeta = this.transcribeWithMeta

  /** For pages. Null stands for every failure; the media id only serves the log. */
  detectLanguage(mediaId: number, audioPath: string, model: WhisperModel): Promise<DetectedLanguage | null> {
    return observeOperation({
      event: 'whisper.transcribe.detect-language',
      context: { mediaId, audioPath, model },
      handler: async (operation) => {
        operation.addMessage('Language detection started')
        try {
          // The path check stands inside the `try`, so a refused path gives null like any other
          // failure.
          const { language, probability } = await whisperExecutor.detectLanguage(
            pathAccess.assertReadable(audioPath),
            model,
          )
          // A finished run that found no language counts as a success here, though the answer is
          // null too.
          operation.end({ status: 'success', message: language ? 'Language detected' : 'No language detected' })
          return language ? { language, probability } : null
        } catch (error) {
          operation.end({
            status: 'fail',
            message: 'Language detection failed',
            extra: { error: tryGetErrorMessage(error) },
          })
          return null
        }
      },
    })
  }

  private claim(runId: RunId, args: readonly string[], heard?: HalfHeard): WhisperRun | undefined {
    const earlier = this.runs.get(String(runId))
    // Nothing is awaited between this check and the `set` below, so two starts of the same id
    // cannot both succeed. An earlier run that is still going down is silenced, so its late error
    // cannot be taken for one of the new run.
    if (earlier?.isActive) return undefined
    earlier?.forget()
    const run = new WhisperRun(runId, args, heard)
    this.runs.set(String(runId), run)
    return run
  }
}

export const whisperTranscribeAction = new WhisperTranscribeAction()
