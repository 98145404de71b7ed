import { resolve } from 'node:path'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { pathAccess } from '@main/core/path-access'
import { linkConfigService } from '@main/network/link-config.service'
import {
  goesOnByItself,
  hasRunningLinkTranscriptionTasks,
  type LinkCancelResult,
  type LinkExportMode,
  type LinkExportResult,
  type LinkInitialTranscriptionPlan,
  type LinkMediaFormat,
  type LinkReconciliationSummary,
  type LinkSession,
  type LinkTask,
} from '@shared/link/task'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { DownloadConfigUpdate } from '@shared/types/download-config'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import type { TranscribeParams } from '@shared/types/whisper'
import { browserSessionPermission } from './browser-session-permission'
import { LinkCancelService } from './cancel'
import { LinkDownloadService } from './downloads'
import { exportTranscriptionToNote } from './export-to-note'
import { AUDIO_ONLY_FAST_PATH_FORMAT_ID } from './file-names'
import { HeldUpLinks } from './held-up-links'
import { saveTasksToHistory } from './history/history-writer'
import { changeTask, LinkTranscriptionState, tell } from './link-state'
import { LinkRecognitionService } from './recognition'
import { LinkResumeService } from './resume'
import { type LinkScenario, scriptedLinks } from './scripted-links'
import { LinkTranscriptionRunService } from './transcription-run'

export interface NewLinks {
  urls: string[]
  deduplicate?: boolean
}

/** From pasted links to their transcripts. Work goes on through a page's reload; events tell of every step. */
export class LinkTranscriptionAction {
  private readonly state = new LinkTranscriptionState()
  private readonly transcriptions = new LinkTranscriptionRunService(this.state, {
    onHeldUp: (task) => this.heldUpLinks.waitFor(task),
  })
  private readonly downloads = new LinkDownloadService(this.state, {
    onFileReady: (task) => this.runPlanIfReady(task),
    chooseOtherFormat: (task) => this.recognition.chooseOtherFormat(task),
    onHeldUp: (task) => this.heldUpLinks.waitFor(task),
  })
  private readonly recognition = new LinkRecognitionService(this.state, {
    startDownload: (taskId, format) => this.downloads.startDownload(taskId, format),
    startAudioOnlyFastPathDownload: (task) => this.startAudioOnlyFastPathDownload(task),
    onHeldUp: (task) => this.heldUpLinks.waitFor(task),
  })
  private readonly control = new LinkCancelService(this.state, this.recognition, this.downloads, this.transcriptions)
  private readonly resuming = new LinkResumeService(
    this.state,
    this.control,
    this.recognition,
    this.downloads,
    this.transcriptions,
  )
  private readonly heldUpLinks = new HeldUpLinks((tasks) => void this.resuming.takeUpAll(tasks))

  /** Nothing is recognised yet. Without a space, the tasks belong to none. */
  createSession({ urls, deduplicate }: NewLinks, spaceId?: number): Promise<LinkSession> {
    return observeOperation({
      event: 'link-transcription.create-session',
      context: { urlCount: urls.length, deduplicate },
      handler: async (operation) => {
        this.state.cleanupCompletedSessions((task) => this.control.isBusy(task) || goesOnByItself(task))
        const links = urls.map((url) => url.trim()).filter(Boolean)
        const usedIds = new Set<string>()
        scriptedLinks.forgetAttempts()
        const tasks = (deduplicate ? [...new Set(links)] : links).map((url, index) =>
          newTask(scriptedLinks.createTaskIdForInput(url, index, usedIds), url),
        )
        saveTasksToHistory(tasks, spaceId)
        const session = this.state.addSession(tasks)
        tell(Channel.LinkTranscriptionSessionCreated, { sessionId: session.sessionId, taskCount: tasks.length })
        operation.end({ status: 'success', message: 'Session created', extra: { taskCount: tasks.length } })
        return session
      },
    })
  }

  async createTask(links: NewLinks, spaceId?: number): Promise<LinkTask[]> {
    return (await this.createSession(links, spaceId)).tasks
  }

  async recognizeLinks(sessionId: string): Promise<void> {
    const session = await this.getSession(sessionId)
    await this.recognizeTask(session.tasks.map(({ id }) => id))
  }

  /** Completes with the downloads that follow by themselves. Tasks that have their file already stay as they are. */
  async recognizeTask(taskIds: string | string[]): Promise<void> {
    const tasks = this.findAll([taskIds].flat())
    const sessions = new Set(tasks.map(({ id }) => this.state.sessionOf(id)))
    const reset = tasks.filter((task) => !this.control.goOnRecording(task) && this.control.resetForRecognition(task))
    await this.recognition.runRecognitionsWithLimit(reset)
    for (const session of sessions) if (session) this.state.updateSession(session)
  }

  async getRecognitionResult(taskId: string) {
    const recognition = this.state.findTaskById(taskId)?.recognition
    if (!recognition) throw new Error('Task not found or recognition not completed')
    return recognition
  }

  /** What a link offers, asked of its site where nobody needed to know before. */
  async findFormats(taskId: string): Promise<LinkMediaFormat[]> {
    const task = this.state.findTaskById(taskId)
    if (!task) throw new Error('Task not found')
    return this.recognition.findFormats(task)
  }

  /** Answers once every download has ended or waits for its turn. Of a list, only all failures are one. */
  async startDownload(taskIds: string | string[], format: LinkMediaFormat): Promise<void> {
    const started = [taskIds].flat().map((taskId) => this.downloads.startDownload(taskId, format))
    const failures = (await Promise.allSettled(started)).filter(({ status }) => status === 'rejected')
    if (failures.length === 0) return
    if (failures.length === started.length) return started[0]
    OBS_LOGGER.warn({
      event: 'link-transcription.start-download.batch.partial-failed',
      message: 'Some link transcription downloads failed to start',
      context: { taskCount: started.length, failedCount: failures.length },
    })
  }

  /** What shall happen once a task has its file. It happens at once for those that have it. */
  async applyInitialTranscriptionPlans(plans: Record<string, LinkInitialTranscriptionPlan>): Promise<LinkTask[]> {
    const tasks = Object.keys(plans).flatMap((taskId) => this.state.findTaskById(taskId) ?? [])
    for (const task of tasks) {
      const { skipTranscription = false, transcriptionParams } = plans[task.id] ?? {}
      const initialTranscriptionPlan = { skipTranscription, transcriptionParams }
      changeTask(task, { pendingInitialTranscriptionConfig: false, initialTranscriptionPlan, skipTranscription })
      this.runPlanIfReady(task)
    }
    const missing = Object.keys(plans).filter((taskId) => !tasks.some(({ id }) => id === taskId))
    if (missing.length > 0) throw new Error(`Task not found: ${missing.join(', ')}`)
    return tasks
  }

  async getSession(sessionId: string): Promise<LinkSession> {
    const session = this.state.activeSessions.get(sessionId)
    if (!session) throw new Error('Session not found')
    return session
  }

  async getTask(taskId: string): Promise<LinkTask | undefined> {
    return this.state.findTaskById(taskId)
  }

  /** Those of them that the engine holds: after a reload, a page finds here what still runs. */
  async getTasks(taskIds: string[]): Promise<LinkTask[]> {
    return taskIds.flatMap((taskId) => this.state.findTaskById(taskId) ?? [])
  }

  /** Tasks that only wait, for their turn or for the user, do not count. */
  hasRunningTasks(): boolean {
    const { downloads, transcriptions, state } = this
    return downloads.runs.size + transcriptions.runs.size > 0 || hasRunningLinkTranscriptionTasks(state.tasks)
  }

  startTranscription(taskId: string, params?: Partial<TranscribeParams>, attemptId?: string): Promise<void> {
    return this.transcriptions.startTranscription(taskId, params, attemptId)
  }

  skipTranscription(taskId: string): Promise<void> {
    return this.transcriptions.skipTranscription(taskId)
  }

  exportTranscriptionToNote(taskId: string, spaceId?: number, mode?: LinkExportMode): Promise<LinkExportResult> {
    return exportTranscriptionToNote(taskId, this.state.findTaskById(taskId), spaceId, mode)
  }

  cancelDownload(taskId: string): Promise<void> {
    return this.cancelTask(taskId)
  }

  async cancelTask(taskId: string): Promise<void> {
    await this.control.cancelTaskByIntent(taskId, 'task')
  }

  cancelCurrentOperation(taskId: string): Promise<LinkCancelResult> {
    return this.control.cancelTaskByIntent(taskId, 'currentOperation')
  }

  cancelSession(sessionId: string): Promise<void> {
    return this.control.cancelSession(sessionId)
  }

  retryDownload(taskId: string): Promise<void> {
    return this.control.retryDownload(taskId)
  }

  retryHistoryTask(taskId: string): Promise<LinkTask> {
    return this.control.retryHistoryTask(taskId)
  }

  prepareTranscription(taskId: string): Promise<LinkTask> {
    return this.control.prepareTranscription(taskId)
  }

  /** Only those have failed that cannot go on. */
  markInterruptedTasksAsError(spaceId?: number): Promise<LinkReconciliationSummary> {
    return this.resuming.resumeInterrupted(spaceId)
  }

  async deleteTask(taskIds: string | string[]): Promise<void> {
    await Promise.all([taskIds].flat().map((taskId) => this.control.deleteTask(taskId)))
  }

  /** For quitting. Every task stays as it is, for the next start to go on with. */
  async stopAll(): Promise<void> {
    await Promise.all([this.recognition.stopAll(), this.downloads.stopAll(), this.transcriptions.runs.stopAll()])
  }

  checkBrowserSessionPermission(browser: string) {
    return browserSessionPermission.checkPermission(browser)
  }

  openBrowserSessionPermissionSettings(): Promise<void> {
    return browserSessionPermission.openPermissionSettings()
  }

  /** The download folder must be one that the user chose. A refused one must not take the proxy out of force with it. */
  async updateDownloadConfig(update: DownloadConfigUpdate & { __e2eScenario?: LinkScenario }): Promise<void> {
    const { downloadPath, __e2eScenario: scenario, ...others } = update
    if (Object.hasOwn(update, '__e2eScenario')) scriptedLinks.load(scenario)
    const isUsable = downloadPath && pathAccess.canKeepFolder(downloadPath)
    await linkConfigService.updateDownloadConfig(isUsable ? { ...others, downloadPath: resolve(downloadPath) } : others)
    this.downloads.processDownloadQueue()
    void this.heldUpLinks.look()
    if (downloadPath && !isUsable) pathAccess.assertUsableFolder(downloadPath)
  }

  getDownloadConfig() {
    return linkConfigService.getDownloadConfig()
  }

  getProxyCredentialState() {
    return linkConfigService.getProxyCredentialState()
  }

  /** The one way in which the password reaches a page: when the user asks to see it. */
  revealProxyPassword() {
    return linkConfigService.revealProxyPassword()
  }

  /** Also those that only the history knows. Nothing has changed when one is missing. */
  private findAll(taskIds: string[]): LinkTask[] {
    const missing = taskIds.filter((taskId) => !this.control.isKnown(taskId))
    if (missing.length > 0) throw new Error(`Task not found: ${missing.join(', ')}`)
    return taskIds.map((taskId) => this.control.findOrRestore(taskId))
  }

  /** The downloader chooses the best sound by itself, so nobody waits for the list of formats. */
  private startAudioOnlyFastPathDownload(task: LinkTask): Promise<void> {
    changeTask(task, { status: Status.PrepareDownload })
    return this.downloads.startDownload(task.id, {
      formatId: AUDIO_ONLY_FAST_PATH_FORMAT_ID,
      displayName: task.recognition?.title || 'Best Audio',
      ext: 'm4a',
      hasAudio: true,
      hasVideo: false,
    })
  }

  /** Both the file and the plan call this; whichever comes last begins the transcription. */
  private runPlanIfReady(task: LinkTask): void {
    const { id, status, initialTranscriptionPlan: plan, pendingInitialTranscriptionConfig } = task
    if (!plan || pendingInitialTranscriptionConfig || status !== Status.PrepareTranscription) return
    const started = plan.skipTranscription
      ? this.skipTranscription(id)
      : this.startTranscription(id, plan.transcriptionParams)
    started.catch((error) =>
      OBS_LOGGER.warn({
        event: 'link-transcription.apply-initial-plan.failed',
        context: { taskId: id },
        extra: { error: tryGetErrorMessage(error) },
      }),
    )
  }
}

export const linkTranscriptionAction = new LinkTranscriptionAction()

function newTask(id: string, url: string): LinkTask {
  const now = Date.now()
  return {
    id,
    url,
    status: Status.Recognizing,
    retryAttempts: 0,
    skipTranscription: false,
    pendingInitialTranscriptionConfig: true,
    createdAt: now,
    updatedAt: now,
  }
}
