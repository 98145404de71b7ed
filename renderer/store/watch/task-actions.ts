import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { getFileNameByPath } from '@renderer/utils/file-name'
import type { CaptionFormat } from '@shared/export/formats'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ActionResult } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type {
  WatchCopyToMediaSummary,
  WatchExportToNoteMode,
  WatchTaskAction,
  WatchTaskBrief,
  WatchTaskFilter,
} from '@shared/types/watch'
import { useSpaceStore } from '../space.store'
import { mergeLoaded, mergeTask, withoutTasks } from './task-lists'
import type { FileExplorerViewMode, GetWatch, SetWatch, WatchTaskListFilter } from './watch-data'

const spaceId = () => useSpaceStore.getState().actions.getCurrentSpaceId()

/** As many finished tasks as the main process reads in some 20 ms. */
const PIECE = 1000

async function readHistory(filter: WatchTaskFilter): Promise<WatchTaskBrief[]> {
  const tasks: WatchTaskBrief[] = []
  for (let hasMore = true; hasMore; ) {
    const query: WatchTaskFilter = { ...filter, mode: 'finished', limit: PIECE, after: tasks.at(-1) }
    const { finished } = await ipcAction.watch.taskListBrief(query)
    tasks.push(...finished)
    hasMore = finished.length === PIECE
  }
  return tasks
}

export type TaskActions = ReturnType<typeof taskActions>

export function taskActions(set: SetWatch, get: GetWatch) {
  /** One more load, for what came to pass after the one under way had read its rows. */
  let nextLoad: Promise<void> | undefined
  let currentLoad: Promise<void> | undefined
  /** Years of finished tasks are read only for somebody who looks at them. */
  const history = { isOpen: false, isStale: true }
  /** Tasks that have changed since the last load began. */
  const news = new Set<number>()

  async function load(filter: WatchTaskFilter): Promise<void> {
    const { startDate, endDate } = get().taskFilter
    set({ isLoading: true })
    try {
      const dates = { startDate: startDate ?? undefined, endDate: endDate ?? undefined }
      const query = { ...dates, ...filter }
      history.isStale = true
      news.clear()
      const { active } = await ipcAction.watch.taskListBrief({ ...query, mode: 'active' })
      const finished = history.isOpen ? await readHistory(query) : undefined
      set((lists) => mergeLoaded(lists, { active, finished: finished ?? lists.tasks }, news))
      history.isStale = finished === undefined
    } catch (error) {
      const [context, extra] = [{ watchConfigId: filter.watchConfigId ?? null }, { error: tryGetErrorMessage(error) }]
      OBS_LOGGER.error({ event: 'watch.task.load', message: 'Failed to load watch tasks', context, extra })
    } finally {
      set({ isLoading: false })
      currentLoad = undefined
    }
  }

  /** Never throws. However many ask during a load, they share the next one. */
  function loadTasks(filter: WatchTaskFilter = {}): Promise<void> {
    if (!currentLoad) {
      currentLoad = load(filter)
      return currentLoad
    }
    nextLoad ??= currentLoad.then(() => {
      nextLoad = undefined
      return loadTasks(filter)
    })
    return nextLoad
  }

  const remove = (ids: readonly number[]) => set((lists) => withoutTasks(lists, ids))
  function onTaskUpdated(task: WatchTaskBrief): void {
    news.add(task.id)
    set((lists) => mergeTask(lists, task))
  }

  async function exportTask(
    taskId: number,
    format: CaptionFormat,
    mayReplace: (fileName: string) => Promise<boolean>,
    configId: number | null = get().selectedConfigId,
    outputFolder?: string,
  ): Promise<string | undefined> {
    const defaultPath = get().configs.find(({ id }) => id === configId)?.exportPath || undefined
    const folder = outputFolder || (await ipcAction.file.selectFiles({ directory: true, defaultPath }))?.[0]
    if (!folder) return undefined
    const write = async (isReplacing: boolean) => {
      const result = await ipcAction.watch.taskExport(taskId, format, folder, isReplacing)
      if (result.type === 'error') throw new Error(result.message)
      return result.value
    }
    const { type, path } = await write(false)
    if (type === 'written') return path
    return (await mayReplace(getFileNameByPath(path))) ? (await write(true)).path : undefined
  }

  const copyToMedia = (taskIds: number[], mode: 'copy' | 'move'): Promise<WatchCopyToMediaSummary> =>
    ipcAction.watch.taskCopyToMedia({ taskIds, mode, spaceId: spaceId() })

  return {
    loadTasks,

    /** Also keeps the finished tasks up to date until `closeHistory`. */
    openHistory(): void {
      history.isOpen = true
      if (history.isStale) void loadTasks()
    },
    closeHistory(): void {
      history.isOpen = false
    },

    async retryTask(taskId: number): Promise<ActionResult<unknown>> {
      const result = await ipcAction.watch.taskAction({ taskId, action: 'retry' })
      // The news that it waits may have come first, and even the news that it runs.
      const task = result.type === 'success' && get().tasks.find(({ id }) => id === taskId)
      if (task) {
        const afresh = { progress: 0, errorMessage: null, startedAt: null, completedAt: null }
        set((lists) => mergeTask(lists, { ...task, ...afresh, status: WatchTaskStatus.Pending }))
      }
      return result
    },

    /** "Stop" keeps the task, and "ignore" leaves a mark in its place, so both ask for the lists anew. */
    async removeTask(taskId: number, action: Exclude<WatchTaskAction, 'retry' | 'continue'> = 'remove') {
      const result = await ipcAction.watch.taskAction({ taskId, action })
      if (result.type === 'error') return result
      if (action === 'remove' || action === 'removeAndIgnore') remove([taskId])
      if (action !== 'remove') await loadTasks()
      return result
    },

    /** The tasks come back to the lists with the news that they wait. */
    batchRetryTasks: (taskIds: number[]): Promise<void> => ipcAction.watch.taskBatchRetry(taskIds),

    async batchRemoveTasks(taskIds: number[]): Promise<ActionResult<unknown>> {
      const result = await ipcAction.watch.taskBatchRemove(taskIds)
      if (result.type === 'success') remove(taskIds)
      return result
    },

    copyToMedia,
    async batchCopyToMedia(mode: 'copy' | 'move'): Promise<WatchCopyToMediaSummary> {
      const completed = get().tasks.filter(({ status }) => status === WatchTaskStatus.Completed)
      if (completed.length === 0) return { success: 0, failed: 0, errors: ['No completed tasks to copy'] }
      return copyToMedia(
        completed.map(({ id }) => id),
        mode,
      )
    },

    exportTaskToNote: (taskId: number, mode: WatchExportToNoteMode = 'default') =>
      ipcAction.watch.taskExportToNote(taskId, spaceId(), mode),

    /** Asks for a folder when none is given. Answers the file's path, or nothing when the user wants none written. */
    exportTask,

    setTaskFilter: (filter: Partial<WatchTaskListFilter>) =>
      set(({ taskFilter }) => ({ taskFilter: { ...taskFilter, ...filter } })),
    setFileExplorerViewMode: (fileExplorerViewMode: FileExplorerViewMode) => set({ fileExplorerViewMode }),

    onTaskCreated: onTaskUpdated,
    onTaskUpdated,
    onTaskDuplicate: onTaskUpdated,
  }
}
