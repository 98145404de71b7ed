/*
 * Supplies the header with the state of the note's current run and the two actions on it. The run
 * id comes from the media store, and the run counts as running while the task store lists that id.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useMediaStore } from '@renderer/store/media.store'
import { useTranscribeParamsActions } from '@renderer/store/stream.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { I18nKey } from '@shared/i18n/keys'

/** Stopping the current run, and starting another from its parameters. */
export function useTranscriptionHeader() {
  const confirm = useConfirm()
  const { openModalByMedia } = useTranscribeParamsActions()
  const runId = useMediaStore(({ media }) => media?.currentRunHistory?.id)
  const isRunning = useTaskStore(({ runningTasks }) => runningTasks.some(({ id }) => id === runId))

  async function onStop(): Promise<void> {
    // The id is the one from the render that was clicked, so a change of note during the question
    // cannot redirect the stop.
    if (!runId || !(await confirm({ ...I18nKey.confirm.stop, actionButtonVariant: 'destructive' }))) return
    await GlobalEvent.instance.emit(TaskRunningAction.STOP_TASK, runId)
  }

  async function onReRun(): Promise<void> {
    // Read at the click, so the dialog starts from the latest parameters.
    const { media } = useMediaStore.getState()
    if (media) await openModalByMedia(media, media.currentRunHistory?.params)
  }

  return { runId, isRunning, onStop, onReRun }
}
