import { DB } from '@main/core/database/db'
import {
  linkTranscriptionTaskSchema as tasks,
  linkTranscriptionTranscriptSchema as transcripts,
} from '@main/core/database/schema/link'
import { hasGotFurther, ownerOf } from '@main/engines/half-heard'
import { I18nKey } from '@shared/i18n/keys'
import { LINK_TRANSCRIPTION_RUNNING_STATUSES } from '@shared/link/task'
import { createTaskError, LinkTranscriptionErrorType, serializeTaskErrorMessage } from '@shared/link/task-error'
import {
  LinkTranscriptionTaskStatus as Status,
  LinkTranscriptionTranscriptStatus as TranscriptStatus,
} from '@shared/types/record-status'
import { and, asc, eq, inArray, notInArray, or, sql } from 'drizzle-orm'
import { type LinkTaskRow, updateTaskRow } from './task-rows'

/** The application has ended twice at the same place of a file, which may well be why. */
const MAX_CRASHES = 2

/** What was under way when the application ended, in the order in which it came. */
export function findInterruptedTasks(spaceId?: number): LinkTaskRow[] {
  const isUnderway = or(eq(tasks.isUnderway, true), inArray(tasks.status, [...LINK_TRANSCRIPTION_RUNNING_STATUSES]))
  return DB.select()
    .from(tasks)
    .where(and(spaceId === undefined ? undefined : eq(tasks.spaceId, spaceId), isUnderway))
    .orderBy(asc(tasks.createdAt), asc(sql`rowid`))
    .all()
}

/** Half a transcript is none. Answers the tasks that were being heard when the application ended without notice. */
export function endInterruptedTranscripts(activeIds: string[]): string[] {
  const ended = DB.update(transcripts)
    .set({ status: TranscriptStatus.Error, updatedAt: new Date() })
    .where(and(eq(transcripts.status, TranscriptStatus.Processing), notInArray(transcripts.taskId, activeIds)))
    .returning({ taskId: transcripts.taskId })
    .all()
  return ended.map(({ taskId }) => taskId)
}

/** Answers whether the task may be tried once more. One that has an earlier transcript keeps it. */
export function noteCrash({ id, crashes, status }: LinkTaskRow): 'failed' | 'goesOn' {
  const standstills = hasGotFurther(ownerOf('link', id)) ? 0 : crashes + 1
  if (standstills < MAX_CRASHES) {
    updateTaskRow(id, { crashes: standstills })
    return 'goesOn'
  }
  const { type, ...error } = createTaskError({
    type: LinkTranscriptionErrorType.Unknown,
    stage: 'transcription',
    message: I18nKey.linkTranscription.errorMessages.interruptedTwice,
  })
  const failure = { status: Status.Error, errorType: type, errorMessage: serializeTaskErrorMessage({ type, ...error }) }
  updateTaskRow(id, { ...(status !== Status.Completed && failure), isUnderway: false, crashes: 0 })
  return 'failed'
}
