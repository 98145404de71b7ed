import { ROUTER_PATH } from '@renderer/config/router-path'
import { ipcDB } from '@renderer/ipc/db'
import { ANALYTICS_EVENT, describeTranscription, trackAnalyticsEvent } from '@renderer/services/analytics'
import { useMediaStore } from '@renderer/store/media.store'
import { taskStateOfMedia, useTaskStore } from '@renderer/store/tasks.store'
import { ensureFileExists } from '@renderer/utils/ensure-file-exists'
import { sendInfo, sendWarning } from '@renderer/utils/notification'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { I18nKey } from '@shared/i18n/keys'
import type { MediaRow, RunHistory } from '@shared/types/records'
import type { TranscribeParams } from '@shared/types/whisper'
import { navigate } from 'wouter/use-browser-location'

export function countQueued({ mediaId, params }: RunHistory, source: string): void {
  const details = { media_id: mediaId, source, ...describeTranscription(params) }
  trackAnalyticsEvent(ANALYTICS_EVENT.TRANSCRIBE_TASK_QUEUED, details)
}

const beingQueued = new Set<number>()

/** Makes a new run of the media and queues it. Answers false, and makes none, when the media is busy already. */
async function queueRun(mediaId: number, params: TranscribeParams): Promise<boolean> {
  if (beingQueued.has(mediaId) || taskStateOfMedia(mediaId)) return false
  beingQueued.add(mediaId)
  try {
    const run = await ipcDB.runHistory.addOne(mediaId, normalizeFileEngineParamsForStorage(params))
    useTaskStore.getState().actions.addWaitingTasks(run)
    countQueued(run, 'file_transcription')
    return true
  } finally {
    beingQueued.delete(mediaId)
  }
}

/** Takes a run out of the queue, and its note shows the earlier run again. Answers false when it did not wait. */
export async function cancelWaitingRun(runId: number): Promise<boolean> {
  const { waitingTasks, actions } = useTaskStore.getState()
  const run = waitingTasks.find(({ id }) => id === runId)
  if (!run) return false
  actions.cancelWaitingTask(runId)
  await ipcDB.runHistory.cancelWaiting(runId)
  await useMediaStore.getState().actions.refreshListAfter(run.mediaId)
  return true
}

/** Answers whether the media is in the queue now. A toast says why when it is not. The caller refreshes the list. */
export async function startTask(media: Pick<MediaRow, 'id' | 'filePath'>, params: TranscribeParams): Promise<boolean> {
  if (taskStateOfMedia(media.id) === 'running') {
    sendWarning(I18nKey.error.taskAlreadyRunning)
    return false
  }
  if (!(await ensureFileExists(media.filePath, media.id))) return false
  if (!(await queueRun(media.id, params))) sendInfo(I18nKey.error.alreadyInQueue)
  return true
}

export async function jumpToMediaPage({ id, fileType }: Pick<MediaRow, 'id' | 'fileType'>): Promise<void> {
  const { includeType, loadList } = useMediaStore.getState().actions
  includeType(fileType)
  await loadList(id)
  navigate(ROUTER_PATH.Media)
}

/** @public */
export const useTask = () => ({ startTask, jumpToMediaPage })
