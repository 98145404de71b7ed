import type { Dispatch } from '@main/core/events/default-targets'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import type { LinkEvents } from '@shared/link/events'
import type { LinkQueueState, LinkSession, LinkTask } from '@shared/link/task'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { updateTaskInHistory } from './history/history-writer'

const MAX_AGE_MS = 30 * 60_000
const OVER: readonly Status[] = [Status.Completed, Status.Error, Status.Cancelled]

/** The sessions and tasks that the engine holds. The history keeps a row of each, and outlives them. */
export class LinkTranscriptionState {
  readonly activeSessions = new Map<string, LinkSession>()
  private readonly taskIndex = new Map<string, { task: LinkTask; session: LinkSession }>()

  findTaskById(id: string): LinkTask | undefined {
    return this.taskIndex.get(id)?.task
  }

  sessionOf(taskId: string): LinkSession | undefined {
    return this.taskIndex.get(taskId)?.session
  }

  get tasks(): LinkTask[] {
    return [...this.taskIndex.values()].map(({ task }) => task)
  }

  addSession(tasks: LinkTask[]): LinkSession {
    const session: LinkSession = { sessionId: crypto.randomUUID(), tasks, status: 'active', createdAt: Date.now() }
    this.activeSessions.set(session.sessionId, session)
    for (const task of tasks) this.taskIndex.set(task.id, { task, session })
    return session
  }

  /** Answers the session that had the task, if there was one. */
  removeTask(id: string): LinkSession | undefined {
    const session = this.sessionOf(id)
    this.taskIndex.delete(id)
    if (!session) return undefined
    session.tasks = session.tasks.filter((task) => task.id !== id)
    if (session.tasks.length === 0) this.activeSessions.delete(session.sessionId)
    return session
  }

  removeSession(session: LinkSession): void {
    this.activeSessions.delete(session.sessionId)
    for (const { id } of session.tasks) if (this.sessionOf(id) === session) this.taskIndex.delete(id)
  }

  /** A session in which nothing is left to do counts as completed, also when a task is retried later. */
  updateSession(session: LinkSession): void {
    if (session.tasks.every(({ status }) => OVER.includes(status))) session.status = 'completed'
    tell(Channel.LinkTranscriptionSessionStatusUpdate, {
      sessionId: session.sessionId,
      status: session.status,
      tasks: session.tasks.map(({ id, status, error, retryAttempts }) => ({ id, status, error, retryAttempts })),
    })
  }

  /** Forgets old sessions in which nothing is under way and no task waits, for the user or for its turn. */
  cleanupCompletedSessions(isBusy: (task: LinkTask) => boolean, maxAgeMs = MAX_AGE_MS): void {
    for (const session of this.activeSessions.values()) {
      const ageMs = Date.now() - session.createdAt
      if (session.status === 'active' || ageMs < maxAgeMs) continue
      if (session.tasks.some((task) => !OVER.includes(task.status) || isBusy(task))) continue
      this.removeSession(session)
      OBS_LOGGER.debug({
        event: 'link-transcription.session-cleaned-up',
        context: { sessionId: session.sessionId, taskCount: session.tasks.length, ageMinutes: ageMs / 60_000 },
      })
    }
  }
}

/** Sends an event to the windows. */
export const tell: Dispatch = (...event) => void syncDispatchAction.dispatch(...event)

/** Changes a task and its row. A field that is given as undefined is cleared. */
export function changeTask(task: LinkTask, changes: Partial<LinkTask>): void {
  Object.assign(task, changes, { updatedAt: Date.now() })
  updateTaskInHistory(task)
}

export function tellStatus(
  { id: taskId, status }: LinkTask,
  more: Partial<LinkEvents[Channel.LinkTranscriptionTaskStatusUpdate]> = {},
): void {
  tell(Channel.LinkTranscriptionTaskStatusUpdate, { taskId, status, ...more })
}

/** A line in which tasks wait for a slot. The windows hear of each place that changes. */
export class LinkQueue {
  private readonly ids: string[] = []

  constructor(
    private readonly stage: LinkQueueState['stage'],
    private readonly state: LinkTranscriptionState,
  ) {}

  get length(): number {
    return this.ids.length
  }

  has(taskId: string): boolean {
    return this.ids.includes(taskId)
  }

  add(taskId: string, { isFirst = false } = {}): void {
    if (isFirst) this.ids.unshift(taskId)
    else this.ids.push(taskId)
    this.renumber()
    this.remember(taskId)
  }

  /** Answers false when the task is not in this line. */
  remove(taskId: string): boolean {
    const place = this.ids.indexOf(taskId)
    if (place < 0) return false
    this.ids.splice(place, 1)
    this.place(taskId, undefined)
    this.renumber()
    this.remember(taskId)
    return true
  }

  /** The first that may start now. */
  takeFirst(mayStart: (task: LinkTask) => boolean): LinkTask | undefined {
    const first = this.ids.flatMap((id) => this.state.findTaskById(id) ?? []).find(mayStart)
    if (first) this.remove(first.id)
    return first
  }

  private renumber(): void {
    for (const [index, id] of this.ids.entries()) this.place(id, { stage: this.stage, position: index + 1 })
  }

  private place(taskId: string, queueState: LinkQueueState | undefined): void {
    const task = this.state.findTaskById(taskId)
    if (!task || task.queueState?.position === queueState?.position) return
    task.queueState = queueState
    tell(Channel.LinkTranscriptionQueueStateUpdate, { taskId, queueState })
  }

  /** The next start shall know who waited here. */
  private remember(taskId: string): void {
    const task = this.state.findTaskById(taskId)
    if (task) updateTaskInHistory(task)
  }
}
