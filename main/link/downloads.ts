import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { resolveDownloadLimits } from '@main/network/download-rules'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { isHeldUp, type LinkMediaFormat, type LinkTask } from '@shared/link/task'
import { createTaskError, type LinkTaskError, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { browserSessionPermission } from './browser-session-permission'
import { downloadFile } from './download-file'
import { findBestAudioFormat } from './downloader/default-format'
import { AUDIO_ONLY_FAST_PATH_FORMAT_ID } from './file-names'
import { addWaitsFor } from './held-up-links'
import { changeTask, LinkQueue, type LinkTranscriptionState, tell, tellStatus } from './link-state'
import { LinkTaskFailure, toTaskError } from './task-failure'
import { type TaskRun, TaskRuns } from './task-runs'

export interface DownloadHooks {
  onFileReady(task: LinkTask): void
  /** The best sound that the downloader finds by itself cannot be had, so there is another format to choose. */
  chooseOtherFormat(task: LinkTask): Promise<void>
  onHeldUp(task: LinkTask): void
}

/** How an attempt ends whose format cannot be had. */
const NEEDS_OTHER_FORMAT = Symbol('needs another format')

/** Downloads a few tasks at a time; the others wait in line. A failed download goes to the end of the line. */
export class LinkDownloadService {
  readonly runs = new TaskRuns()
  readonly queue: LinkQueue
  private readonly slots = new Set<string>()
  private isStopped = false

  constructor(
    private readonly state: LinkTranscriptionState,
    private readonly hooks: DownloadHooks,
  ) {
    this.queue = new LinkQueue('download', state)
  }

  /** Answers when the download has ended, or waits for its turn. A task that is started twice is downloaded once. */
  startDownload(taskId: string, format: LinkMediaFormat): Promise<void> {
    return observeOperation({
      event: 'link-transcription.start-download',
      context: { taskId, formatId: format.formatId },
      handler: async (operation) => {
        const task = this.state.findTaskById(taskId)
        if (!task) throw new Error('Task not found')
        if (!this.isReady(task)) throw new Error('Task is not ready for download')
        const fresh = { error: undefined, downloadProgress: undefined, transcriptionProgress: undefined }
        changeTask(task, { ...fresh, status: Status.PrepareDownload, retryAttempts: 0, selectedFormat: format })
        this.ensureAudioSelection(task)

        if (this.queue.has(taskId) || !this.mayStart(task)) {
          if (!this.queue.has(taskId)) this.queue.add(taskId)
          const queuePosition = task.queueState?.position ?? this.queue.length
          tell(Channel.LinkTranscriptionDownloadQueued, { taskId, queuePosition })
          operation.end({ status: 'success', message: 'Download queued', extra: { queued: true, queuePosition } })
          return
        }
        await this.executeDownload(task)
        operation.end({ status: 'success', message: 'Download started' })
      },
    })
  }

  /** Goes on with a chosen format. What the user asks for again comes first in line. */
  startAgain(task: LinkTask, place: { isFirst: boolean }): void {
    const fresh = { error: undefined, downloadProgress: undefined, downloadedFilePath: undefined, retryAttempts: 0 }
    changeTask(task, { ...fresh, status: Status.PrepareDownload })
    tellStatus(task, { retryAttempts: 0 })
    this.queue.add(task.id, place)
    this.processDownloadQueue()
  }

  /** Starts those who wait, as long as there are free slots. */
  processDownloadQueue(): void {
    while (true) {
      const task = this.queue.takeFirst((waiting) => !this.runs.has(waiting.id) && this.mayStart(waiting))
      if (!task) return
      // Its failure has been recorded and told.
      this.executeDownload(task).catch((error) =>
        OBS_LOGGER.error({
          event: 'link-transcription.queued-download-failed',
          context: { taskId: task.id },
          extra: { error: tryGetErrorMessage(error) },
        }),
      )
    }
  }

  /** For good. Those who wait keep their places, for the next start to see. */
  stopAll(): Promise<void> {
    this.isStopped = true
    return this.runs.stopAll()
  }

  /** A broadcast waits for nobody, and nobody can wait for its end. */
  private mayStart({ recognition }: LinkTask): boolean {
    const { concurrentDownloads } = resolveDownloadLimits(linkConfigService.getDownloadConfig())
    return !this.isStopped && (recognition?.isLive === true || this.slots.size < concurrentDownloads)
  }

  private isReady(task: LinkTask): boolean {
    if (this.runs.has(task.id)) return false
    const mayStartAgain = !task.downloadedFilePath && task.recognition?.supported
    return task.status === Status.PrepareDownload || (task.status === Status.Cancelled && Boolean(mayStartAgain))
  }

  /** A picture without sound needs one to go with it. */
  private ensureAudioSelection(task: LinkTask): void {
    const { selectedFormat: format, recognition } = task
    if (!format?.hasVideo || format.hasAudio || format.selectedAudioFormat) return
    const selectedAudioFormat = findBestAudioFormat(recognition?.formats ?? [])
    if (selectedAudioFormat) {
      changeTask(task, { selectedFormat: { ...format, selectedAudioFormat } })
      return
    }
    this.queue.remove(task.id)
    this.fail(task, createTaskError({ type: LinkTranscriptionErrorType.AudioNotAvailable, stage: 'download' }))
    throw new Error(I18nKey.linkTranscription.errorMessages.audioNotAvailable)
  }

  private async executeDownload(task: LinkTask): Promise<void> {
    const context = { taskId: task.id, activeDownloadsBefore: this.slots.size }
    if (!task.recognition?.isLive) this.slots.add(task.id)
    let outcome: unknown
    try {
      outcome = await this.runs.start(task.id, (run) => {
        changeTask(task, { status: Status.Downloading, error: undefined, queueState: undefined })
        tellStatus(task, { retryAttempts: task.retryAttempts })
        return observeOperation({
          event: 'link-transcription.execute-download',
          context,
          handler: (operation) => this.attempt(task, run, operation),
        })
      })
    } finally {
      this.slots.delete(task.id)
      this.processDownloadQueue()
    }
    if (outcome === NEEDS_OTHER_FORMAT) await this.hooks.chooseOtherFormat(task)
  }

  /** Fails only when no retry is left. After a cancel, the task is left to whoever cancelled it. */
  private async attempt(task: LinkTask, run: TaskRun, operation: OperationCollector): Promise<unknown> {
    try {
      const session = linkConfigService.getTaskBrowserSession(task.id)
      const refusal = await browserSessionPermission.getRuntimePermissionError(session, 'download')
      if (refusal) {
        this.fail(task, refusal)
        return operation.end({ status: 'fail', message: 'Browser session permission denied before download' })
      }
      await this.download(task, run)
      operation.end({ status: 'success', message: 'Download completed' })
    } catch (error) {
      const failure = await addWaitsFor(toTaskError(error, 'download'), task, run.signal)
      // Whoever ends a recording wants it, so it has failed when it can't be had.
      const isCancelled = run.signal.aborted && !(error instanceof LinkTaskFailure)
      if (isCancelled) return operation.end({ status: 'cancel', message: 'Download canceled' })
      if (failure.waitsFor) {
        this.fail(task, failure)
        this.hooks.onHeldUp(task)
        return operation.end({ status: 'fail', message: 'Download held up', extra: { error: failure.details } })
      }
      const { maxRetryAttempts } = linkConfigService.getDownloadConfig()
      if (task.retryAttempts < maxRetryAttempts && !run.signal.aborted) {
        const retryAttempts = task.retryAttempts + 1
        changeTask(task, { status: Status.PrepareDownload, retryAttempts, downloadProgress: undefined })
        tellStatus(task, { retryAttempts })
        this.queue.add(task.id)
        return operation.addExtra({ retryScheduled: true, error: tryGetErrorMessage(error) })
      }
      if (task.selectedFormat?.formatId === AUDIO_ONLY_FAST_PATH_FORMAT_ID) {
        operation.end({
          status: 'fail',
          message: 'Best sound failed after retries',
          extra: { error: tryGetErrorMessage(error) },
        })
        return NEEDS_OTHER_FORMAT
      }
      this.fail(task, failure)
      operation.end({ status: 'fail', message: 'Download failed after retries' })
      throw error
    }
  }

  private async download(task: LinkTask, run: TaskRun): Promise<void> {
    const file = await downloadFile(task, run.signal)
    if (run.intent === 'task') run.signal.throwIfAborted()
    // The application is quitting, and its next start goes on from here.
    if (run.signal.aborted && !run.intent) changeTask(task, { downloadedFilePath: file })
    else this.markTaskReadyForTranscription(task, file)
  }

  private markTaskReadyForTranscription(task: LinkTask, filepath: string): void {
    const { id: taskId, retryAttempts, transcriptId } = task
    // One that has its transcript only lacked its file.
    const status = transcriptId ? Status.Completed : Status.PrepareTranscription
    changeTask(task, { status, downloadedFilePath: filepath, retryAttempts: 0, error: undefined })
    tell(Channel.LinkTranscriptionDownloadComplete, { taskId, filepath, retryAttempts })
    if (transcriptId) tellStatus(task, { transcriptId })
    else this.hooks.onFileReady(task)
  }

  private fail(task: LinkTask, error: LinkTaskError): void {
    changeTask(task, { status: Status.Error, error })
    tell(Channel.LinkTranscriptionDownloadError, { taskId: task.id, error, retryAttempts: task.retryAttempts })
    const { transcriptId } = task
    if (!transcriptId || isHeldUp(task)) return
    // Only its file is missing. What has been heard stays there to read.
    changeTask(task, { status: Status.Completed, error: undefined })
    tellStatus(task, { transcriptId })
  }
}
