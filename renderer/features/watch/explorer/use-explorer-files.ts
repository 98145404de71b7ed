import type { WatchTaskBrief } from '@shared/types/watch'
import { useDeferredValue, useMemo, useState } from 'react'
import { mergeTasks } from './file-tree'

const isSameFile = (a: WatchTaskBrief, b?: WatchTaskBrief) =>
  a === b || (a.id === b?.id && a.filePath === b.filePath && a.createdAt === b.createdAt)

function groupByConfig(tasks: WatchTaskBrief[]): Map<number, WatchTaskBrief[]> {
  const groups = new Map<number, WatchTaskBrief[]>()
  for (const task of tasks) {
    const group = groups.get(task.watchConfigId)
    if (group) group.push(task)
    else groups.set(task.watchConfigId, [task])
  }
  return groups
}

/** News of a running file changes neither the tree nor its order, which take long to work out for a full folder. */
function useSettledFiles(tasks: WatchTaskBrief[]): WatchTaskBrief[] {
  const [settled, setSettled] = useState(tasks)
  const isSame = settled.length === tasks.length && settled.every((task, index) => isSameFile(task, tasks[index]))
  if (!isSame) setSettled(tasks)
  return isSame ? settled : tasks
}

/** The files of all watched folders, each with the task that tells most about it. */
export function useExplorerFiles(activeTasks: WatchTaskBrief[], tasks: WatchTaskBrief[]) {
  // Files can arrive by the hundred. What they change here is worked out between two clicks, and once for many of them.
  const lists = useDeferredValue(useMemo(() => ({ activeTasks, tasks }), [activeTasks, tasks]))
  const merged = useMemo(() => mergeTasks(lists.activeTasks, lists.tasks), [lists])
  const latestTasks = useMemo(() => new Map(merged.map((task) => [task.id, task])), [merged])
  const files = useSettledFiles(merged)
  const filesByConfig = useMemo(() => groupByConfig(files), [files])
  return { fileCount: merged.length, latestTasks, filesByConfig }
}
