import { OBS_LOGGER } from '@renderer/services/log'
import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTask, LinkTranscriptionTask } from '@shared/link/task'

export const OVERVIEW_SORT_OPTIONS = ['newest', 'oldest', 'status'] as const
export type OverviewSortOption = (typeof OVERVIEW_SORT_OPTIONS)[number]
export type OverviewFilterType = 'running' | 'history'
export type OverviewHistoryStatusFilter = 'all' | 'completed' | 'cancelled' | 'error' | 'skippedTranscription'
export type SelectedSource = 'active' | 'history'

export interface LinkData {
  /** Copies of what the main process holds, in the order in which they came. Finished ones stay. */
  activeTasks: LinkTranscriptionTask[]
  /** The task shown in detail, as it was when it was chosen. */
  selectedTask: LinkTranscriptionTask | LinkHistoryTask | null
  selectedSource: SelectedSource | null
  overviewSearchQuery: string
  overviewSortOption: OverviewSortOption
  overviewFilterType: OverviewFilterType
  overviewHistoryStatusFilter: OverviewHistoryStatusFilter
}

export const noLinks: LinkData = {
  activeTasks: [],
  selectedTask: null,
  selectedSource: null,
  overviewSearchQuery: '',
  overviewSortOption: 'newest',
  overviewFilterType: 'running',
  overviewHistoryStatusFilter: 'all',
}

export type SetLinkData = (changes: Partial<LinkData>) => void
export type TaskChanges = Partial<Omit<LinkTranscriptionTask, 'id'>>

/** The list of active tasks, without any request to the main process. */
export function taskList(set: SetLinkData, get: () => LinkData) {
  const getTask = (taskId: string) => get().activeTasks.find(({ id }) => id === taskId)

  function addTasks(tasks: LinkTranscriptionTask[]): void {
    set({ activeTasks: [...get().activeTasks, ...tasks] })
    OBS_LOGGER.info({
      event: 'link-transcription.tasks.add',
      message: 'Link transcription tasks added',
      context: { count: tasks.length },
      extra: { taskIds: tasks.map(({ id }) => id) },
    })
  }

  /** A field given as undefined is cleared. Answers whether any of the tasks is active. */
  function updateTask(taskIds: string | string[], changes: TaskChanges): boolean {
    const wanted = new Set([taskIds].flat())
    const updatedAt = Date.now()
    const known = new Set(get().activeTasks.flatMap(({ id }) => (wanted.has(id) ? id : [])))
    if (known.size > 0) {
      const activeTasks = get().activeTasks.map((task) =>
        known.has(task.id) ? { ...task, ...changes, updatedAt } : task,
      )
      set({ activeTasks })
    }
    const missing = [...wanted].filter((id) => !known.has(id))
    if (missing.length > 0) {
      OBS_LOGGER.warn({
        event: 'link-transcription.task.update.missing',
        message: 'Link transcription tasks not found',
        context: { count: missing.length },
        extra: { taskIds: missing },
      })
    }
    return known.size > 0
  }

  /** Each task its own changes, in one step. Those that are not active stay away. */
  function updateEach(changes: ReadonlyMap<string, TaskChanges>): void {
    set({
      activeTasks: get().activeTasks.map((task) =>
        changes.has(task.id) ? { ...task, ...changes.get(task.id) } : task,
      ),
    })
  }

  /** Takes a task over as the main process has it, so that what it dropped goes here too. */
  function takeTask(answer: LinkTask): void {
    const known = getTask(answer.id)
    if (!known) return void addTasks([answer])
    const { transcriptionPreviewRefreshToken } = known
    const task = { ...answer, transcriptionPreviewRefreshToken }
    set({ activeTasks: get().activeTasks.map((one) => (one.id === answer.id ? task : one)) })
  }

  function removeTasks(taskIds: string[]): void {
    set({ activeTasks: get().activeTasks.filter(({ id }) => !taskIds.includes(id)) })
  }

  return { getTask, addTasks, updateTask, updateEach, takeTask, removeTasks }
}

export type TaskList = ReturnType<typeof taskList>
