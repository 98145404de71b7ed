import type { WatchTaskStatus } from '@shared/types/record-status'
import { ACTIVE_WATCH_TASK_STATUSES, type WatchTaskBrief, type WatchTaskBriefList } from '@shared/types/watch'
import type { WatchData } from './watch-data'

type TaskLists = Pick<WatchData, 'tasks' | 'activeTasks'>

export const isActiveWatchTask = (status: WatchTaskStatus) => ACTIVE_WATCH_TASK_STATUSES.includes(status)

const withoutTask = (list: WatchTaskBrief[], id: number) =>
  list.some((task) => task.id === id) ? list.filter((task) => task.id !== id) : list

/** In the task's old place, or else at the front. */
function withTask(list: WatchTaskBrief[], task: WatchTaskBrief): WatchTaskBrief[] {
  const place = list.findIndex(({ id }) => id === task.id)
  return place < 0 ? [task, ...list] : list.with(place, task)
}

export const withoutTasks = ({ tasks, activeTasks }: TaskLists, ids: readonly number[]): TaskLists => ({
  tasks: tasks.filter(({ id }) => !ids.includes(id)),
  activeTasks: activeTasks.filter(({ id }) => !ids.includes(id)),
})

/** Keeps the task's place while it stays in its list. */
export function mergeTask({ tasks, activeTasks }: TaskLists, task: WatchTaskBrief): TaskLists {
  if (task.deleted) return { tasks: withoutTask(tasks, task.id), activeTasks: withoutTask(activeTasks, task.id) }
  return isActiveWatchTask(task.status)
    ? { tasks: withoutTask(tasks, task.id), activeTasks: withTask(activeTasks, task) }
    : { tasks: withTask(tasks, task), activeTasks: withoutTask(activeTasks, task.id) }
}

/**
 * A task may have moved on while the lists were on their way: from the one to the other, and so past both. `news` names
 * those that have.
 */
export function mergeLoaded(
  lists: TaskLists,
  { active, finished }: WatchTaskBriefList,
  news: ReadonlySet<number>,
): TaskLists {
  const activeIds = new Set(active.map(({ id }) => id))
  const loaded = { activeTasks: active, tasks: finished.filter(({ id }) => !activeIds.has(id)) }
  const stamps = new Map([...loaded.activeTasks, ...loaded.tasks].map(({ id, updatedAt }) => [id, updatedAt]))
  return [...lists.tasks, ...lists.activeTasks]
    .filter(({ id, updatedAt }) => updatedAt > (stamps.get(id) ?? (news.has(id) ? '' : updatedAt)))
    .reduce<TaskLists>(mergeTask, loaded)
}
