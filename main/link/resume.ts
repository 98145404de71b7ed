import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import type { LinkReconciliationSummary, LinkTask } from '@shared/link/task'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { chooseRetry, hasFile, type LinkCancelService } from './cancel'
import { isFileAway } from './download-folder'
import type { LinkDownloadService } from './downloads'
import { updateTaskInHistory } from './history/history-writer'
import { endInterruptedTranscripts, findInterruptedTasks, noteCrash } from './history/interrupted'
import { restoreTask } from './history/restore-task'
import { type LinkTranscriptionState, tell } from './link-state'
import type { LinkRecognitionService } from './recognition'
import type { LinkTranscriptionRunService } from './transcription-run'

/** Goes on with what the last run of the application left unfinished, with what the user had decided for it. */
export class LinkResumeService {
  constructor(
    private readonly state: LinkTranscriptionState,
    private readonly control: LinkCancelService,
    private readonly recognition: LinkRecognitionService,
    private readonly downloads: LinkDownloadService,
    private readonly transcriptions: LinkTranscriptionRunService,
  ) {}

  /** Of one space, or of all. Nobody waits for the work itself. */
  resumeInterrupted(spaceId?: number): Promise<LinkReconciliationSummary> {
    const isActive = ({ id }: { id: string }) => this.state.findTaskById(id) !== undefined
    return observeOperation({
      event: 'link-transcription.mark-interrupted-tasks-error',
      context: { spaceId, activeTaskCount: this.state.tasks.length },
      handler: async (operation) => {
        const heard = endInterruptedTranscripts(this.state.tasks.map(({ id }) => id))
        const rows = findInterruptedTasks(spaceId)
        const interrupted = rows.filter((row) => !isActive(row))
        const summary: LinkReconciliationSummary = {
          scanned: rows.length,
          markedError: 0,
          skippedActive: rows.length - interrupted.length,
          transcriptMarkedError: heard.length,
          failed: 0,
          resumed: 0,
        }
        const tasks: LinkTask[] = []
        for (const row of interrupted) {
          try {
            if (heard.includes(row.id) && noteCrash(row) === 'failed') summary.markedError++
            else tasks.push(restoreTask(row))
          } catch (error) {
            summary.failed++
            logFailure(row.id, error)
          }
        }
        summary.resumed = tasks.length
        this.goOn(tasks)
        const status = summary.failed > 0 ? 'fail' : 'success'
        operation.end({ status, message: 'Interrupted tasks reconciled', context: { ...summary } })
        return summary
      },
    })
  }

  private goOn(tasks: LinkTask[]): void {
    if (tasks.length === 0) return
    const session = this.state.addSession(tasks)
    tell(Channel.LinkTranscriptionSessionCreated, { sessionId: session.sessionId, taskCount: tasks.length })
    void this.takeUpAll(tasks).then(() => this.state.updateSession(session))
  }

  /**
   * Completes when those without a known format have been read, a few at a time. Deleted ones are left out, and those
   * that a full disk keeps from going on stay as they are.
   */
  async takeUpAll(tasks: LinkTask[]): Promise<void> {
    const before = new Map(tasks.map((task) => [task, { ...task }]))
    const areAway = new Map(await Promise.all(tasks.map(async (task) => [task, await isFileAway(task)] as const)))
    // A disk may take long to answer, and the user has cancelled one meanwhile, or had it transcribed.
    const isAsBefore = (task: LinkTask) =>
      task.status === before.get(task)?.status && task.transcriptId === before.get(task)?.transcriptId
    const present = tasks.filter(
      (task) => this.state.findTaskById(task.id) === task && !this.control.isBusy(task) && isAsBefore(task),
    )
    const unread = present.filter((task) => {
      try {
        return this.takeUp(task, areAway.get(task)) === 'recognition'
      } catch (error) {
        logFailure(task.id, error)
        return false
      }
    })
    await this.recognition.runRecognitionsWithLimit(unread)
  }

  private takeUp(task: LinkTask, isAway = false) {
    // A completed one was being transcribed anew, and has its earlier transcript.
    if (isAway)
      return task.status === Status.Completed ? updateTaskInHistory(task) : this.transcriptions.waitForFile(task)
    const step = task.status === Status.Completed ? 'transcription' : chooseRetry(task)
    if (step === 'transcription') this.transcribe(task)
    else if (step === 'recognition') this.control.resetForRecognition(task)
    else if (step === 'download') this.downloads.startAgain(task, { isFirst: false })
    return step
  }

  private transcribe(task: LinkTask): void {
    const { transcriptionParams: params, skipTranscription } = task.initialTranscriptionPlan ?? {}
    if (task.status !== Status.Completed) task.status = Status.PrepareTranscription
    if (skipTranscription && task.status === Status.PrepareTranscription && hasFile(task)) {
      return void this.transcriptions.skipTranscription(task.id).catch((error) => logFailure(task.id, error))
    }
    // Rows from before plans were stored have none. Then the user is asked.
    if (!params || !hasFile(task)) updateTaskInHistory(task)
    else this.transcriptions.startTranscription(task.id, params).catch((error) => logFailure(task.id, error))
  }
}

function logFailure(taskId: string, error: unknown): void {
  OBS_LOGGER.error({
    event: 'link-transcription.resume-interrupted-task.failed',
    context: { taskId },
    extra: { error: tryGetErrorMessage(error) },
  })
}
