import { DB } from '@main/core/database/db'
import { isLive } from '@main/core/database/query-helpers'
import { mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { pathExists } from '@main/core/files'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { stopTasks } from '@main/watch/runs/waiting-tasks'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchService } from '@main/watch/watch.service'
import { I18nKey } from '@shared/i18n/keys'
import { ACTIVE_WATCH_TASK_STATUSES, type WatchLosses, type WatchLossQuery } from '@shared/types/watch'
import { and, eq, sql } from 'drizzle-orm'
import { readConfig, removeForGood } from './configs'
import { copyTasksToMedia } from './to-library'

const FILES_AT_ONCE = 8

/** The transcripts whose recording is gone, and of which no note has the words either. */
async function findLastWords(heard: { id: number; filePath: string }[]): Promise<number[]> {
  const last: number[] = []
  await forEachAtOnce(heard, FILES_AT_ONCE, async ({ id, filePath }) => {
    if (!(await pathExists(filePath)) && !isHeardInNote(filePath)) last.push(id)
  })
  return last.sort((one, other) => one - other)
}

function isHeardInNote(filePath: string): boolean {
  // Longer than an empty list. A run that waits, or broke off, has not all the words.
  const withWords = and(eq(run.isFinished, true), isLive(run), sql`length(${run.transcripts}) > 2`)
  const note = DB.select({ id: media.id })
    .from(media)
    .innerJoin(run, and(eq(run.mediaId, media.id), withWords))
    .where(and(eq(media.filePath, filePath), isLive(media)))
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
