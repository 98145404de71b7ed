/*
 * Queues speaker diarization tasks so that one runs at a time, and remembers which runs have been
 * completed. Adding to an empty queue gives a running task; whenever a task is removed, the oldest
 * one left is promoted in the same update. The store starts no engine itself: it records state,
 * and asks the engine only to stop. Finished, failed and stopped tasks all leave through
 * `removeTaskInternal`.
 */
import { ipcAction } from '@renderer/ipc/action'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { without } from './without'

export interface SpeakerDiarizationTask {
  id: string
  runHistoryId: number
  mediaId: number
  status: 'running' | 'queued'
  /** Whole percent. */
  progress: number
  /**
   * Milliseconds, from `Date.now()`.
   */
  createdAt: number
  /** The engine answers a stop as it answers a failure. This tells the two apart. */
  isStopping?: boolean
}

interface QueueData {
  /** In the order of their arrival. Whenever there are any, exactly one runs. */
  tasks: Record<string, SpeakerDiarizationTask>
  /**
   * Finds the task of a run without a search. It must change together with `tasks`.
   */
  taskIdByRunHistoryId: Partial<Record<number, string>>
  /**
   * Holds runs whose task finished. Queueing a run again takes it out.
   */
  completedRunHistoryIds: Partial<Record<number, true>>
}

const emptyQueue: QueueData = { tasks: {}, taskIdByRunHistoryId: {}, completedRunHistoryIds: {} }

const taskOfRun = (queue: QueueData, runId: number) => queue.tasks[queue.taskIdByRunHistoryId[runId] ?? '']

/**
 * Relies on object keys keeping the order in which they were added, which holds because the ids
 * are not plain numbers. Overwriting a task keeps its place. With 4 just removed and 5 and 6
 * queued, 5 starts running and 6 waits.
 */
function promoteNextQueuedTask(tasks: QueueData['tasks']): QueueData['tasks'] {
  const [oldest] = Object.values(tasks)
  if (!oldest || oldest.status === 'running') return tasks
  return { ...tasks, [oldest.id]: { ...oldest, status: 'running', progress: 0 } }
}

function queueActions(set: (changes: Partial<QueueData>) => void, get: () => QueueData) {
  function removeTaskInternal(taskId: string, { markCompleted = false } = {}): void {
    const { tasks, taskIdByRunHistoryId, completedRunHistoryIds } = get()
    const runId = tasks[taskId]?.runHistoryId
    // An unknown id changes nothing, so reporting the end of a task twice is harmless.
    if (runId === undefined) return
    set({
      tasks: promoteNextQueuedTask(without(tasks, taskId)),
      taskIdByRunHistoryId: without(taskIdByRunHistoryId, runId),
      completedRunHistoryIds: markCompleted ? { ...completedRunHistoryIds, [runId]: true } : completedRunHistoryIds,
    })
  }
  function changeTask(taskId: string, changes: Partial<SpeakerDiarizationTask>): void {
    const task = get().tasks[taskId]
    // A task that has gone in the meantime is not brought back by a late change.
    if (task) set({ tasks: { ...get().tasks, [taskId]: { ...task, ...changes } } })
  }

  const removeTask = (taskId: string) => removeTaskInternal(taskId)

  return {
    removeTask,
    failTask: removeTask,
    finishTask: (taskId: string) => removeTaskInternal(taskId, { markCompleted: true }),
    reset: () => set(emptyQueue),

    enqueueTask({ runHistoryId, mediaId }: { runHistoryId: number; mediaId: number }): SpeakerDiarizationTask {
      const queue = get()
      const known = taskOfRun(queue, runHistoryId)
      // One run has at most one task: asking again returns the present one with its progress.
      if (known) return known
      const id = `speaker-diarization:${runHistoryId}`
      const status = Object.keys(queue.tasks).length === 0 ? 'running' : 'queued'
      const task = { id, runHistoryId, mediaId, status, progress: 0, createdAt: Date.now() } as const
      set({
        tasks: { ...queue.tasks, [id]: task },
        taskIdByRunHistoryId: { ...queue.taskIdByRunHistoryId, [runHistoryId]: id },
        completedRunHistoryIds: without(queue.completedRunHistoryIds, runHistoryId),
      })
      return task
    },

    updateProgressByRunHistoryId(runId: number, percent: number): void {
      const task = taskOfRun(get(), runId)
      // Rounded, then held between 0 and 100: 49.6 gives 50, 103.4 gives 100 and -2 gives 0.
      const progress = Math.min(100, Math.max(0, Math.round(percent)))
      if (task) changeTask(task.id, { progress })
    },

    /** The running task stays until the runner reports that its engine has gone. */
    async stopTask(taskId: string): Promise<void> {
      // A queued task has no engine to stop, so it is simply removed.
      if (get().tasks[taskId]?.status !== 'running') return removeTask(taskId)
      // Set before the request, so that the mark is there when the engine's answer comes.
      changeTask(taskId, { isStopping: true })
      try {
        await ipcAction.speakerDiarization.stop()
      } catch (error) {
        // The task goes on, and a later failure must not be taken for a stop.
        changeTask(taskId, { isStopping: false })
        throw error
      }
    },
  }
}

export const useSpeakerDiarizationTaskStore = create<QueueData & { actions: ReturnType<typeof queueActions> }>()(
  (set, get) => ({ ...emptyQueue, actions: queueActions(set, get) }),
)

export const useSpeakerDiarizationTaskActionsSelector = () => useSpeakerDiarizationTaskStore((store) => store.actions)
export const useSpeakerDiarizationTaskDataSelector = () => ({
  tasks: useSpeakerDiarizationTaskStore(useShallow((store) => Object.values(store.tasks))),
})
export const useSpeakerDiarizationTaskStatusSelector = (runId?: number | null) =>
  useSpeakerDiarizationTaskStore(
    useShallow((store) => {
      // Null, undefined and 0 all mean no run: both flags are then false and `progress` is
      // undefined.
      const task = runId ? taskOfRun(store, runId) : undefined
      return {
        isRunning: task?.status === 'running',
        isQueued: task?.status === 'queued',
        progress: task?.progress,
        isCompleted: Boolean(runId && store.completedRunHistoryIds[runId]),
      }
    }),
  )
