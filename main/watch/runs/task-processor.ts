import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { sha256OfFile } from '@main/core/files'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { isAtHome } from '@main/core/recording-home'
import { compare, findFile, isTouched, readMarks } from '@main/core/same-file'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { forgetHalfHeard, ownerOf } from '@main/engines/half-heard'
import { explainFailure, HeldUp } from '@main/watch/checks/held-up'
import { fileIntake } from '@main/watch/intake/intake'
import { fieldsOf, findTaskOf, marksOfTask } from '@main/watch/intake/known-files'
import { isWhereNamed } from '@main/watch/intake/selection'
import { announceTask, type TaskChannel } from '@main/watch/tables/announce'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { type Segment, sortSegmentsChronologically } from '@shared/types/segment'
import type { WatchConfig, WatchTask } from '@shared/types/watch'
import { handOver } from './hand-over'
import { rerunOnceStill } from './rerun'
import { dropTaskAudio, prepareSourceAudio } from './source-audio'
import { finalizeStoppedTask, type StopMode } from './stopped-task'

interface Run {
  controller: AbortController
  stopMode?: StopMode
  /** The words are in the database. A stop now only saves the source from being deleted. */
  isStored?: boolean
  /** The application is ending, and the task waits for its next start. */
  isInterrupted?: boolean
  /** Never fails. */
  done: Promise<unknown>
}

/** The firmer of two wishes counts. */
const FIRMNESS: Record<StopMode, number> = { putOff: 0, stop: 1, stopAndIgnore: 2 }
/** Audio this short may well hold no word. */
const SHORT_AUDIO_SECONDS = 3
const { Converting, Transcribing, Cancelling, Completed } = WatchTaskStatus

/** Transcribes the file of one task and stores the words; then they are exported and the source is cleared away. */
export class WatchTaskProcessor {
  private readonly runs = new Map<number, Run>()

  /** Fails with what the task is to show. A run that was stopped ends normally. */
  processTask(task: TaskRow, config: WatchConfig): Promise<void> {
    const { id: taskId, filePath, fileName } = task
    const { id: configId, autoExport, deleteSourceFile } = config
    const run: Run = { controller: new AbortController(), done: Promise.resolve() }
    const work = observeOperation({
      event: 'watch.task.process',
      context: { taskId, filePath, fileName, configId, autoExport, deleteSourceFile },
      handler: (operation) => this.runUntilStopped(run, task, config, operation),
    }).finally(() => this.runs.delete(taskId))
    run.done = work.catch(() => {})
    this.runs.set(taskId, run)
    return work
  }

  /** Completes when the run has ended. Answers false when the task has none. */
  async stopTask(taskId: number, mode: StopMode): Promise<boolean> {
    const run = this.runs.get(taskId)
    if (!run) return false
    if (run.isStored && mode === 'putOff') {
      await run.done
      return true
    }
    // Whoever wants the file never heard again is not overruled by a change of space.
    if (!run.stopMode || FIRMNESS[mode] > FIRMNESS[run.stopMode]) run.stopMode = mode
    // Should the application end now, a task that was only put off has to go on.
    if (!run.isStored && run.stopMode !== 'putOff') {
      watchTaskDb.update(taskId, { status: Cancelling })
      announceTask(Channel.WatchTaskUpdated, taskId)
    }
    run.controller.abort()
    await run.done
    return true
  }

  /**
   * For the end of the application: nobody waits for the runs, so their tasks are settled at once, without a notice.
   * Those that nobody has stopped go on at the next start.
   */
  interruptAll(): void {
    for (const [taskId, run] of this.runs) {
      run.isInterrupted = true
      if (!run.isStored) finalizeStoppedTask(taskId, run.stopMode ?? 'putOff')
      run.controller.abort()
    }
  }

  private async runUntilStopped(run: Run, task: TaskRow, config: WatchConfig, operation: OperationCollector) {
    try {
      await this.run(run, task, config, operation)
    } catch (error) {
      const mode = run.stopMode ?? (isManualStop(error) ? 'stop' : undefined)
      if (run.isStored || !mode) throw error
      if (!run.isInterrupted) finalizeStoppedTask(task.id, mode)
      operation.end({ status: 'cancel', message: `Task stopped: ${mode}` })
    }
  }

  private async run(
    run: Run,
    task: TaskRow,
    config: WatchConfig,
    operation: OperationCollector,
    isCopied = false,
  ): Promise<void> {
    const { id: taskId, filePath } = task
    const { signal } = run.controller
    // Whoever stops or removes it while a slow disk is asked must not take it for one that still waits.
    this.write(run, taskId, { status: Converting, progress: 5 }, Channel.WatchTaskUpdated)
    const marks = await readMarks(filePath)
    const file = marks && { path: filePath, ...marks }
    // Another card may lie there by now, with recordings of the same names.
    if (!file || !(await findTaskOf(file, [task]))) throw new HeldUp(WaitsFor.File)
    // Nor may another recording take away the last that is left of one.
    const found = await compare(file, marksOfTask(task, file))
    if (found === 'other' && task.transcripts?.length) throw new HeldUp(WaitsFor.File)
    if (!isWhereNamed(config.folderPath, filePath)) throw new Error(I18nKey.error.pathNotAllowed)
    // A run that was cut off has left the sound of what lay there, perhaps with the same dates.
    if (found !== 'same') await dropTaskAudio(taskId)
    // It may have changed since it was found, and the task must go on knowing it.
    const begun = { ...fieldsOf(file), status: Converting, progress: 5, startedAt: new Date().toISOString() }
    this.write(run, taskId, begun, Channel.WatchTaskUpdated)

    const [heard] = await Promise.allSettled([this.transcribe(run, { ...task, ...begun }, config, isCopied)])
    throwIfStopped(signal)
    const now = await findFile(filePath).catch(() => undefined)
    const likeness = now && (await compare(now, file))
    // Whoever copies it to its place once more empties it first, and whoever moves it there from another disk removes it. An
    // engine that reads the file itself may have met a half, and so may a conversion that was to begin just then.
    const mayBeHalf = watchTaskDb.findBrief(taskId)?.wavFilePath === filePath || now?.madeAt !== file.madeAt
    if (mayBeHalf && !isCopied && now && likeness === 'same' && isTouched(now, file)) {
      await dropTaskAudio(taskId)
      return this.run(run, task, config, operation, true)
    }
    const isInPlace = now !== undefined && (likeness !== 'other' || (await isAtHome(filePath, file, now)))
    const hasChanged = now?.bytes !== file.bytes || now.changedAt !== file.changedAt
    // What was heard, or could not be read, may be the half of a file that is whole by now, or soon.
    if (likeness === 'changed' || (isInPlace && hasChanged && heard.status === 'rejected')) {
      watchTaskDb.putBack(taskId)
      announceTask(Channel.WatchTaskUpdated, taskId)
      void rerunOnceStill(taskId, filePath)
      return operation.end({ status: 'cancel', message: 'The file has changed, and is heard again once it is still' })
    }
    if (heard.status === 'rejected') {
      // It goes on once it is back, which a damaged one never would.
      if (!isInPlace) throw new HeldUp(WaitsFor.File, undefined, { cause: heard.reason })
      // The files of a card that was pulled out seem to be there for a while.
      const isReadable = !heard.reason.cause || (await sha256OfFile(filePath).catch(() => undefined))
      if (!isReadable) throw new HeldUp(WaitsFor.Folder, I18nKey.watch.fsErrors.fileCorrupted, { cause: heard.reason })
      // The task shows a plain sentence; what the engine said is for the log.
      operation.addExtra({ cause: heard.reason.cause })
      throw heard.reason
    }

    throwIfStopped(signal)
    run.isStored = true
    // Status and words in one write: a task is never completed without them.
    watchTaskDb.update(taskId, {
      status: Completed,
      progress: 100,
      transcripts: heard.value,
      heardWith: config.whisperParams,
      completedAt: new Date().toISOString(),
      waitsFor: WaitsFor.ExportFolder,
    })
    forgetHalfHeard(ownerOf('watch', taskId))
    // These words are all that is left of what was heard. The next recording gets a task of its own.
    if (isInPlace && likeness === 'other') fileIntake.queueFileForProcessing(filePath, config.id)
    announceTask(Channel.WatchTaskUpdated, taskId)
    announceTask(Channel.WatchTaskCompleted, taskId)
    operation.addMessage(`Task completed with ${heard.value.length} transcripts`)
    await handOver(taskId, run)
  }

  private async transcribe(run: Run, task: TaskRow, config: WatchConfig, isCopied: boolean): Promise<Segment[]> {
    const { signal } = run.controller
    const wav = await prepareSourceAudio(task, signal, isCopied)
    const audio = { fileDuration: wav.duration, wavFilePath: wav.path, status: Transcribing, progress: 10 }
    this.write(run, task.id, audio, Channel.WatchTaskUpdated)

    const params = { ...config.whisperParams, file: wav.path, name: task.fileName }
    let shown = 10
    const onProgress = (percent: number) => {
      const progress = Math.round(10 + (percent * 90) / 100)
      if (progress !== shown)
        this.showProgress(run, task.id, progress, Math.floor(progress / 10) > Math.floor(shown / 10))
      shown = progress
    }
    const segments = await fileTranscribeAction
      .transcribe(normalizeFileEngineParamsForStorage(params), wav.path, onProgress, signal, ownerOf('watch', task.id))
      .catch((error) => {
        if (isManualStop(error)) throw error
        throw explainFailure(error, I18nKey.error.transcribeFailed)
      })
    if (segments.length === 0 && wav.duration >= SHORT_AUDIO_SECONDS) {
      throw new Error(I18nKey.watch.fsErrors.noSpeech)
    }
    return sortSegmentsChronologically(segments)
  }

  /** Each write waits for the disk, so the table follows in steps of ten. */
  private showProgress(run: Run, taskId: number, progress: number, isStored: boolean): void {
    if (isStored) return void this.write(run, taskId, { progress }, Channel.WatchTaskProgress)
    const task = watchTaskDb.findBrief(taskId)
    if (task && !run.controller.signal.aborted) {
      sendMessageToMainWindow(Channel.WatchTaskProgress, { ...task, progress })
    }
  }

  /** A run that is being stopped changes nothing more. */
  private write(run: Run, taskId: number, fields: Partial<WatchTask>, channel: TaskChannel): void {
    if (run.controller.signal.aborted) return
    watchTaskDb.update(taskId, fields)
    announceTask(channel, taskId)
  }
}

export const watchTaskProcessor = new WatchTaskProcessor()
