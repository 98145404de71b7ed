/*
 * Keeps the stored link tasks of the current space for the renderer, together with what is
 * selected among them. The queries that fill the list run through one loader, which numbers its
 * requests and notes their space, so that slow answers cannot overwrite newer ones. Creating,
 * updating and deleting wait for the main process first and touch the local state afterwards, so a
 * refused change is not shown. Grouping and filter are merely stored by their setters; a refresh
 * has to follow before the list reflects them.
 */
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import type { LinkHistoryFilter, LinkHistoryStats, LinkHistoryTask } from '@shared/link/history'
import type { Fields } from '@shared/log/logger'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { type LinkTaskDetailData, taskRecordToDetailData } from './link/history-detail'
import { runLinkOperation } from './link/operation'
import { useSpaceStore } from './space.store'

export type LinkHistoryGroupBy = 'date' | 'platform' | 'status'
type NewHistoryTask = Parameters<typeof ipcAction.linkTranscriptionHistory.createTask>[0]
type HistoryChanges = Partial<Omit<LinkHistoryTask, 'id'>>

/** What the main process answers in a few milliseconds. */
const PIECE = 500
/**
 * Consecutive pieces start 480 rows apart, so up to 20 rows may vanish between two requests before
 * one is skipped.
 */
const OVERLAP = 20

/** For the log: when it worked, and when it failed. */
type Texts = [worked: string, failed: string]

/**
 * Both entries are plain strings, so the compiler does not notice when the two are swapped.
 */
const FETCHED: Texts = ['Link transcription tasks fetched', 'Failed to fetch link transcription tasks']
const groupedBy = (group: string): Texts => [
  `Link transcription tasks grouped by ${group}`,
  `Failed to fetch link transcription tasks grouped by ${group}`,
]

/**
 * Two selections live here side by side: `selectedTaskIds` for actions on several rows, and
 * `selectedTaskId` with its detail for the one row that is open.
 */
interface HistoryData {
  tasks: LinkHistoryTask[]
  /** Which query `refresh` runs. Only the flat one knows the filter. */
  groupBy: LinkHistoryGroupBy
  filter: LinkHistoryFilter
  stats: LinkHistoryStats | null
  /**
   * Follows loads of the list alone; stats and single rows are fetched without it.
   */
  isLoading: boolean
  selectedTaskIds: string[]
  isSelectAll: boolean
  selectedTaskId: string | null
  selectedTaskDetail: LinkTaskDetailData | null
}

/**
 * The store starts from these very arrays and objects, so actions must replace them and not change
 * them in place. Resetting to the initial state depends on that.
 */
const noHistory: HistoryData = {
  tasks: [],
  groupBy: 'date',
  filter: {},
  stats: null,
  isLoading: false,
  selectedTaskIds: [],
  isSelectAll: false,
  selectedTaskId: null,
  selectedTaskDetail: null,
}

function historyActions(set: (changes: Partial<HistoryData>) => void, get: () => HistoryData) {
  // Read afresh at each call. Comparing the value from before a request with the one after it
  // shows whether the user has changed space meanwhile.
  const currentSpaceId = () => useSpaceStore.getState().actions.getCurrentSpaceId()
  // A failure is passed on to the caller as a rejection, so whoever must not reject adds a catch
  // of its own, as `fetchStats` and `getTask` do.
  const observe = <Result>(event: string, [worked, failed]: Texts, context: Fields, work: () => Promise<Result>) =>
    runLinkOperation({ event: `history.${event}`, worked, failed, context }, work)
  const log = (event: string, message: string, context?: Fields) =>
    OBS_LOGGER.debug({ event: `link-transcription.history.${event}`, message, context })

  // `loads` is the number of the latest load begun, `shownLoad` that of the load whose answer is
  // in the list. If 1, 2 and 3 are begun and answer in the order 1, 3, 2, then 1 and 3 are shown
  // and 2 is dropped, because 2 is not above 3. Both stay outside the state, so a reset of the
  // store does not set them back.
  let loads = 0
  let shownLoad = 0

  /** Replaces the list, unless the answer of a later load is shown already, or the user has left the space. */
  function load(
    event: string,
    [worked, failed]: Texts,
    context: Fields,
    query: (spaceId: number) => Promise<LinkHistoryTask[]>,
  ) {
    const spaceId = currentSpaceId()
    const number = ++loads
    set({ isLoading: true })
    return runLinkOperation(
      { event: `history.tasks.${event}`, worked, failed, context: { ...context, spaceId } },
      async (operation) => {
        try {
          const tasks = await query(spaceId)
          operation.addContext({ total: tasks.length })
          // Comparing with `shownLoad` and not with `loads` lets an earlier answer appear while a
          // later one is still awaited.
          if (number > shownLoad && currentSpaceId() === spaceId) {
            shownLoad = number
            set({ tasks })
          }
        } finally {
          // Only the latest load ends the waiting, whether it succeeded or failed. An earlier one
          // that finishes first leaves the flag on.
          if (number === loads) set({ isLoading: false })
        }
      },
    )
  }

  // Groups follow in the order of the object's keys, and tasks keep their order within a group. A
  // group without a value adds nothing.
  const inOneList = (groups: Partial<Record<string, LinkHistoryTask[]>>) =>
    Object.values(groups).flatMap((tasks) => tasks ?? [])
  const history = () => ipcAction.linkTranscriptionHistory

  /** A list of years, piece by piece. The pieces overlap, so that none is missed when others are deleted meanwhile. */
  async function readTasks(filter: LinkHistoryFilter): Promise<LinkHistoryTask[]> {
    // A caller with a limit gets one request. A limit of 0 counts as none and reads everything.
    if (filter.limit) return history().getTasks(filter)
    const tasks = new Map<string, LinkHistoryTask>()
    // With 1200 rows the offsets are 0, 480 and 960, and the pieces hold 500, 500 and 240 rows;
    // the short one ends the loop.
    for (let offset = filter.offset ?? 0, hasMore = true; hasMore; offset += PIECE - OVERLAP) {
      const piece = await history().getTasks({ ...filter, limit: PIECE, offset })
      // A row read twice in the overlap keeps its first place in the map but takes the later
      // content.
      for (const task of piece) tasks.set(task.id, task)
      hasMore = piece.length === PIECE
    }
    return [...tasks.values()]
  }

  // The filter must name the space itself. The space that `load` notes serves only to judge the
  // answer and is not added to this query.
  const fetchTasks = (filter: LinkHistoryFilter) => load('fetch', FETCHED, { options: filter }, () => readTasks(filter))
  // The groups are flattened at once, so `tasks` has the same shape under any grouping, with the
  // rows of one platform side by side.
  const fetchTasksGroupedByPlatform = () =>
    load('fetch-grouped-platform', groupedBy('platform'), {}, async (spaceId) =>
      inOneList(await history().getTasksGroupedByPlatform(spaceId)),
    )
  const fetchTasksGroupedByStatus = () =>
    load('fetch-grouped-status', groupedBy('status'), {}, async (spaceId) =>
      inOneList(await history().getTasksGroupedByStatus(spaceId)),
    )

  // Never rejects: after a failure the former stats stay. An answer for a space that was left is
  // dropped.
  async function fetchStats(): Promise<void> {
    const texts: Texts = ['Link transcription stats fetched', 'Failed to fetch link transcription stats']
    const spaceId = currentSpaceId()
    await observe('stats.fetch', texts, { spaceId }, async () => {
      const stats = await history().getStats(spaceId)
      if (currentSpaceId() === spaceId) set({ stats })
    }).catch(() => {})
  }

  /** Rows that are gone are neither selected nor shown. */
  function forget(taskIds: string[]): void {
    const { selectedTaskIds, selectedTaskId } = get()
    // When the open row is not among the ids, a falsy value is spread, which adds no field, and
    // the detail stays open. `isSelectAll` is left to the caller.
    set({
      selectedTaskIds: selectedTaskIds.filter((id) => !taskIds.includes(id)),
      ...(selectedTaskId && taskIds.includes(selectedTaskId) && { selectedTaskId: null, selectedTaskDetail: null }),
    })
  }

  // Null stands for a missing row and for a failed request alike. `refreshTask` needs to tell them
  // apart and therefore asks the main process directly.
  const getTask = (taskId: string): Promise<LinkHistoryTask | null> => {
    const texts: Texts = ['Link transcription task loaded', 'Failed to load link transcription task']
    return observe('task.get', texts, { taskId }, () => history().getTask(taskId)).catch(() => null)
  }

  /** Null, and no change, for a row that is missing. */
  async function fetchTaskDetail(taskId: string): Promise<LinkTaskDetailData | null> {
    const row = await getTask(taskId)
    if (!row) return null
    const selectedTaskDetail = taskRecordToDetailData(row)
    set({ selectedTaskDetail })
    return selectedTaskDetail
  }

  async function refresh(): Promise<void> {
    log('refresh', 'Refreshing link transcription history')
    // Grouping by date, the default, uses the flat query. The current space is written last and so
    // wins over one in the filter.
    const { groupBy, filter } = get()
    if (groupBy === 'platform') await fetchTasksGroupedByPlatform()
    else if (groupBy === 'status') await fetchTasksGroupedByStatus()
    else await fetchTasks({ ...filter, spaceId: currentSpaceId() })
  }

  return {
    fetchTasks,
    fetchTasksGroupedByPlatform,
    fetchTasksGroupedByStatus,
    fetchStats,
    getTask,
    fetchTaskDetail,

    createTask: (task: NewHistoryTask) => {
      const texts: Texts = ['Link transcription task created', 'Failed to create link transcription task']
      return observe('task.create', texts, {}, async () => {
        const [row] = await history().createTask(task)
        // Throwing inside the observed work makes an empty answer count as a failure, in the log
        // and for the caller.
        if (!row) throw new Error('Create task returned empty result')
        // The list is read after the wait, so rows that changed meanwhile are kept.
        set({ tasks: [row, ...get().tasks] })
        return row
      })
    },

    updateTask: (taskId: string, changes: HistoryChanges) => {
      const texts: Texts = ['Link transcription task updated', 'Failed to update link transcription task']
      return observe('task.update', texts, { taskId }, async () => {
        await history().updateTask(taskId, changes)
        // The changes are merged into the row at hand instead of reading it again.
        set({ tasks: get().tasks.map((task) => (task.id === taskId ? { ...task, ...changes } : task)) })
      })
    },

    deleteTask: (taskId: string) => {
      const texts: Texts = ['Link transcription task deleted', 'Failed to delete link transcription task']
      return observe('task.delete', texts, { taskId }, async () => {
        await history().deleteTask(taskId)
        await fetchTasks({ spaceId: currentSpaceId() })
        forget([taskId])
      })
    },

    async deleteTasks(taskIds: string[]): Promise<void> {
      // An empty batch sends no request and leaves no log entry.
      if (taskIds.length === 0) return
      const texts: Texts = ['Link transcription tasks deleted', 'Failed to delete link transcription tasks']
      await observe('task.delete-batch', texts, { count: taskIds.length }, async () => {
        await history().deleteTasks(taskIds)
        await fetchTasks({ spaceId: currentSpaceId() })
        forget(taskIds)
        set({ isSelectAll: false })
      })
    },

    loadList: () => fetchTasks({ spaceId: currentSpaceId() }),

    fetchTasksGroupedByDate: () =>
      load('fetch-grouped-date', groupedBy('date'), {}, async (spaceId) =>
        inOneList(await history().getTasksGroupedByDate(spaceId)),
      ),

    // The query is not kept in the state, so a later `refresh` replaces the hits with the list for
    // the stored grouping and filter.
    searchTasks: (query: string, options: Pick<LinkHistoryFilter, 'limit' | 'offset'> = {}) =>
      load(
        'search',
        ['Link transcription tasks searched', 'Failed to search link transcription tasks'],
        { query },
        (spaceId) => history().searchTasks(query, { ...options, spaceId }),
      ),

    /** Those that were left unfinished more than a day ago. */
    fetchIncompleteTasks: () =>
      load(
        'fetch-incomplete',
        ['Link transcription incomplete tasks fetched', 'Failed to fetch link transcription incomplete tasks'],
        {},
        (spaceId) => history().getIncompleteTasks(spaceId),
      ),

    setGroupBy(groupBy: LinkHistoryGroupBy): void {
      log('group.set', 'Link transcription group updated', { groupBy })
      set({ groupBy })
    },
    setFilter(changes: LinkHistoryFilter): void {
      // Merges, so fields that are not named keep their value. `clearFilter` is the way back to an
      // empty filter, which `refreshTask` needs for its short path.
      const filter = { ...get().filter, ...changes }
      log('filter.set', 'Link transcription filter updated', { filter })
      set({ filter })
    },
    clearFilter(): void {
      log('filter.clear', 'Link transcription filter cleared')
      set({ filter: {} })
    },

    refresh,

    /**
     * For a task that has changed or gone. The others are read again only where its place depends on them. Never rejects:
     * the list then stays as it was.
     */
    async refreshTask(taskId: string): Promise<void> {
      // Undefined marks a failed request, while null means that the row no longer exists.
      const row = await history()
        .getTask(taskId)
        .catch(() => undefined)
      if (row === undefined) return
      const { tasks, groupBy, filter, isLoading } = get()
      // A list that is on its way may hold the task as it was.
      if (isLoading || groupBy !== 'date' || Object.keys(filter).length > 0) return refresh().catch(() => {})
      // A missing row yields undefined here, so a deleted task and one that belongs to another
      // space both leave the list. A row not yet listed goes first; a known one is replaced where
      // it stands.
      if (row?.spaceId !== currentSpaceId()) set({ tasks: tasks.filter(({ id }) => id !== taskId) })
      else if (!tasks.some(({ id }) => id === taskId)) set({ tasks: [row, ...tasks] })
      else set({ tasks: tasks.map((task) => (task.id === taskId ? row : task)) })
    },

    /** For tasks that the engine has deleted. */
    dropTasks(taskIds: string[]): void {
      // Purely local: nothing is asked of the main process, and the list is not read again.
      set({ tasks: get().tasks.filter(({ id }) => !taskIds.includes(id)) })
      forget(taskIds)
    },

    toggleTaskSelect(taskId: string): void {
      const { selectedTaskIds: ids, tasks } = get()
      const selectedTaskIds = ids.includes(taskId) ? ids.filter((id) => id !== taskId) : [...ids, taskId]
      // Compares counts only. With two rows selected out of two, taking one away leaves 1 against
      // 2, and the flag goes off.
      set({ selectedTaskIds, isSelectAll: selectedTaskIds.length === tasks.length })
    },
    setSelectAll: (isSelectAll: boolean) =>
      set({ isSelectAll, selectedTaskIds: isSelectAll ? get().tasks.map(({ id }) => id) : [] }),
    clearSelection: () => set({ selectedTaskIds: [], isSelectAll: false }),
    // Selects the rows now in the list, like `setSelectAll(true)`, except that an empty list does
    // not count as fully selected.
    selectByFilter: () =>
      set({ selectedTaskIds: get().tasks.map(({ id }) => id), isSelectAll: get().tasks.length > 0 }),

    async selectTask(taskId: string): Promise<void> {
      log('task.select', 'Link transcription task selected', { taskId })
      // Set before the row is read, so that the choice shows without waiting for the main process.
      set({ selectedTaskId: taskId })
      await fetchTaskDetail(taskId)
    },
    clearTaskDetail(): void {
      log('task.detail.clear', 'Link transcription task detail cleared')
      set({ selectedTaskId: null, selectedTaskDetail: null })
    },
  }
}

/** The stored links of the current space. Each load replaces the whole list. */
export const useLinkTranscriptionHistoryStore = create<HistoryData & { actions: ReturnType<typeof historyActions> }>()(
  (set, get) => ({ ...noHistory, actions: historyActions((changes) => void set(changes), get) }),
)

/** @public */
export const useLinkTranscriptionHistoryDataSelector = () =>
  useLinkTranscriptionHistoryStore(useShallow(({ actions, ...data }) => data))
/**
 * The actions object is made once and kept through state changes, so a component that uses it
 * alone is not rendered again when the data changes.
 */
export const useLinkTranscriptionHistoryActionsSelector = () =>
  useLinkTranscriptionHistoryStore((store) => store.actions)
