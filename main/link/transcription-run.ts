/*
 * Takes a downloaded link through its transcription, from the check that it may start to the
 * stored transcript or the recorded failure. A run is registered under its task, announces itself,
 * waits for a shared slot, creates an unfinished transcript, prepares the audio, has it
 * transcribed and stores the result. Failure and cancellation meet in one place, which removes the
 * unfinished transcript before the task gets its new state. A task that has a transcript already
 * stays completed throughout, and shows the new run in a separate retranscription state. The
 * attempt id goes with the events of a run, up to its last one.
 */
import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { onceLibraryIsFree } from '@main/core/database/query-helpers'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { forgetHalfHeard, ownerOf } from '@main/engines/half-heard'
import { globalTranscriptionLimiter } from '@main/engines/transcription-limiter'
import {
  isHeldUp,
  type LinkRetranscriptionState,
  type LinkTask,
  type LinkTranscriptionProgress,
  LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE as START_ERROR,
} from '@shared/link/task'
import { createTaskError, type LinkTaskError, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WhisperLanguage } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import {
  LinkTranscriptionTranscriptStatus,
  LinkTranscriptionTaskStatus as Status,
  WaitsFor,
} from '@shared/types/record-status'
import { type Segment, sortSegmentsChronologically } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { addWaitsFor } from './held-up-links'
import { linkTranscriptAction as transcripts } from './history/link-transcript.action'
import { updateTaskRow } from './history/task-rows'
import { changeTask, LinkQueue, type LinkTranscriptionState, tell, tellStatus } from './link-state'
import { scriptedLinks } from './scripted-links'
import { toTaskError } from './task-failure'
import { type TaskRun, TaskRuns } from './task-runs'
import {
  buildTranscriptExcerpt,
  buildTranscriptText,
  countTranscriptWords,
  getTranscriptDurationFromSegments,
} from './transcript-text'
import { prepareAudio, toRunParams } from './transcription-input'

interface TranscriptionRun extends TaskRun {
  /** Windows heed only the events of the attempt that they know of. */
  attemptId: string
  /** Present while a task is transcribed anew: its old transcript, which holds until the new one is stored. */
  previousTranscriptId?: string
}

/** Turns a downloaded file into a transcript, within the slots that all file transcriptions share. */
export class LinkTranscriptionRunService {
  readonly runs = new TaskRuns<TranscriptionRun>()
  readonly queue: LinkQueue

  constructor(
    private readonly state: LinkTranscriptionState,
    private readonly hooks: { onHeldUp(task: LinkTask): void },
  ) {
    this.queue = new LinkQueue('transcription', state)
  }

  /** Completes with the run. A task that cannot start is refused with one of the known texts, and is left as it was. */
  startTranscription(
    taskId: string,
    params?: Partial<TranscribeParams>,
    attemptId: string = randomUUID(),
  ): Promise<void> {
    return observeOperation({
      event: 'link-transcription.start-transcription',
      context: { taskId, hasTranscriptionParams: Boolean(params) },
      handler: async (operation) => {
        // Checked before the run is registered, so that a refusal changes nothing on the task and
        // carries its own text, not the general error of the registry.
        const task = this.findStartable(taskId)
        // An empty id counts as none, because the code below tests this value both for being
        // undefined and for being falsy.
        const previousTranscriptId = task.transcriptId || undefined
        const details = { attemptId, previousTranscriptId }
        await this.runs.start(taskId, (run) => this.run(task, run, params, operation), details)
      },
    })
  }

  skipTranscription(taskId: string): Promise<void> {
    return observeOperation({
      event: 'link-transcription.skip-transcription',
      context: { taskId },
      handler: async (operation) => {
        const task = this.state.findTaskById(taskId)
        if (!task) throw new Error('Task not found')
        // The second check matters as well: skipping must not complete a task while a run still
        // works on it.
        if (task.status !== Status.PrepareTranscription || this.runs.has(taskId)) {
          throw new Error('Task is not ready for skipping transcription')
        }
        // Both decisions are recorded along with the status. A task completed in this way without
        // a transcript cannot be started later, since starting a completed task requires one.
        const decided = { pendingInitialTranscriptionConfig: false, skipTranscription: true }
        changeTask(task, { ...decided, status: Status.Completed, error: undefined })
        tellStatus(task)
        operation.end({ status: 'success', message: 'Transcription skipped' })
      },
    })
  }

  /** For a task whose turn has come while its disk is away. */
  waitForFile(task: LinkTask): void {
    const type = LinkTranscriptionErrorType.Unknown
    const error = createTaskError({ type, stage: 'transcription', waitsFor: WaitsFor.File })
    changeTask(task, { status: Status.Error, error })
    tellStatus(task, { error })
    // Called once the error is on the task, so that whoever takes it over finds the reason for the
    // wait there.
    this.hooks.onHeldUp(task)
  }

  /** Without a wait between the checks and the start, so that nobody can come in between. */
  private findStartable(taskId: string): LinkTask {
    const task = this.state.findTaskById(taskId)
    if (!task) throw new Error(START_ERROR.TASK_NOT_FOUND)
    // Comes before the look at the status, so that a task in the middle of its first transcription
    // is reported as running and not as unready.
    if (this.runs.has(taskId)) throw new Error(START_ERROR.ALREADY_RUNNING)
    // A completed task may be transcribed anew, but one that was completed by skipping, and has no
    // transcript, may not.
    const mayRunAgain = task.status === Status.Completed && Boolean(task.transcriptId)
    if (task.status !== Status.PrepareTranscription && !mayRunAgain) throw new Error(START_ERROR.TASK_NOT_READY)
    const { downloadedFilePath } = task
    if (!downloadedFilePath || !existsSync(downloadedFilePath)) throw new Error(START_ERROR.DOWNLOADED_FILE_NOT_FOUND)
    return task
  }

  private async run(
    task: LinkTask,
    run: TranscriptionRun,
    params: Partial<TranscribeParams> | undefined,
    operation: OperationCollector,
  ): Promise<void> {
    this.announce(task, run, params)
    // Zero stands for no slot. A run that is stopped while it waits for one then has nothing to
    // release.
    let slotId = 0
    let processingId: string | undefined
    try {
      // The slot comes before the transcript, so a run that ends in the queue leaves no unfinished
      // entry behind.
      slotId = await this.waitForGlobalTranscriptionSlot(task.id, run.signal)
      const { id: taskId, recognition } = task
      const empty = { segments: [], wordCount: 0, duration: recognition?.duration ?? 0, fullText: '', excerpt: '' }
      const processing = { ...empty, taskId, status: LinkTranscriptionTranscriptStatus.Processing }
      const isAgain = run.previousTranscriptId !== undefined
      // A repeated run gets an entry of its own, because the task goes on pointing to the old
      // transcript until the new one is stored. A first run uses the entry of its task.
      const begin = () => (isAgain ? transcripts.create(processing) : transcripts.upsertByTaskId(processing))
      processingId = (await onceLibraryIsFree(begin, run.signal)).id

      const scripted = scriptedLinks.getTaskScenario(task)?.transcription
      // A scripted run takes the downloaded file as it is: a placeholder holds no sound that could
      // be converted.
      const audio = scripted ? (task.downloadedFilePath ?? '') : await prepareAudio(task, run.signal)
      const runParams = toRunParams(params ?? {}, audio, recognition?.title ?? basename(task.downloadedFilePath ?? ''))
      operation.addExtra({ transcriptionEngine: 'engine' in runParams ? runParams.engine : undefined })
      const onProgress = (percent: number) => showProgress(task, run, percent)
      const result = scripted
        ? await scriptedLinks.executeE2ETranscription(task, scripted, run.signal, (now) => tellProgress(task, run, now))
        : await fileTranscribeAction.transcribeWithMeta(
            runParams,
            audio,
            onProgress,
            run.signal,
            ownerOf('link', task.id),
          )
      const duration = await lengthOf(task, result.segments, run.signal)
      // Measuring the file swallows its errors, an abort included. Without this check, a run
      // stopped at that moment would go on to store its result.
      run.signal.throwIfAborted()
      await this.store(task, run, processingId, runParams, { ...result, duration })
      operation.end({
        status: 'success',
        message: 'Transcription completed',
        extra: { transcriptId: processingId, segmentsCount: result.segments.length },
      })
    } catch (error) {
      // Removed before the ways part, since a cancelled run must leave no unfinished transcript
      // either. Without an id the run ended before it had created one.
      if (processingId) await removeUnfinished(processingId)
      const failure = await addWaitsFor(toTaskError(error, 'transcription'), task, run.signal)
      // The signal decides, not the kind of error, as an abort may surface as any failure. It is
      // read after the wait above, so a stop that arrives during that wait still counts as a
      // cancellation.
      if (run.signal.aborted) {
        this.endCancelled(task, run)
        operation.end({ status: 'cancel', message: 'Transcription cancelled' })
        return
      }
      this.endFailed(task, run, failure)
      operation.end({ status: 'fail', message: 'Transcription failed', extra: { error: tryGetErrorMessage(error) } })
      // A first transcription rejects for its caller. A repeated one resolves even when it has
      // failed, and its error is found in the retranscription state. Cancelled runs resolve too.
      if (run.previousTranscriptId === undefined) throw error
    } finally {
      // Runs on success, failure and cancellation alike. A slot that was kept would be lost to the
      // other transcriptions that share the limiter.
      if (slotId) globalTranscriptionLimiter.releaseSlot(slotId)
    }
  }

  private announce(task: LinkTask, run: TranscriptionRun, params?: Partial<TranscribeParams>): void {
    const { attemptId, previousTranscriptId } = run
    const decided = { pendingInitialTranscriptionConfig: false, skipTranscription: false }
    // Without parameters there is no plan, and the one that the task already has stays as it is.
    const plan = params && { skipTranscription: false, transcriptionParams: params }
    changeTask(task, {
      ...decided,
      ...(plan && { initialTranscriptionPlan: plan }),
      status: previousTranscriptId ? Status.Completed : Status.Transcribing,
      error: undefined,
      queueState: undefined,
      transcriptionAttemptId: attemptId,
      retranscriptionState: previousTranscriptId ? { status: 'running' } : undefined,
    })
    // A repeated run leaves the status at completed, so it is announced by its own state instead
    // of a change of status.
    if (previousTranscriptId) this.showRetranscription(task, run, { status: 'running' })
    else tellStatus(task, { attemptId })
    tellProgress(task, run, { percentage: 0, stage: 'preparing' })
  }

  private async waitForGlobalTranscriptionSlot(taskId: string, signal: AbortSignal): Promise<number> {
    const slotId = globalTranscriptionLimiter.acquireSlot('link')
    if (slotId) return slotId
    // Listed only while it really waits. The finally below takes it off the list whether a slot
    // came or the wait was aborted.
    this.queue.add(taskId)
    try {
      return await globalTranscriptionLimiter.waitForSlot('link', { signal })
    } finally {
      this.queue.remove(taskId)
    }
  }

  private async store(
    task: LinkTask,
    run: TranscriptionRun,
    transcriptId: string,
    params: TranscribeParams,
    result: { segments: Segment[]; detectedLanguage?: string | null; duration: number },
  ): Promise<void> {
    const { duration } = result
    const segments = sortSegmentsChronologically(result.segments)
    const fullText = buildTranscriptText(segments)
    // The language that was detected comes first, then the one the site gave for the chosen
    // format. Either is used only if the parameters left the language to be detected; a language
    // chosen there is stored as it is.
    const heard = result.detectedLanguage ?? task.selectedFormat?.audioLanguage
    const transcript = {
      status: LinkTranscriptionTranscriptStatus.Completed,
      segments,
      fullText,
      excerpt: buildTranscriptExcerpt(fullText),
      wordCount: countTranscriptWords(fullText),
      duration,
      language: params.language === WhisperLanguage.Auto ? heard : params.language,
    }
    // Nothing else has the words.
    await onceLibraryIsFree(() => transcripts.updateById(transcriptId, transcript), run.signal)
    // Not before the transcript is stored: if storing fails, what is kept under this owner
    // remains. From here to the end of the method nothing is awaited, so a stop cannot come
    // between the stored transcript and the task that points to it.
    forgetHalfHeard(ownerOf('link', task.id))
    // A measured length of 0 does not replace what was known. The flag "supported" is a default
    // that the task's own recognition may override.
    const recognition = { supported: true, ...task.recognition, duration: duration || task.recognition?.duration }
    const progress = { percentage: 100, stage: 'finalizing' } as const
    const done = { status: Status.Completed, transcriptId, recognition, transcriptionProgress: progress }
    // This moves the task to the new transcript. The attempt id is cleared here, so the last event
    // below takes it from the run.
    changeTask(task, { ...done, transcriptionAttemptId: undefined, retranscriptionState: undefined })
    persistTranscriptionParamsSnapshot(task.id, params)
    if (run.previousTranscriptId) this.showRetranscription(task, run, undefined)
    tellStatus(task, { transcriptId, attemptId: run.attemptId })
  }

  private endCancelled(task: LinkTask, run: TranscriptionRun): void {
    const { attemptId, previousTranscriptId } = run
    // The application is quitting, and its next start goes on with the task.
    if (!run.intent) return
    // Reached only when the user stopped the run. After quitting or a failure, what is kept under
    // this owner stays.
    forgetHalfHeard(ownerOf('link', task.id))
    const ended = { error: undefined, transcriptionProgress: undefined, transcriptionAttemptId: undefined }
    if (previousTranscriptId) {
      this.showRetranscription(task, run, { status: 'cancelled' })
      changeTask(task, { ...ended, status: Status.Completed })
    } else {
      // Ending the whole task cancels it, while ending just this step leaves the file ready to be
      // transcribed later. A repeated run returns to completed in both cases.
      const isWhole = run.intent === 'task'
      changeTask(task, { ...ended, status: isWhole ? Status.Cancelled : Status.PrepareTranscription })
      tellStatus(task, { attemptId })
    }
  }

  private endFailed(task: LinkTask, run: TranscriptionRun, error: LinkTaskError): void {
    const { attemptId, previousTranscriptId } = run
    const ended = { transcriptionProgress: undefined, transcriptionAttemptId: undefined }
    if (previousTranscriptId) {
      // The error goes into the retranscription state and not onto the task, whose old transcript
      // is still good to use.
      this.showRetranscription(task, run, { status: 'failed', error })
      changeTask(task, ended)
    } else {
      changeTask(task, { ...ended, status: Status.Error, error })
      tellStatus(task, { error, attemptId })
      // Asked after the change above, because the answer depends on what the task now records.
      // Only a first transcription is handed over to wait.
      if (isHeldUp(task)) this.hooks.onHeldUp(task)
    }
  }

  private showRetranscription(task: LinkTask, { attemptId }: TranscriptionRun, state?: LinkRetranscriptionState): void {
    // Undefined takes the state away, as after a successful run. The task is changed before
    // windows are told.
    task.retranscriptionState = state
    tell(Channel.LinkTranscriptionRetranscriptionStateUpdate, { taskId: task.id, state, attemptId })
  }
}

/** In seconds. Where the site has told nothing, the last word may come long before the end. */
async function lengthOf(task: LinkTask, segments: Segment[], signal: AbortSignal): Promise<number> {
  // A length of 0 counts as unknown, like a missing one.
  if (task.recognition?.duration) return task.recognition.duration
  const file = await ffmpegAction.getMediaInfo(task.downloadedFilePath ?? '', signal).catch(() => undefined)
  // Whole seconds, rounded down: a file of 90.7 seconds gives 90. One that cannot be measured, or
  // is shorter than a second, falls back to the end of the last segment, where a stop of 650 gives
  // 7.
  return Math.floor(file?.duration ?? 0) || getTranscriptDurationFromSegments(segments)
}

/** A full disk refuses this too. What is left then counts as failed from the next start on. */
async function removeUnfinished(transcriptId: string): Promise<void> {
  // The failure is logged and not thrown, so that the error which ended the run is still the one
  // recorded on the task.
  await transcripts.deleteById(transcriptId).catch((error) =>
    OBS_LOGGER.warn({
      event: 'link-transcription.unfinished-transcript.remove-failed',
      context: { transcriptId },
      extra: { error: tryGetErrorMessage(error) },
    }),
  )
}

function tellProgress(task: LinkTask, { attemptId }: TranscriptionRun, progress: LinkTranscriptionProgress): void {
  task.transcriptionProgress = progress
  tell(Channel.LinkTranscriptionTranscriptionProgress, { taskId: task.id, progress, attemptId })
}

function showProgress(task: LinkTask, run: TranscriptionRun, percent: number): void {
  // Rounding can reach the end early: 99.5 becomes 100 and shows "finalizing", while 99.4 becomes
  // 99 and still shows "transcribing". Values outside the range are cut, so -3 becomes 0.
  const percentage = Math.min(100, Math.max(0, Math.round(percent)))
  tellProgress(task, run, { percentage, stage: percentage === 100 ? 'finalizing' : 'transcribing' })
}

/** What the next transcription of this task, and its note, begin with. */
function persistTranscriptionParamsSnapshot(taskId: string, params: TranscribeParams): void {
  // An error must not leave this function. The transcript is stored by now, and the run's failure
  // path would remove it although the task already points to it.
  try {
    updateTaskRow(taskId, { transcriptionParamsSnapshot: params })
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'link-transcription.transcription-params-snapshot.save-failed',
      context: { taskId },
      extra: { error: tryGetErrorMessage(error) },
    })
  }
}
