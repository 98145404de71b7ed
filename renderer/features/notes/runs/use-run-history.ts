/*
 * Shows the runs of one note and lets the user make one current or delete it. The fetched records
 * sit in local state, while the current run and the running and waiting tasks come from the
 * stores, so a row's status can change without a new query. Selecting and removing both write to
 * the database first and load the lists again afterwards, so what is shown follows what was
 * stored.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { useCurrentRunHistoryIdSelector, useMediaActionsSelector, useMediaStore } from '@renderer/store/media.store'
import { taskStateOfMedia, useTaskDataSelector, useTaskStore } from '@renderer/store/tasks.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { RunHistory } from '@shared/types/records'
import { useEffect, useEffectEvent, useState } from 'react'
import { reportFailure } from '../report-failure'
import { resolveRunHistoryStatusType } from '../transcript/preview/run-status'
import { describeRun } from './run-row'

export type RunRow = NonNullable<ReturnType<typeof useRunHistory>['rows']>[number]

/**
 * The list is loaded again too: its row names the model of the current run. Whoever has opened another note meanwhile
 * stays there.
 */
export async function selectRun(mediaId: number, runId: number): Promise<void> {
  OBS_LOGGER.info({ event: 'run_history.select', context: { runId, mediaId } })
  // Awaited before the switch: if it rejects, the current run is left as it was and no list is
  // loaded.
  await flushPendingSaves()
  await ipcDB.media.updateCurrentRunHistoryId(mediaId, runId)
  await useMediaStore.getState().actions.loadList()
}

/** `rows` is undefined until the first answer. */
export function useRunHistory(opened: boolean, mediaId: number) {
  const t = useI18n()
  const confirm = useConfirm()
  const { loadList } = useMediaActionsSelector()
  // The store may hold another note than the one asked for, and its name must not be put on these
  // rows.
  const name = useMediaStore(({ media }) => (media?.id === mediaId ? media.name : '--'))
  const currentRunId = useCurrentRunHistoryIdSelector()
  const { runningTasksId, waitingTasksId } = useTaskDataSelector().computed
  const taskState = useTaskStore((tasks) => taskStateOfMedia(mediaId, tasks))
  const [runs, setRuns] = useState<RunHistory[]>()

  async function load(): Promise<void> {
    try {
      await flushPendingSaves()
      const { data, total } = await ipcDB.runHistory.getByMediaId(mediaId)
      OBS_LOGGER.debug({ event: 'run_history.query', context: { mediaId, total } })
      // Reached only when both steps above succeed. After a failure the earlier list stays, or
      // undefined if there was none.
      setRuns(data)
    } catch (error) {
      reportFailure('run_history.query', 'Failed to load the runs', error)
    }
  }

  // A run that ends while the dialog is open is read again, or it would pass for unfinished.
  const loadFor = useEffectEvent((_taskState: typeof taskState) => void load())
  // The effect event keeps `load` out of the dependencies, since it is a new function at each
  // render and would query each time. The task state is passed on only to be a dependency.
  useEffect(() => {
    if (opened) loadFor(taskState)
  }, [opened, taskState])

  async function onRemoveRunHistory(runId: number): Promise<void> {
    if (!(await confirm({ ...I18nKey.confirm.removeCommon, actionButtonVariant: 'destructive' }))) return
    // Read from the store after the answer, because the ids in this closure are those of the
    // render in which the button was clicked.
    const tasks = useTaskStore.getState()
    // Its turn may have come while the question was open.
    if (tasks.computed.runningTasksId.includes(runId)) return void sendWarning(I18nKey.warning.deleteRunningTask)
    try {
      // Cancelled before the record is deleted, so that no task is left waiting for a run that is
      // gone.
      tasks.actions.cancelWaitingTask(runId)
      await ipcDB.runHistory.removeOne(runId)
      // `load` catches its own errors, so of these two only a failed `loadList` is reported as a
      // failed removal.
      await Promise.all([load(), loadList()])
    } catch (error) {
      reportFailure('run_history.remove', 'Failed to remove the run', error)
    }
  }

  const rows = runs?.map((run) => {
    const statusType = resolveRunHistoryStatusType(run, runningTasksId, waitingTasksId)
    return {
      ...describeRun(run, t),
      name,
      statusType,
      status: t(I18nKey.runningHistory.status[statusType]),
      isCurrentSelected: run.id === currentRunId,
      isRunning: runningTasksId.includes(run.id),
    }
  })

  // Unlike removing, selecting catches nothing: a rejection of `selectRun` reaches the caller.
  return { rows, onSelectRunHistory: (runId: number) => selectRun(mediaId, runId), onRemoveRunHistory }
}
