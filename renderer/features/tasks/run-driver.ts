/*
 * Takes started tasks through their engine run and sees to it that their end is stored. `start`
 * puts a run into a map, launches its engine, and from then on the engine's events, matched to the
 * run by id, feed its text, the task store or its end. A failed launch, a stop, an error event and
 * a close event all end a run through its `endWith`. Once a run is ending, further events for it
 * are dropped. `listen` has to be active for the events to arrive, as `start` does not subscribe
 * to them.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { type HandlerMap, listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { type SegmentationMode, useTaskStore } from '@renderer/store/tasks.store'
import { dismissNotification, sendLoading, sendWarning, updateNotification } from '@renderer/utils/notification'
import { isI18nKey } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { RunErrorEvent, RunId, RunMetaEvent, RunProgressEvent } from '@shared/types/events'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { RunHistory } from '@shared/types/records'
import { useEffect, useState } from 'react'
import { FileRun } from './file-run'
import { type FailureReason, failedTask, successTask } from './run-ends'
import { cancelWaitingRun } from './use-task'

/** An engine that accepted a stop and then says nothing is given this long. */
const STOP_FALLBACK_TIMEOUT_MS = 3000

/**
 * Two reported modes mark the text as provisional, so `vad-merge` becomes `provisional-vad-merge`.
 * Any other value, or none, counts as `stable`.
 */
function toPreviewSegmentationMode(reported?: string): SegmentationMode {
  return reported === 'vad-exact-concat' || reported === 'vad-merge' ? `provisional-${reported}` : 'stable'
}

const taskActions = () => useTaskStore.getState().actions

/** Takes a task from its start to its stored end, with any engine. */
export class RunDriver {
  /**
   * By task id. An entry stays until `ended` resolves, so a run whose end is still being stored is
   * found here too, and `unended` has to tell it apart.
   */
  private readonly runs = new Map<number, FileRun>()

  /** Answers the function that ends the listening. */
  listen(): () => void {
    const handlers: HandlerMap = {
      // A batch goes as a whole to the run that its first segment names. An empty batch names none
      // and is dropped.
      [Channel.WhisperRunData]: (segments) =>
        this.unended(segments[0]?.runningId)?.hear(segments.map(({ runningId, ...segment }) => segment)),
      [Channel.WhisperRunProgress]: (event) => this.onProgress(event),
      [Channel.WhisperRunMeta]: (event) => this.onMeta(event),
      [Channel.WhisperRunClose]: ({ runId }) => this.onClose(runId),
      [Channel.WhisperRunError]: (event) => this.onError(event),
    }
    return listenManyIPC(handlers, [Channel.WhisperRunData, Channel.WhisperRunProgress])
  }

  /** The task is in the running list when this returns. The promise tells when the engine runs, and never rejects. */
  start(task: RunHistory): Promise<void> {
    const run = new FileRun(task)
    // Before the launch, so that a stop finds the run during the very first wait.
    this.runs.set(task.id, run)
    void run.ended.then(() => this.runs.delete(task.id))
    taskActions().runWaitingTask(task)
    return observeOperation({
      event: 'task.start',
      context: { runId: task.id, mediaId: task.mediaId },
      handler: async (operation) => {
        try {
          await this.launchScript(run)
          // A launch that a stop has cut short returns without throwing, so the outcome has to be
          // read from the run.
          operation.end(run.stopping ? { status: 'cancel' } : { status: 'success', message: 'Task started' })
        } catch (failure) {
          // A wait that rejects after the run began to end is no failed start. The end under way
          // stores the run.
          if (run.ending) return operation.setStatus('cancel')
          const error = tryGetErrorMessage(failure)
          operation.end({ status: 'fail', message: 'Failed to start task', extra: { error } })
          // The user reads the error only when it is a translatable key. Otherwise `undefined`
          // brings in the default notice of `failedTask`, and the raw text goes along as detail.
          await this.fail(run, 'start_failed', error, isI18nKey(error) ? error : undefined)
        }
      },
    })
  }

  /** Says "stopped" once the engine has gone and the run is stored. Answers false when the request failed. */
  stopScript(runId: number): Promise<boolean> {
    const run = this.runs.get(runId)
    // A second stop shares the promise of the first, and so shows no second toast.
    if (run?.stopping) return run.stopping
    const stopping = observeOperation({
      event: 'whisper-main.stop',
      context: { runId },
      handler: async (operation) => {
        const toast = sendLoading(I18nKey.transcription.actions.stop)
        try {
          // An id without an entry is taken for a run that still waits. `halt` answers false when
          // the run ended in another way, say because the engine closed first. Then the loading
          // toast goes without a word about stopping.
          const wasStopped = await (run ? this.halt(run) : cancelWaitingRun(runId))
          if (wasStopped) updateNotification(toast, I18nKey.transcription.status.stopped)
          else dismissNotification(toast)
          operation.end({ status: 'success', message: wasStopped ? 'Whisper main stopped' : 'The run had ended' })
          return true
        } catch (error) {
          // Without this, each later stop would get the failed promise back, and storing would
          // still give up at a full disk instead of waiting for room.
          if (run) Object.assign(run, { stopping: undefined, isHalted: false })
          updateNotification(toast, I18nKey.transcription.actions.stopFailed, { toastType: 'error' })
          const extra = { error: tryGetErrorMessage(error) }
          operation.end({ status: 'fail', message: 'Failed to stop whisper main', extra })
          return false
        }
      },
    })
    if (run) run.stopping = stopping
    return stopping
  }

  /** Completes when every run is stored with what was heard so far. */
  stopAll(): Promise<unknown> {
    // `allSettled` waits for the other runs even when halting one of them fails.
    return Promise.allSettled([...this.runs.values()].map((run) => this.halt(run)))
  }

  /** A stop may end the run during any of the waits. */
  private async launchScript(run: FileRun): Promise<void> {
    const { id, mediaId } = run.task
    // Another card may be in the place of the file's own, with a recording of the same name.
    const waitsFor = (await ipcDB.runHistory.findHeldUp([id]))[id]
    if (run.ending) return
    // The catch in `start` turns this into a `start_failed` end, after which `failedTask` may put
    // the run back in line.
    if (waitsFor) throw new Error(`It waits for its ${waitsFor}`)
    const [outputFile, audioPath] = await Promise.all([
      ipcAction.file.join(CONFIG.whisperCpp.outputJsonDir, String(id)),
      ipcDB.media.ensureWavCache(mediaId),
    ])
    if (run.ending) return
    // The parameters for the engine come from this answer, not from the task that was handed to
    // `start`.
    const started = await ipcDB.runHistory.run(id)
    if (run.ending) return
    if (!started) throw new Error('The run was deleted while it waited')

    const context = { runId: id, mediaId }
    OBS_LOGGER.info({ event: 'whisper-main.launch', message: 'Launching whisper main script', context })
    // From here on `halt` asks the engine to stop. As long as this is unset, it cancels the WAV
    // conversion instead, so it must be set before the engine is asked to run.
    run.outputFile = outputFile
    run.startedAt = Date.now()
    const answer = await ipcAction.fileTranscribe.runWithParams(id, started.params, audioPath, outputFile)
    // The events of the run that is going on already will end the task.
    if (answer === false) sendWarning(I18nKey.error.taskAlreadyRunning)
  }

  private async halt(run: FileRun): Promise<boolean> {
    run.halt()
    // A run that is already ending is not ended again. The stop waits for that end and answers
    // with its result.
    if (run.ending) return run.ending
    if (!run.outputFile) {
      const [wasStopped] = await Promise.all([
        this.fail(run, 'manual_stop'),
        ipcDB.media.cancelWavCache(run.task.mediaId),
      ])
      return wasStopped
    }
    // If the engine does not accept the stop, no event is waited for and the run ends at once.
    if (!(await ipcAction.fileTranscribe.stop(String(run.task.id)))) return this.fail(run, 'manual_stop')

    // After an accepted stop, the close or error event should end the run. If neither has come
    // after 3000 ms, the run is ended here, as `run.ended` would otherwise keep the stop waiting.
    const fallback = setTimeout(() => {
      const message = 'Whisper task cleanup forced after stop timeout'
      if (!run.ending)
        OBS_LOGGER.warn({ event: 'whisper-main.stop.fallback', message, context: { runId: run.task.id } })
      void this.fail(run, 'manual_stop')
    }, STOP_FALLBACK_TIMEOUT_MS)
    return run.ended.finally(() => clearTimeout(fallback))
  }

  private fail(run: FileRun, reason: FailureReason, detail?: string, notice?: string): Promise<boolean> {
    // The value tells a stop whether it was the cause: true for `manual_stop`, false for the other
    // reasons, as for a success in `onClose`.
    return run.endWith(() => failedTask(run, reason, detail, notice).then(() => reason === 'manual_stop'))
  }

  private unended(runId: RunId | undefined): FileRun | undefined {
    // An event may carry its id as text. A missing id becomes `NaN`, which finds no run.
    const run = this.runs.get(Number(runId))
    return run?.ending ? undefined : run
  }

  private onProgress({ runningId, progress, stage, messageKey, messageParams }: RunProgressEvent): void {
    const runId = this.unended(runningId)?.task.id
    if (runId === undefined) return
    if (messageKey) {
      const context = { runId, stage: stage ?? null, messageKey }
      OBS_LOGGER.info({ event: 'whisper-main.progress.notice', context, extra: { progress, messageParams } })
    }
    if (stage) taskActions().updateStage(runId, stage, messageKey, messageParams)
    taskActions().updateProgress(runId, progress)
  }

  private onMeta({ runningId, segmentationFinalizationMode, effectiveProcessors }: RunMetaEvent): void {
    const runId = this.unended(runningId)?.task.id
    if (runId === undefined) return
    taskActions().setSegmentationMode(runId, toPreviewSegmentationMode(segmentationFinalizationMode))
    // At least one processor: a missing value and 0 both give 1, while 4 stays 4.
    taskActions().setEffectiveProcessors(runId, Math.max(1, effectiveProcessors ?? 1))
  }

  private onClose(runId: RunId): void {
    const run = this.unended(runId)
    // A close counts as success only if nothing else has begun to end the run. After an error
    // event, `unended` finds nothing and the close is ignored.
    void run?.endWith(() => successTask(run).then(() => false))
  }

  private onError({ runId, isManualStop, message, messageKey, exitCode, log }: RunErrorEvent): void {
    const run = this.unended(runId)
    if (!run) return
    if (!isManualStop && CONFIG.isPacked) {
      OBS_LOGGER.error({
        event: 'whisper-main.transcription.failed',
        message: 'Whisper main transcription failed',
        context: { runId },
        extra: { message, exitCode, log },
      })
    }
    void (isManualStop ? this.fail(run, 'manual_stop') : this.fail(run, 'engine_error', message, messageKey))
  }
}

/** A driver that hears the engines for as long as its host is mounted. */
export function useWhisperMainScript(): RunDriver {
  // The initializer runs for the first render only, so the map of runs outlives later renders. The
  // effect's cleanup is the function that `listen` answers.
  const [driver] = useState(() => new RunDriver())
  useEffect(() => driver.listen(), [driver])
  return driver
}
