import type { OverviewHistoryStatusFilter, OverviewSortOption } from '@renderer/store/link/task-list'
import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { searchable } from '@shared/utils/searchable'
import { type LinkTaskInfo, mergeTaskInfo } from '../task/task-info'

/** One row of the overview. */
export interface TaskCardData {
  id: string
  info: LinkTaskInfo
  activeTask: LinkTranscriptionTask | null
  historyTask: LinkHistoryTask | null
}

const IS_RUNNING = (status: Status) => status !== Status.Completed && status !== Status.Cancelled
/** What has failed stands in both lists. */
const IS_HISTORY = (status: Status) => !IS_RUNNING(status) || status === Status.Error

/** A task without a title is named by its link, until it has ended. */
function cardOf(activeTask: LinkTranscriptionTask | null, historyTask: LinkHistoryTask | null, untitled: string) {
  const task = activeTask ?? historyTask
  if (!task) return []
  const fallbackTitle = IS_RUNNING(task.status) ? task.url : untitled
  return [{ id: task.id, activeTask, historyTask, info: mergeTaskInfo(historyTask, activeTask, fallbackTitle) }]
}

/** Made once for each load of the history, which may be long, while active tasks change several times a second. */
export const buildStoredCards = (storedTasks: LinkHistoryTask[], untitled: string): TaskCardData[] =>
  storedTasks.flatMap((task) => cardOf(null, task, untitled))

/** Both lists in one. Where a task is at work, its stored copy is out of date and does not count. */
export function addActiveCards(
  storedCards: TaskCardData[],
  activeTasks: LinkTranscriptionTask[],
  untitled: string,
): TaskCardData[] {
  const stored = new Map(storedCards.map(({ id, historyTask }) => [id, historyTask]))
  const activeIds = new Set(activeTasks.map(({ id }) => id))
  return [
    ...activeTasks.flatMap((task) => cardOf(task, stored.get(task.id) ?? null, untitled)),
    ...storedCards.filter(({ id }) => !activeIds.has(id)),
  ]
}

interface Choice {
  filterType: 'running' | 'history'
  statusFilter: OverviewHistoryStatusFilter
  searchQuery: string
  sortOption: OverviewSortOption
}

function passesStatusFilter({ status, skipTranscription }: LinkTaskInfo, filter: OverviewHistoryStatusFilter): boolean {
  if (filter === 'all') return true
  if (filter === 'skippedTranscription') return status === Status.Completed && skipTranscription
  return status === filter
}

const timeOf = ({ info }: TaskCardData) => info.createdAt?.getTime() ?? 0

const SORTERS: Record<OverviewSortOption, (a: TaskCardData, b: TaskCardData) => number> = {
  newest: (a, b) => timeOf(b) - timeOf(a),
  oldest: (a, b) => timeOf(a) - timeOf(b),
  status: (a, b) => a.info.status.localeCompare(b.info.status),
}

export function chooseShownTasks(cards: TaskCardData[], choice: Choice): TaskCardData[] {
  const { filterType, statusFilter, searchQuery, sortOption } = choice
  const isRunningView = filterType === 'running'
  const isListed = isRunningView ? IS_RUNNING : IS_HISTORY
  const wanted = searchable(searchQuery)
  return cards
    .filter(({ info }) => isListed(info.status) && (isRunningView || passesStatusFilter(info, statusFilter)))
    .filter(({ info }) => [info.title, info.platform, info.url].some((text) => searchable(text).includes(wanted)))
    .toSorted(SORTERS[sortOption])
}
