import { DB } from '@main/core/database/db'
import { notDeleted } from '@main/core/database/query-helpers'
import { mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { watchTaskSchema as task } from '@main/core/database/schema/watch'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { limitReading } from '@main/core/same-file'
import { findWhereabouts, isReplaced } from '@main/watch/intake/known-files'
import { stopTasks } from '@main/watch/runs/held-tasks'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchService } from '@main/watch/watch.service'
import { I18nKey } from '@shared/i18n/keys'
import { ACTIVE_WATCH_TASK_STATUSES, type WatchLosses, type WatchLossQuery } from '@shared/types/watch'
import { and, eq, inArray, sql } from 'drizzle-orm'
import { readConfig, removeForGood } from './configs'
import { copyTasksToMedia, placeOfReplaced } from './to-library'

const FILES_AT_ONCE = 8

/** The transcripts whose recording is gone, and of which no note has the words either. */
async function findLastWords(heard: KnownFile[]): Promise<number[]> {
  const last: number[] = []
  const mayRead = limitReading()
  await forEachAtOnce(heard, FILES_AT_ONCE, async (known) => {
    const whereabouts = await findWhereabouts(known, mayRead)
    if (whereabouts !== 'there' && !isHeardInNote(known, isReplaced(whereabouts))) last.push(known.id)
  })
  return last.sort((one, other) => one - other)
}

/** A note under the name of a replaced recording may be about the next one, so only the very same words count. */
function isHeardInNote(known: KnownFile, isOtherThere: boolean): boolean {
  // Longer than an empty list. A run that waits, or broke off, has not all the words.
  const hasWords = isOtherThere
    ? eq(run.transcripts, DB.select({ words: task.transcripts }).from(task).where(eq(task.id, known.id)))
    : sql`length(${run.transcripts}) > 2`
  const note = DB.select({ id: media.id })
    .from(media)
    .innerJoin(run, and(eq(run.mediaId, media.id), eq(run.isFinished, true), notDeleted(run), hasWords))
    .where(and(inArray(media.filePath, [known.filePath, placeOfReplaced(known)]), notDeleted(media)))
  return note.get() !== undefined
}

/** What goes with a folder, or with one of its tasks. */
export async function findLosses(query: WatchLossQuery): Promise<WatchLosses> {
  const heard = watchTaskDb.findHeard(query)
  const { watchConfigId } = query
  const unfinished = watchConfigId ? watchTaskDb.count({ watchConfigId, status: ACTIVE_WATCH_TASK_STATUSES }) : 0
  return { transcripts: heard.length, lastWords: (await findLastWords(heard)).length, unfinished }
}

/** Its tasks are stopped. Nothing is deleted unless all that was to become a note has become one. */
export async function deleteConfig(id: number, keepsLastWords: boolean): Promise<void> {
  const config = readConfig(id)
  await watchService.pauseWatcher(id)
  await stopTasks(id)
  if (keepsLastWords) {
    const lastWords = await findLastWords(watchTaskDb.findHeard({ watchConfigId: id }))
    const { failed } = await copyTasksToMedia(lastWords, 'copy', config.spaceId)
    if (failed > 0) {
      if (watchConfigDb.isAtWork(id)) await watchService.resumeWatcher(config)
      throw new Error(I18nKey.watch.notAllKept)
    }
  }
  removeForGood(id)
}
