import { linkHistoryAction } from '@main/link/history/link-history.action'
import { stopTasks } from '@main/watch/runs/held-tasks'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchService } from '@main/watch/watch.service'
import { LINK_TRANSCRIPTION_RUNNING_STATUSES, MANUAL_PENDING_STATUSES } from '@shared/link/task'
import { WatchConfigPauseReason, type WatchTaskStatus } from '@shared/types/record-status'
import { RUNNING_WATCH_TASK_STATUSES, type SpaceSwitchPrecheck } from '@shared/types/watch'

/** Links that wait for the user are held up as well. */
const LINK_BLOCKING_STATUSES = [...LINK_TRANSCRIPTION_RUNNING_STATUSES, ...MANUAL_PENDING_STATUSES]

const tasksOf = (spaceId: number, status: readonly WatchTaskStatus[]) =>
  watchConfigDb.findBySpaceId(spaceId).flatMap(({ id }) => watchTaskDb.findAllBrief({ watchConfigId: id, status }))

/** Folders that only the change of space had paused are watched again, and looked through for what has come. */
export async function enterSpace(spaceId: number): Promise<void> {
  watchConfigDb.resumeBySpaceIdAndReason(spaceId, WatchConfigPauseReason.SpaceSwitch)
  await watchService.start(spaceId)
}

export const leaveSpace = (spaceId: number) => watchService.leaveSpace(spaceId)

/** Completes when the runs have ended. Their tasks go on when the space is entered again. */
export async function stopTasksOfSpace(spaceId: number): Promise<void> {
  await Promise.all(watchConfigDb.findBySpaceId(spaceId).map(({ id }) => stopTasks(id)))
}

export interface SpaceSwitch {
  /** The user must have agreed. */
  stopOldSpaceTasks?: boolean
  /** Looking through full folders takes seconds. Whoever wants to show the new space before calls `initWatchForSpace`. */
  entersLater?: boolean
}

/** A change that fails leaves the old space as it was. */
export async function switchSpace(
  oldId: number | undefined,
  newId: number,
  { stopOldSpaceTasks, entersLater }: SpaceSwitch = {},
): Promise<void> {
  try {
    if (oldId !== undefined) await leaveSpace(oldId)
    if (oldId !== undefined && stopOldSpaceTasks) await stopTasksOfSpace(oldId)
    if (!entersLater) await enterSpace(newId)
  } catch (error) {
    await leaveSpace(newId)
    if (oldId !== undefined) await enterSpace(oldId)
    throw error
  }
}

export async function precheckSpaceSwitch(spaceId: number): Promise<SpaceSwitchPrecheck> {
  const watchRunningTaskIds = tasksOf(spaceId, RUNNING_WATCH_TASK_STATUSES).map(({ id }) => id)
  const linkTasks = await linkHistoryAction.getTasks({ spaceId, status: LINK_BLOCKING_STATUSES })
  const linkBlockingTaskIds = linkTasks.map(({ id }) => id)
  return {
    activeWatcherCount: watchConfigDb.findActiveBySpaceId(spaceId).length,
    watchRunningTaskIds,
    watchRunningTaskCount: watchRunningTaskIds.length,
    linkBlockingTaskIds,
    linkBlockingTaskCount: linkBlockingTaskIds.length,
  }
}
