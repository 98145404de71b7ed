import { statSync } from 'node:fs'
import { dirname } from 'node:path'
import { DB } from '@main/core/database/db'
import { cachePrepare, insertInPieces } from '@main/core/database/query-helpers'
import {
  mediaSchema as media,
  type QueuedFileMarks,
  queuedRunSchema as queuedRun,
  runHistorySchema,
} from '@main/core/database/schema/library'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { OBS_LOGGER } from '@main/core/logger'
import { isSureBirth, sureHomeOf } from '@main/core/recording-home'
import { datesOf, type FileMarks, MOST_READ, readMarks } from '@main/core/same-file'
import { forgetHalfHeard, ownerOf } from '@main/engines/half-heard'
import type { MediaRow, RunHistory } from '@shared/types/records'
import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import { findRun } from './run-rows'

const FILES_AT_ONCE = 8
/** Those that have found too little room. After a start nobody knows, and any may try. */
export const withoutRoom = new Set<number>()

const statements = cachePrepare(() => ({
  all: DB.select().from(queuedRun).orderBy(asc(queuedRun.runHistoryId)).prepare(),
  byId: DB.select()
    .from(queuedRun)
    .where(eq(queuedRun.runHistoryId, sql.placeholder('id')))
    .prepare(),
}))

/** At once, as a step of a transaction. */
export function lookAt(filePath: string): FileMarks | null {
  try {
    return { ...datesOf(statSync(filePath)), content: '', home: sureHomeOf(statSync(dirname(filePath))) }
  } catch {
    return null
  }
}

function setMarks(runIds: readonly number[], fileMarks: QueuedFileMarks | null): void {
  DB.update(queuedRun)
    .set({ fileMarks })
    .where(inArray(queuedRun.runHistoryId, [...runIds]))
    .run()
}

/** For notes that came with their first run, which nobody may ever hear. */
function setUnreadMarks(runIds: readonly number[], heardFile: FileMarks): void {
  const ids = DB.select({ id: runHistorySchema.mediaId })
    .from(runHistorySchema)
    .where(inArray(runHistorySchema.id, [...runIds]))
  DB.update(media)
    .set({ heardFile })
    .where(and(inArray(media.id, ids), sql`json_extract(${media.heardFile}, '$.content') = ''`))
    .run()
}

interface FileInLine {
  runIds: readonly number[]
  filePath: string
  fileMarks: QueuedFileMarks | null
}

/** Where dates and folders can be those of another card as well, the files have to be read, too. */
async function readDoubtful(files: readonly FileInLine[]): Promise<void> {
  const doubtful = files.filter(({ fileMarks }) => fileMarks && !(fileMarks.home && isSureBirth(fileMarks.madeAt ?? 0)))
  await forEachAtOnce(doubtful, FILES_AT_ONCE, async ({ runIds, filePath, fileMarks }) => {
    const marks = await readMarks(filePath, doubtful.length <= MOST_READ).catch(() => undefined)
    const isStillIt = marks?.bytes === fileMarks?.bytes && marks?.changedAt === fileMarks?.changedAt
    if (!marks || !isStillIt) return
    setMarks(runIds, marks)
    setUnreadMarks(runIds, marks)
  }).catch((error) => {
    OBS_LOGGER.warn({ event: 'run-queue.read-doubtful', extra: { error: String(error) } })
  })
}

/** Puts new runs in line, so that they go on when their page or the whole application has gone meanwhile. */
export function queueRuns(runs: readonly { run: RunHistory; media: MediaRow }[]): void {
  const files = runs.map(({ run, media: { filePath } }) => {
    return { runIds: [run.id], filePath, fileMarks: lookAt(filePath) }
  })
  insertInPieces(files, (piece) => {
    const rows = piece.map(({ runIds: [runHistoryId], fileMarks }) => ({ runHistoryId, fileMarks }))
    return DB.insert(queuedRun).values(rows).returning().all()
  })
  void readDoubtful(files)
}

/** A run that had begun is in line again, as if it never had. It has kept its place. */
export function requeueRun(runHistoryId: number): void {
  const tries = 0
  DB.insert(queuedRun)
    .values({ runHistoryId })
    .onConflictDoUpdate({ target: queuedRun.runHistoryId, set: { tries } })
    .run()
}

export function unqueueRun(id: number, { keepsHeard = false } = {}): void {
  DB.delete(queuedRun).where(eq(queuedRun.runHistoryId, id)).run()
  if (!keepsHeard) forgetHalfHeard(ownerOf('run', id))
  withoutRoom.delete(id)
}

export const findQueued = (id: number) => statements().byId.get({ id })
export const isQueued = (id: number) => findQueued(id) !== undefined

/** Whether it has only waited so far. */
export const isUntried = (id: number) => findQueued(id)?.tries === 0

export function countTries(id: number, more: 1 | -1): void {
  DB.update(queuedRun)
    .set({ tries: sql`max(0, ${queuedRun.tries} + ${more})` })
    .where(eq(queuedRun.runHistoryId, id))
    .run()
}

/** The first in line comes first. */
export const listQueued = () => statements().all.all()

export function listQueuedRuns(): { run: RunHistory; tries: number }[] {
  return listQueued().flatMap(({ runHistoryId, tries }) => {
    const run = findRun(runHistoryId)
    return run ? [{ run, tries }] : []
  })
}

/** For a note that was bound to another file: its runs wait for that one now. */
export function queueForFile(runIds: readonly number[], filePath: string): void {
  const fileMarks = lookAt(filePath)
  setMarks(runIds, fileMarks)
  void readDoubtful([{ runIds, filePath, fileMarks }])
}
