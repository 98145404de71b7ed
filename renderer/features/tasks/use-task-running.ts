import { ipcAction } from '@renderer/ipc/action'
import { listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { registerQuitStep } from '@renderer/services/pending-saves'
import { useConfigStore } from '@renderer/store/config.store'
import { readyTasks, useTaskStore } from '@renderer/store/tasks.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect } from 'react'
import { followLine } from './held-up-tasks'
import { type RunDriver, useWhisperMainScript } from './run-driver'

/** Starts waiting tasks in their order. Each holds a slot of the main process's limiter until it leaves the running list. */
class TaskQueue {
  private readonly slotByRunId = new Map<number, number>()
  private isInPass = false
  private needsPass = false
  private isClosed = false

  constructor(private readonly driver: RunDriver) {}

  /** Passes never overlap, and a change during one brings another. */
  readonly syncTaskQueue = async (): Promise<void> => {
    this.needsPass = true
    if (this.isInPass) return
    this.isInPass = true
    while (this.needsPass) {
      this.needsPass = false
      try {
        await this.releaseEndedSlots()
        await this.startMultipleTasks()
      } catch (error) {
        const extra = { error: tryGetErrorMessage(error) }
        OBS_LOGGER.error({ event: 'task.queue.sync', message: 'Queue pass failed', extra })
      }
    }
    this.isInPass = false
  }

  /** Nothing starts any more. What still comes waits for the next start of the application. */
  close(): void {
    this.isClosed = true
  }

  private async releaseEndedSlots(): Promise<void> {
    const running = useTaskStore.getState().computed.runningTasksId
    const ended = [...this.slotByRunId].filter(([runId]) => !running.includes(runId))
    for (const [runId] of ended) this.slotByRunId.delete(runId)
    await Promise.all(ended.map(([, slotId]) => ipcAction.transcriptionLimiter.releaseSlot(slotId)))
  }

  private async startMultipleTasks(): Promise<void> {
    if (this.isClosed || readyTasks().length === 0) return
    const { bySource, ...limiter } = await ipcAction.transcriptionLimiter.getStatus()
    const waitingCount = readyTasks().length
    const configuredLimit = Math.max(1, useConfigStore.getState().defaultBatchConcurrentLimit || 1)
    const count = Math.min(limiter.fileAvailable, waitingCount, configuredLimit - bySource.batch)
    const context = { ...limiter, waitingCount, configuredLimit, activeBatchTasks: bySource.batch }
    if (count <= 0) {
      OBS_LOGGER.info({
        event: 'task.batchStart.deferred',
        message: 'Batch start deferred by concurrency limit',
        context,
      })
      return
    }

    OBS_LOGGER.info({ event: 'task.batchStart', message: 'Starting multiple tasks', context: { ...context, count } })
    for (let started = 0; started < count; started++) {
      const slotId = await ipcAction.transcriptionLimiter.acquireSlot('batch')
      if (slotId === 0) return
      // Read only now: the first in line may have been cancelled while the slot was asked for.
      const [task] = readyTasks()
      if (!task || this.isClosed) return ipcAction.transcriptionLimiter.releaseSlot(slotId)
      this.slotByRunId.set(task.id, slotId)
      // Not awaited: preparing one file's audio can take minutes, and must not hold up the others.
      void this.driver.start(task)
    }
  }
}

/** Answers the function that ends it. */
function runTaskQueue(driver: RunDriver): () => void {
  const queue = new TaskQueue(driver)
  const { syncTaskQueue } = queue
  const stopRunningTask = (runId: number) => driver.stopScript(runId)
  const removers = [
    registerQuitStep(() => {
      // Each run that ends would start the next. The main process keeps the line for the next start.
      queue.close()
      useTaskStore.setState({ waitingTasks: [] })
      return driver.stopAll()
    }),
    followLine(),
    listenManyIPC({ [IpcMainSendType.TranscriptionSlotAvailable]: syncTaskQueue }),
    GlobalEvent.instance.addListener(TaskRunningAction.STOP_TASK, stopRunningTask),
    useTaskStore.subscribe((now, before) => {
      const isSame = (['waitingTasks', 'heldUpTasks', 'runningTasks'] as const).every((key) => now[key] === before[key])
      if (!isSame) void syncTaskQueue()
    }),
    useConfigStore.subscribe((now, before) => {
      if (now.defaultBatchConcurrentLimit !== before.defaultBatchConcurrentLimit) void syncTaskQueue()
    }),
  ]
  void syncTaskQueue()
  return () => {
    for (const remove of removers) remove()
  }
}

/** Mounted once, for the life of the main window. It never redraws its host. */
export function useTaskRunning(): void {
  const driver = useWhisperMainScript()
  useEffect(() => runTaskQueue(driver), [driver])
}
