import { setTimeout as sleep } from 'node:timers/promises'
import { OBS_LOGGER } from '@main/core/logger'
import { observeEvent } from '@main/core/observe-event'
import { globalTranscriptionLimiter as limiter } from '@main/engines/transcription-limiter'
import { HeldUp } from '@main/watch/checks/held-up'
import { announceFailure, announceTask, type Failure } from '@main/watch/tables/announce'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, isLibraryHeld, tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { FINISHED_WATCH_TASK_STATUSES } from '@shared/types/watch'

/** Between two starts, so that a burst of files does not start all its engines at once. */
export const TASK_PROCESS_DELAY = 1000
const EVENT = 'watch.transcription-queue'
const FULL_DISK_LOOK_MS = 5000
const DEALT_WITH: readonly WatchTaskStatus[] = [WatchTaskStatus.Cancelling, ...FINISHED_WATCH_TASK_STATUSES]

/** A full disk, or another program's hold on the library. */
const passes = (error: unknown) => isDiskFull(error) || isLibraryHeld(error)

interface WaitingItem {
  taskId: number
  priority: number
}

/** Starts the waiting tasks, one a second, as far as the slots go that all transcriptions of files share. */
export class TranscriptionQueue {
  private waiting: WaitingItem[] = []
  private readonly processing = new Map<number, Promise<void>>()
  private readonly recalled = new Set<number>()
  private isRunning = false
  private dispatchTimer: NodeJS.Timeout | undefined
  private taskHandler: ((taskId: number) => Promise<void>) | undefined

  constructor() {
    limiter.onCapacityAvailable(() => this.requestDispatch(TASK_PROCESS_DELAY))
  }

  setTaskHandler(handler: (taskId: number) => Promise<void>): void {
    this.taskHandler = handler
  }

  start(): void {
    if (this.isRunning) return
    this.isRunning = true
    log('Queue started')
    this.requestDispatch()
  }

  /** What waits goes on waiting, and what runs goes on running. */
  stop(): void {
    this.isRunning = false
    clearTimeout(this.dispatchTimer)
    this.dispatchTimer = undefined
    log('Queue stopped')
  }

  /** Higher priorities go first, equal ones in the order of their coming. Nothing happens to a task that is in already. */
  enqueue(taskId: number, priority = 0): void {
    if (this.isInQueue(taskId) || this.processing.has(taskId)) return void log('Enqueue skipped', { taskId })
    const place = this.waiting.findIndex((item) => item.priority < priority)
    this.waiting.splice(place < 0 ? this.waiting.length : place, 0, { taskId, priority })
    log('Task enqueued', { taskId, priority, waiting: this.waiting.length })
    announceTask(IpcMainSendType.WatchTaskCreated, taskId)
    this.requestDispatch()
  }

  /** For tasks that the pages know to be waiting: news of each would keep them busy for half a minute. */
  enqueueKnown(taskIds: readonly number[]): void {
    const waiting = new Set(this.waiting.map(({ taskId }) => taskId))
    const added = taskIds.filter((id) => !waiting.has(id) && !this.processing.has(id))
    this.waiting.push(...added.map((taskId) => ({ taskId, priority: 0 })))
    log('Tasks enqueued', { added: added.length, waiting: this.waiting.length })
    this.requestDispatch()
  }

  /** Answers false when the task does not wait. */
  removeFromQueue(taskId: number): boolean {
    if (!this.isInQueue(taskId)) return false
    this.waiting = this.waiting.filter((item) => item.taskId !== taskId)
    log('Task removed from queue', { taskId })
    return true
  }

  /** Also catches tasks that have their slot already, but whose run is still being prepared. Completes when they have left. */
  async recall(taskIds: readonly number[]): Promise<void> {
    const recalled = new Set(taskIds)
    this.waiting = this.waiting.filter(({ taskId }) => !recalled.has(taskId))
    const prepared = taskIds.filter((id) => this.processing.has(id))
    for (const id of prepared) this.recalled.add(id)
    await Promise.all(prepared.map((id) => this.waitForRun(id)))
  }

  /** Answers the task while it may still run. At the end of the application, none may. */
  findDue(taskId: number): TaskRow | undefined {
    const task = watchTaskDb.findById(taskId)
    const isDue = task?.status === WatchTaskStatus.Pending && !task.deleted
    return isDue && this.isRunning && !this.recalled.has(taskId) ? task : undefined
  }

  isInQueue(taskId: number): boolean {
    return this.waiting.some((item) => item.taskId === taskId)
  }

  /** A task has its status a moment before its run has ended. */
  async waitForRun(taskId: number): Promise<void> {
    await this.processing.get(taskId)
  }

  async waitForAll(): Promise<void> {
    await Promise.all(this.processing.values())
  }

  /** An earlier request stands, even if this one would come sooner. */
  private requestDispatch(delay = 0): void {
    if (!this.isRunning || this.waiting.length === 0) return
    this.dispatchTimer ??= setTimeout(() => {
      this.dispatchTimer = undefined
      this.dispatch()
    }, delay)
  }

  /** Starts one task at most. Without a free slot nothing leaves the list, and the limiter will call again. */
  private dispatch(): void {
    if (this.waiting.length === 0) return
    if (!limiter.hasCapacity()) return void log('No capacity, waiting')
    const slotId = limiter.acquireSlot('watch')
    if (slotId === 0) return void log('No global slots available')
    const item = this.waiting.shift()
    const task = item && this.findDue(item.taskId)
    if (!task) {
      log('Task is gone or dealt with, skipping', { taskId: item?.taskId })
      limiter.releaseSlot(slotId)
    } else {
      const run = this.process(task.id).finally(() => {
        this.processing.delete(task.id)
        this.recalled.delete(task.id)
        limiter.releaseSlot(slotId)
      })
      this.processing.set(task.id, run)
    }
    this.requestDispatch(TASK_PROCESS_DELAY)
  }

  private process(taskId: number): Promise<void> {
    return observeEvent({
      event: `${EVENT}.process-task`,
      context: { taskId },
      handler: async (operation) => {
        try {
          await this.taskHandler?.(taskId)
          operation.end({ status: 'success', message: 'Task completed' })
        } catch (thrown) {
          const reason = isLibraryHeld(thrown) ? I18nKey.error.libraryHeld : undefined
          const error = !(thrown instanceof HeldUp) && passes(thrown) ? new HeldUp(WaitsFor.Room, reason) : thrown
          operation.end({ status: 'fail', message: 'Task failed', extra: { error: tryGetErrorMessage(thrown) } })
          await this.noteFailure(taskId, tryGetErrorMessage(error), error instanceof HeldUp ? error.waitsFor : null)
        }
      },
    })
  }

  /** That may be refused, too. Meanwhile the slot is kept, or all others would leave the queue for nothing. */
  async noteFailure(taskId: number, message: string, waitsFor: Failure['waitsFor']): Promise<void> {
    for (;;) {
      try {
        return this.markTaskFailed(taskId, message, waitsFor)
      } catch (error) {
        if (!passes(error) || !this.isRunning) throw error
        await sleep(FULL_DISK_LOOK_MS, undefined, { ref: false })
      }
    }
  }

  /** Leaves alone what has ended, or is being stopped. */
  markTaskFailed(taskId: number, message: string, waitsFor: Failure['waitsFor'] = null): void {
    const task = watchTaskDb.findById(taskId)
    if (!task || task.deleted || DEALT_WITH.includes(task.status)) return
    announceFailure(taskId, { message, waitsFor })
  }
}

export const transcriptionQueue = new TranscriptionQueue()

function log(message: string, context?: Record<string, unknown>): void {
  OBS_LOGGER.debug({ event: EVENT, message, context })
}
