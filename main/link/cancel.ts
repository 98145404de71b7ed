import { existsSync } from 'node:fs'
import { observeOperation } from '@main/core/observe'
import { linkConfigService } from '@main/network/link-config.service'
import { goesOnByItself, type LinkCancelIntent, type LinkCancelResult, type LinkTask } from '@shared/link/task'
import { LinkTranscriptionErrorType } from '@shared/link/task-error'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status, WaitsFor } from '@shared/types/record-status'
import { findAwayRecordings, isFileAway, removeLeftovers } from './download-folder'
import type { LinkDownloadService } from './downloads'
import { linkHistoryAction } from './history/link-history.action'
import { linkTranscriptAction } from './history/link-transcript.action'
import { restoreTask } from './history/restore-task'
import { findTaskRow, updateTaskRow } from './history/task-rows'
import { changeTask, type LinkTranscriptionState, tell, tellStatus } from './link-state'
import type { LinkRecognitionService } from './recognition'
import type { LinkTranscriptionRunService } from './transcription-run'

const NO_PROGRESS = { downloadProgress: undefined, transcriptionProgress: undefined }
const UNRECOGNISED = { recognition: undefined, recognitionAt: undefined, formatWarmupStatus: undefined }

/** Stops, restarts and removes tasks. A stop is answered when nothing works for the task any more. */
export class LinkCancelService {
  constructor(
    private readonly state: LinkTranscriptionState,
    private readonly recognition: LinkRecognitionService,
    private readonly downloads: LinkDownloadService,
    private readonly transcriptions: LinkTranscriptionRunService,
  ) {}

  cancelTaskByIntent(taskId: string, intent: LinkCancelIntent): Promise<LinkCancelResult> {
    return observeOperation({
      event: intent === 'task' ? 'link-transcription.cancel-task' : 'link-transcription.cancel-current-operation',
      context: { taskId, intent },
      handler: async (operation) => {
        const task = this.state.findTaskById(taskId)
        if (!task) return { outcome: intent === 'task' ? 'cancelled' : 'noop', status: null }
        const { wasDownloading, wasTranscribing, hasEnded } = await this.stop(task, intent)
        if (this.state.findTaskById(taskId) !== task) return { outcome: 'cancelled', status: null }
        // A run that was stopped has settled its task itself.
        if (hasEnded || (!wasTranscribing && !this.settle(task, intent, wasDownloading))) {
          operation.end({ status: 'success', message: 'Current operation already completed' })
          return { outcome: 'alreadyCompleted', status: task.status, reason: 'downloadCompleted' }
        }
        operation.end({
          status: 'success',
          message: intent === 'task' ? 'Task canceled' : 'Current operation canceled',
        })
        return { outcome: 'cancelled', status: task.status }
      },
    })
  }

  /** Whatever would go on by itself ends; the others keep their rows. */
  cancelSession(sessionId: string): Promise<void> {
    return observeOperation({
      event: 'link-transcription.cancel-session',
      context: { sessionId },
      handler: async (operation) => {
        const session = this.state.activeSessions.get(sessionId)
        if (!session) throw new Error('Session not found')
        for (const task of session.tasks) {
          if (this.isBusy(task) || goesOnByItself(task)) await this.cancelTaskByIntent(task.id, 'task')
        }
        session.status = 'cancelled'
        this.state.removeSession(session)
        operation.end({ status: 'success', message: 'Session canceled' })
      },
    })
  }

  /** Goes on where the task failed. */
  retryDownload(taskId: string): Promise<void> {
    return observeOperation({
      event: 'link-transcription.retry-download',
      context: { taskId },
      handler: async (operation) => {
        const task = this.findOrRestore(taskId)
        if (this.isBusy(task)) return operation.end({ status: 'cancel', message: 'Retry already in progress' })
        // No site has a broadcast once more, so its recording is not given up for a disk that is away.
        if (task.recognition?.isLive && (await isFileAway(task))) {
          this.transcriptions.waitForFile(task)
          return operation.end({ status: 'cancel', message: 'The recording is away with its disk' })
        }
        if (task.error?.waitsFor === WaitsFor.File) await goOnWithoutBeginning(task)
        const retryType = chooseRetry(task)
        operation.end({ status: 'success', message: 'Download retry initiated', extra: { retryType } })
        await this.retry(task, retryType)
      },
    })
  }

  /** For a recording that was given up, or has failed. Its broadcast may be over, with nothing else to be had. */
  goOnRecording(task: LinkTask): boolean {
    const hasEnded = task.status === Status.Cancelled || task.status === Status.Error
    if (!hasEnded || !task.recognition?.recordedIn || chooseRetry(task) !== 'download') return false
    // However long ago it began, it has its whole time once more.
    changeTask(task, { recognitionAt: Date.now() })
    this.downloads.startAgain(task, { isFirst: true })
    return true
  }

  /** Reads the link anew. Of a task that has its file already, nothing changes. */
  resetForRecognition(task: LinkTask): boolean {
    if (this.downloads.runs.has(task.id) || hasFile(task)) return false
    // First, since it may fail, and the task is then left as it was.
    updateTaskRow(task.id, { transcriptionParamsSnapshot: null })
    this.downloads.queue.remove(task.id)
    linkConfigService.clearTaskBrowserSession(task.id)
    const fresh = { ...UNRECOGNISED, ...NO_PROGRESS, selectedFormat: undefined, downloadedFilePath: undefined }
    changeTask(task, { ...fresh, status: Status.Recognizing, error: undefined, retryAttempts: 0 })
    return true
  }

  /** Takes a task back from the history. One that waited for the user waits again; any other starts anew. */
  async retryHistoryTask(taskId: string): Promise<LinkTask> {
    return observeOperation({
      event: 'link-transcription.retry-history-task',
      context: { taskId },
      handler: async (operation) => {
        const active = this.state.findTaskById(taskId)
        if (active) {
          operation.end({ status: 'success', message: 'Task already active, reuse existing task' })
          return active
        }
        const task = this.findOrRestore(taskId)
        const isWaiting = task.status === Status.PrepareDownload || task.status === Status.PrepareTranscription
        operation.end({ status: 'success', message: isWaiting ? 'History task resumed' : 'History task revived' })
        if (isWaiting || this.goOnRecording(task)) return task
        changeTask(task, { downloadedFilePath: undefined, skipTranscription: false })
        this.resetForRecognition(task)
        void this.recognition.recognizeLink(task)
        return task
      },
    })
  }

  /** A task that has a transcript stays completed, and is then transcribed anew. */
  async prepareTranscription(taskId: string): Promise<LinkTask> {
    return observeOperation({
      event: 'link-transcription.prepare-transcription',
      context: { taskId },
      handler: async (operation) => {
        const wasActive = this.state.findTaskById(taskId) !== undefined
        const row = wasActive ? undefined : findTaskRow(taskId)
        if (row && !row.downloadedFilePath) {
          throw new Error('No downloaded file available for transcription')
        }
        const task = this.findOrRestore(taskId)
        if (this.transcriptions.runs.has(taskId)) return task
        const staysCompleted = task.status === Status.Completed && Boolean(task.transcriptId && task.downloadedFilePath)
        const undecided = { pendingInitialTranscriptionConfig: false, initialTranscriptionPlan: undefined }
        const fresh = { ...undecided, skipTranscription: false, error: undefined, retryAttempts: 0 }
        const status = staysCompleted ? Status.Completed : Status.PrepareTranscription
        changeTask(task, { ...fresh, status, transcriptionProgress: undefined, retranscriptionState: undefined })
        if (wasActive && !staysCompleted) tellStatus(task)
        operation.end({ status: 'success', message: 'Task prepared for transcription' })
        return task
      },
    })
  }

  /** Its transcripts go, and what was only downloaded in part. A whole file stays. */
  deleteTask(taskId: string): Promise<void> {
    return observeOperation({
      event: 'link-transcription.delete-task',
      context: { taskId },
      handler: async (operation) => {
        const task = this.state.findTaskById(taskId)
        if (task) await this.stop(task, 'task')
        linkConfigService.clearTaskBrowserSession(taskId)
        const session = this.state.removeTask(taskId)
        const { recognition } = task ?? findTaskRow(taskId) ?? {}
        await linkHistoryAction.deleteTask(taskId)
        await linkTranscriptAction.deleteByTaskId(taskId)
        await removeLeftovers(taskId, recognition?.recordedIn)
        if (session?.tasks.length) {
          const { sessionId, tasks } = session
          tell(Channel.LinkTranscriptionTaskDeleted, { taskId, sessionId, remainingTasks: tasks.length })
        }
        operation.end({ status: 'success', message: session ? 'Task deleted' : 'Task deleted (history)' })
      },
    })
  }

  /** Whether anything works for the task, or it waits for its turn. */
  isBusy({ id }: LinkTask): boolean {
    const { recognition, downloads, transcriptions } = this
    return recognition.runs.has(id) || downloads.runs.has(id) || downloads.queue.has(id) || transcriptions.runs.has(id)
  }

  isKnown(taskId: string): boolean {
    return Boolean(this.state.findTaskById(taskId) ?? findTaskRow(taskId))
  }

  findOrRestore(taskId: string): LinkTask {
    const active = this.state.findTaskById(taskId)
    if (active) return active
    const row = findTaskRow(taskId)
    if (!row) throw new Error('Task not found')
    const task = restoreTask(row)
    const { sessionId } = this.state.addSession([task])
    tell(Channel.LinkTranscriptionSessionCreated, { sessionId, taskCount: 1 })
    return task
  }

  private async stop(task: LinkTask, intent: LinkCancelIntent) {
    const { id } = task
    if (intent === 'task') await this.recognition.runs.stop(id, intent)
    // Right after a start, a recording waits for the disks of other links. Only one that goes on can end with a whole file.
    const isInterrupted = task.status === Status.Downloading && task.recognition?.isLive && !this.isBusy(task)
    if (isInterrupted && intent === 'currentOperation') this.downloads.startAgain(task, { isFirst: true })
    let wasDownloading = false
    // A download that fails at this very moment has got in line again.
    while (this.downloads.queue.remove(id) || (await this.downloads.runs.stop(id, intent))) wasDownloading = true
    // Or it has ended, as a recording does, and its transcription begun. That is another step.
    const hasEnded = intent === 'currentOperation' && wasDownloading && (hasFile(task) || task.status === Status.Error)
    const wasTranscribing = !hasEnded && (await this.transcriptions.runs.stop(id, intent))
    return { wasDownloading, wasTranscribing, hasEnded }
  }

  /** Answers false when the step that was to be stopped had ended before. */
  private settle(task: LinkTask, intent: LinkCancelIntent, wasDownloading: boolean): boolean {
    const isWhole = intent === 'task'
    if (!isWhole && task.status === Status.PrepareTranscription && task.downloadedFilePath) return false
    const stepBefore = wasDownloading ? Status.PrepareDownload : stepBeforeIdle(task)
    const status = isWhole ? statusWhenCancelled(task) : stepBefore
    changeTask(task, { ...(!isWhole && NO_PROGRESS), status, error: undefined, retryAttempts: 0 })
    tellStatus(task)
    return true
  }

  private async retry(task: LinkTask, retryType: RetryType): Promise<void> {
    const fresh = { ...NO_PROGRESS, error: undefined, retryAttempts: 0 }
    if (retryType === 'recognition') {
      this.resetForRecognition(task)
      return this.recognition.recognizeLink(task)
    }
    if (retryType === 'download') {
      if (!this.goOnRecording(task)) this.downloads.startAgain(task, { isFirst: true })
      return
    }
    const status = retryType === 'transcription' ? Status.PrepareTranscription : Status.PrepareDownload
    changeTask(task, { ...fresh, status })
    tellStatus(task, retryType === 'prepare-download' ? { retryAttempts: 0 } : {})
  }
}

/** The disk with the first part of a recording may never come back. Whoever does not wait for it gets the rest. */
async function goOnWithoutBeginning(task: LinkTask): Promise<void> {
  const away = await findAwayRecordings(task)
  const { recognition } = task
  if (!recognition || away.length === 0) return
  const recordedIn = recognition.recordedIn?.filter((folder) => !away.includes(folder))
  changeTask(task, { recognition: { ...recognition, recordedIn } })
}

/** What has been heard of a link stays there to read. */
const statusWhenCancelled = ({ transcriptId }: LinkTask): Status => (transcriptId ? Status.Completed : Status.Cancelled)

/** Right after a start nothing works for a task yet: first its disk has to answer, which one that sleeps does late. */
function stepBeforeIdle({ status }: LinkTask): Status {
  if (status === Status.Transcribing) return Status.PrepareTranscription
  return status === Status.Downloading ? Status.PrepareDownload : status
}

type RetryType = 'recognition' | 'transcription' | 'prepare-download' | 'download'

export const hasFile = ({ downloadedFilePath }: LinkTask) =>
  Boolean(downloadedFilePath && existsSync(downloadedFilePath))

/** Where a task goes on, by what it has already. */
export function chooseRetry(task: LinkTask): RetryType {
  const { status, error, recognition, selectedFormat } = task
  if (hasFile(task)) return 'transcription'
  if (error?.stage === 'recognition' || !recognition?.supported) return 'recognition'
  // The site has changed what it offers, so there is another choice to make.
  if (error?.type === LinkTranscriptionErrorType.FormatNotAvailable) return 'recognition'
  if (selectedFormat) return 'download'
  return recognition.formats?.length && status !== Status.Recognizing ? 'prepare-download' : 'recognition'
}
