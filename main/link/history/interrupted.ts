import { DB } from '@main/core/database/db'
import { linkTranscriptionTranscriptSchema as transcripts } from '@main/core/database/schema/link'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { LINK_TRANSCRIPTION_RUNNING_STATUSES, type LinkReconciliationSummary } from '@shared/link/task'
import { ERROR_MESSAGE_KEY_MAP, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  LinkTranscriptionTaskStatus,
  LinkTranscriptionTranscriptStatus as TranscriptStatus,
} from '@shared/types/record-status'
import { and, eq, notInArray } from 'drizzle-orm'
import { linkHistoryAction } from './link-history.action'
import { updateTaskRow } from './task-rows'

const INTERRUPTED = {
  status: LinkTranscriptionTaskStatus.Error,
  errorType: LinkTranscriptionErrorType.Unknown,
  errorMessage: ERROR_MESSAGE_KEY_MAP[LinkTranscriptionErrorType.Unknown],
  completedAt: null,
}

/** Tasks that the last run of the application left unfinished have failed. Those that wait for the user stay. */
export function markInterruptedTasksAsError(activeIds: string[], spaceId?: number): Promise<LinkReconciliationSummary> {
  return observeOperation({
    event: 'link-transcription.mark-interrupted-tasks-error',
    context: { spaceId, activeTaskCount: activeIds.length },
    handler: async (operation) => {
      const running = await linkHistoryAction.getTasks({ spaceId, status: [...LINK_TRANSCRIPTION_RUNNING_STATUSES] })
      const interrupted = running.filter(({ id }) => !activeIds.includes(id))
      const failures = interrupted.filter(({ id }) => !attempt(id, () => updateTaskRow(id, INTERRUPTED)))
      const transcriptMarkedError = DB.update(transcripts)
        .set({ status: TranscriptStatus.Error, updatedAt: new Date() })
        // Also one that was being made anew, whose task is not interrupted.
        .where(and(eq(transcripts.status, TranscriptStatus.Processing), notInArray(transcripts.taskId, activeIds)))
        .run().changes
      const summary: LinkReconciliationSummary = {
        scanned: running.length,
        markedError: interrupted.length - failures.length,
        skippedActive: running.length - interrupted.length,
        transcriptMarkedError,
        failed: failures.length,
      }
      const status = summary.failed > 0 ? 'fail' : 'success'
      operation.end({ status, message: 'Interrupted tasks reconciled', context: { ...summary } })
      return summary
    },
  })
}

function attempt(taskId: string, work: () => void): boolean {
  try {
    work()
    return true
  } catch (error) {
    OBS_LOGGER.error({
      event: 'link-transcription.mark-interrupted-task-error.failed',
      context: { taskId },
      extra: { error: tryGetErrorMessage(error) },
    })
    return false
  }
}
