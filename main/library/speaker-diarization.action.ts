/*
 * Has the engine find the speaker turns in the media of a finished run, fits them to the segments
 * on display and stores them with that run. The method run registers an abort controller, then
 * goes through diarize, which converts the sound and calls the engine, and store, which normalizes
 * and saves. Progress, completion and failure are also dispatched as events, besides the answer to
 * the caller. Whatever the outcome, the controller, the page watcher and the hold on the model are
 * given up at the end.
 */
import { randomUUID } from 'node:crypto'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import {
  type SpeakerDiarizationOptions,
  type SpeakerDiarizationOutput,
  speakerDiarizationBridge,
} from '@main/engines/ml-engine/diarization/speaker-diarization-bridge'
import { mediaAction } from '@main/library/media.action'
import { runHistoryAction } from '@main/library/run-history.action'
import { modelUse } from '@main/models/model-use'
import type { Sender } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import { SPEAKER_DIARIZATION_MODEL_ID } from '@shared/models/auxiliary-models'
import { mapSpeakerTurnsToSegments, normalizeSpeakerDiarizationResultForSegments } from '@shared/speaker-turns'
import { type ActionResult, IpcMainSendType } from '@shared/types/ipc'
import { displayedSegments, type RunHistory } from '@shared/types/records'

const TEXTS = I18nKey.settings.transcription

/**
 * Both are counted after normalization, so they may differ from what the engine reported.
 */
interface DiarizationCounts {
  speakerCount: number
  turnCount: number
}

/** Finds out who said each segment of a finished run. Offered in development builds only. */
export class SpeakerDiarizationAction {
  /**
   * One controller for each run under way. Several can be there at once, and stop aborts them all.
   */
  private readonly runs = new Set<AbortController>()

  isAvailable(): boolean {
    return speakerDiarizationBridge.isAvailable()
  }

  /** Never rejects. A stop is answered like any failure. It also stops when the page that asked has gone. */
  async run(
    runHistoryId: number,
    options: SpeakerDiarizationOptions | undefined,
    sender: Sender,
  ): Promise<ActionResult<DiarizationCounts>> {
    // These two refusals come before anything is registered, so there is nothing to undo, and no
    // event is dispatched.
    if (!CONFIG.isDev) return { type: 'error', message: TEXTS.speakerDiarizationDevOnly }
    if (!this.isAvailable()) return { type: 'error', message: TEXTS.speakerDiarizationModelRequired }
    // From the very start, so that a stop also reaches the conversion and an engine that is yet to come.
    const controller = new AbortController()
    this.runs.add(controller)
    const stopWatchingPage = sender.onGone(() => controller.abort())
    const releaseModel = modelUse.keep(SPEAKER_DIARIZATION_MODEL_ID)
    try {
      // Inside the try, so that a failed lookup is also turned into an answer.
      const run = await runHistoryAction.getOne(runHistoryId)
      if (!run.isFinished || run.transcripts.length === 0) {
        return { type: 'error', message: TEXTS.speakerDiarizationNoTranscription }
      }
      // The engine has finished and its temporary files are dealt with before store begins.
      const value = await store(run, await diarize(run, options ?? {}, controller.signal))
      syncDispatchAction.dispatch(IpcMainSendType.SpeakerDiarizationComplete, { runHistoryId, ...value })
      return { type: 'success', value }
    } catch (failure) {
      // The signal is asked rather than the error, since a stop may surface as a different error
      // in the conversion than in the engine.
      const wasStopped = controller.signal.aborted
      OBS_LOGGER[wasStopped ? 'info' : 'error']({
        event: 'speaker-diarization-action.error',
        message: wasStopped ? 'Speaker diarization stopped' : 'Speaker diarization failed',
        context: { runHistoryId, options, error: tryGetErrorMessage(failure) },
      })
      // A full disk gets its own text, because trying again doesn't help until there is room.
      const error = isDiskFull(failure) ? I18nKey.error.diskFull : I18nKey.error.pleaseTryAgain
      syncDispatchAction.dispatch(IpcMainSendType.SpeakerDiarizationError, { runHistoryId, error })
      return { type: 'error', message: error }
    } finally {
      stopWatchingPage()
      releaseModel()
      this.runs.delete(controller)
    }
  }

  /** Completes when the engine has gone. */
  async stop(): Promise<void> {
    // Aborting comes first, as it also reaches runs that are still converting and have no engine
    // to stop. Only the engine is waited for, not the answers of the runs.
    for (const controller of this.runs) controller.abort()
    await speakerDiarizationBridge.stop()
  }
}

async function diarize(run: RunHistory, options: SpeakerDiarizationOptions, signal: AbortSignal) {
  const runHistoryId = run.id
  const media = await mediaAction.getOne(run.mediaId)
  await mkdir(CONFIG.dirs.cacheDir, { recursive: true })
  // Outside the try below, because there is no audio to clean up until this has succeeded.
  const audio = await ffmpegAction.prepareSpeakerDiarizationAudio(media.filePath, signal)
  // The random part keeps two runs over the same history entry from writing to one file.
  const outputPath = join(CONFIG.dirs.cacheDir, `speaker-diarization-${runHistoryId}-${randomUUID()}.json`)
  try {
    OBS_LOGGER.info({
      event: 'speaker-diarization-action.start',
      message: 'Starting speaker diarization',
      context: { runHistoryId, options, audioPath: audio.path },
    })
    const onProgress = (progress: number) =>
      syncDispatchAction.dispatch(IpcMainSendType.SpeakerDiarizationProgress, { runHistoryId, progress })
    onProgress(0)
    // With { numSpeakers: 2 }, the engine gets 2 speakers, an undefined threshold and 1 thread.
    const { numSpeakers, threshold, numThreads = 1 } = options
    const engineOptions = { numSpeakers, threshold, numThreads, signal, onProgress }
    // The await is needed: without it the finally block would delete the audio and the output
    // while the engine is still at work.
    return await speakerDiarizationBridge.run(audio.path, outputPath, engineOptions)
  } finally {
    // Settled rather than awaited plainly, so that a failed cleanup neither replaces the result
    // nor hides the error that led here. With force, an output that was never written is no
    // failure.
    await Promise.allSettled([audio.cleanup(), rm(outputPath, { force: true })])
  }
}

async function store(run: RunHistory, output: SpeakerDiarizationOutput): Promise<DiarizationCounts> {
  // The turns are fitted to the segments that the user sees, and the same list serves for the log
  // below.
  const segments = displayedSegments(run)
  const result = normalizeSpeakerDiarizationResultForSegments(segments, {
    speakers: output.speakers.map(({ id, label }) => ({ id, label })),
    turns: output.turns.map(({ speaker, start_ms: startMs, end_ms: endMs, confidence }) => ({
      speaker,
      startMs,
      endMs,
      confidence,
    })),
    meta: { speakerCount: output.meta.speaker_count },
  })
  const counts = { speakerCount: result.meta.speakerCount, turnCount: result.turns.length }
  OBS_LOGGER.info({
    event: 'speaker-diarization-action.mapped',
    message: 'Speaker turns mapped to segments',
    context: {
      ...counts,
      rawSpeakerCount: output.meta.speaker_count,
      mappedSegments: mapSpeakerTurnsToSegments(segments, result.turns).size,
      totalSegments: segments.length,
    },
  })
  const stored = await runHistoryAction.setSpeakerDiarizationResult(run.id, result)
  // Throwing makes run answer with an error and keeps the completion event from being sent for a
  // result that was not kept.
  if (!stored) throw new Error('The run was deleted while its speakers were being found')
  return counts
}

export const speakerDiarizationAction = new SpeakerDiarizationAction()
