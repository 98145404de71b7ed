import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { ANALYTICS_EVENT, describeTranscription, trackAnalyticsEvent } from '@renderer/services/analytics'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { reasonToWait, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { dispatchAutoSummary } from '@renderer/store/ai/ai-summary-task'
import { useMediaStore } from '@renderer/store/media.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { dismissNotification, sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WaitsFor } from '@shared/types/record-status'
import type { RunHistory } from '@shared/types/records'
import { resolveFileTranscribeEngine } from '@shared/types/whisper'
import { executeRetry } from './execute-retry'
import type { FileRun } from './file-run'
import { findHeldUpTasks, sayWhatIsAwaited } from './held-up-tasks'

// Neither of the two ends throws: whatever goes wrong, the task leaves the running list, which frees its slot.

export type FailureReason = 'start_failed' | 'engine_error' | 'manual_stop'

type EndEvent = typeof ANALYTICS_EVENT.TRANSCRIBE_TASK_COMPLETED | typeof ANALYTICS_EVENT.TRANSCRIBE_TASK_FAILED

function countEnd(event: EndEvent, { task, startedAt }: FileRun, endReason?: FailureReason | 'cleanup_failed'): void {
  const duration = startedAt && endReason !== 'start_failed' ? Math.max(0, Date.now() - startedAt) : undefined
  trackAnalyticsEvent(event, {
    source: 'file_transcription',
    ...describeTranscription(task.params),
    duration_ms: duration,
    end_reason: endReason,
  })
}

const isNonWhisperFileTranscription = ({ params }: RunHistory) => resolveFileTranscribeEngine(params) !== 'whisper'

/** What was heard waits for room on a full disk, and for the library, unless the user stops the run or quits. */
async function storeOncePossible<Stored>(run: FileRun, store: () => Promise<Stored>): Promise<Stored> {
  let hasSaidSo = false
  // Whoever comes back finds a whole transcript at "100%", and would lose it by a stop.
  const notice = { id: `unstored-run-${run.task.id}`, autoClose: false } as const
  try {
    for (;;) {
      try {
        return await store()
      } catch (error) {
        const reason = reasonToWait(error)
        if (run.isHalted || !reason) throw error
        if (!hasSaidSo && reason === I18nKey.error.diskFull) sayWhatIsAwaited(WaitsFor.Room, notice)
        else if (!hasSaidSo) sendError(reason, notice)
        hasSaidSo = true
      }
      await run.wait(SAVE_AGAIN_MS)
    }
  } finally {
    dismissNotification(notice.id)
  }
}

export function successTask(run: FileRun): Promise<void> {
  const { id, mediaId } = run.task
  return observeOperation({
    event: 'whisper-main.task.success',
    context: { runId: id, mediaId },
    handler: async (operation) => {
      const isWhisper = !isNonWhisperFileTranscription(run.task)
      const jsonPath = isWhisper ? `${run.outputFile}.json` : undefined
      let trouble: string | undefined
      try {
        if (jsonPath) await executeRetry(() => ipcAction.file.exists(jsonPath))
        const stored = await storeOncePossible(run, () => ipcDB.runHistory.finishRun(id, run.segments, jsonPath))
        if (stored.isFailed) trouble = I18nKey.error.transcribeFailed
        const message = isWhisper ? 'Whisper task completed' : 'Non-whisper task completed'
        operation.end(trouble ? { status: 'fail', message: 'Transcript unreadable' } : { status: 'success', message })
        if (trouble) countEnd(ANALYTICS_EVENT.TRANSCRIBE_TASK_FAILED, run, 'engine_error')
        else if (isWhisper) countEnd(ANALYTICS_EVENT.TRANSCRIBE_TASK_COMPLETED, run)
      } catch (error) {
        trouble = I18nKey.task.saveFailed
        const extra = { error: tryGetErrorMessage(error) }
        operation.end({ status: 'fail', message: 'Failed to store the finished run', extra })
      }
      await letGo(run.task, trouble)
      useTaskStore.getState().actions.finishRunningTask(run.task)
      if (!trouble) dispatchAutoSummary(mediaId)
    },
  })
}

/**
 * What was heard so far is kept. `detail` goes into the run's log when the engine left none; the user reads `notice`. A run
 * that misses only its file, or room on the disk, is back in line then.
 */
export function failedTask(
  run: FileRun,
  reason: FailureReason,
  detail?: string,
  notice: string = I18nKey.error.transcribeFailed,
): Promise<void> {
  const { id, mediaId } = run.task
  const isManualStop = reason === 'manual_stop'
  return observeOperation({
    event: 'whisper-main.task.fail',
    context: { runId: id, mediaId, isManualStop, reason },
    handler: async (operation) => {
      let trouble = isManualStop ? undefined : notice
      let backInLine: RunHistory | undefined
      try {
        const stored = await ipcDB.runHistory.failRun(id, run.segments, isManualStop, detail)
        if (!isManualStop && !stored.isFailed) backInLine = stored
        else countEnd(ANALYTICS_EVENT.TRANSCRIBE_TASK_FAILED, run, reason)
        operation.end({ status: 'success', message: 'Whisper task cleanup completed' })
      } catch (error) {
        if (!isManualStop && tryGetErrorMessage(error) === I18nKey.error.diskFull) backInLine = run.task
        trouble ??= I18nKey.task.saveFailed
        countEnd(ANALYTICS_EVENT.TRANSCRIBE_TASK_FAILED, run, 'cleanup_failed')
        const extra = { error: tryGetErrorMessage(error) }
        operation.end({ status: 'fail', message: 'Whisper task cleanup failed', extra })
      }
      // Nothing in the line tells that memory is short, and the run goes on at once.
      const isToldInLine = backInLine && notice !== I18nKey.error.memoryFull
      await letGo(run.task, isToldInLine ? undefined : trouble, backInLine && findHeldUpTasks())
      useTaskStore.getState().actions.removeRunningTask(run.task)
      if (backInLine) useTaskStore.getState().actions.addWaitingTasks(backInLine)
    },
  })
}

/** Only after storing, which reads the log that the clearing drops. It completes when the engine has gone. */
async function letGo({ id, mediaId }: RunHistory, trouble?: string, furtherStep?: Promise<void>): Promise<void> {
  const steps = [
    furtherStep,
    useMediaStore.getState().actions.refreshListAfter(mediaId),
    ipcAction.fileTranscribe.clearRunningInfo(id),
  ]
  for (const step of await Promise.allSettled(steps)) {
    if (step.status === 'fulfilled') continue
    OBS_LOGGER.error({
      event: 'whisper-main.task.cleanup',
      message: 'Failed to cleanup whisper task',
      context: { runId: id, mediaId },
      extra: { error: tryGetErrorMessage(step.reason) },
    })
  }
  // Among two hundred files, the notice must say which one it was.
  const title = useMediaStore.getState().mediaList.find((media) => media.id === mediaId)?.name
  if (trouble) sendError(trouble, { title })
}
