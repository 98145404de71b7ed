import { statSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isWholeWav } from '@main/converter/wav-header'
import { CONFIG } from '@main/core/config'
import { DB } from '@main/core/database/db'
import { cachePrepare, insertInPieces } from '@main/core/database/query-helpers'
import {
  type QueuedFileMarks,
  queuedRunSchema as queuedRun,
  runHistorySchema,
} from '@main/core/database/schema/library'
import { lookUnlessHanging } from '@main/core/disk-turns'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { freeBytes } from '@main/core/free-space'
import { OBS_LOGGER } from '@main/core/logger'
import {
  compare,
  datesOf,
  type FoundFile,
  isAtHome,
  isSureBirth,
  MOST_READ,
  readMarks,
  sureHomeOf,
} from '@main/core/same-file'
import { forgetHalfHeard, ownerOf } from '@main/engines/half-heard'
import { isShortageOver, noteShortage, type Shortage, shortageOf } from '@main/engines/shortage'
import { WaitsFor } from '@shared/types/record-status'
import type { HeldUpRuns, MediaRow, RunHistory } from '@shared/types/records'
import { asc, eq, inArray, sql } from 'drizzle-orm'
import { findMediaRow } from './media-rows'
import { findRun } from './run-rows'

const FILES_AT_ONCE = 8
/** Once a run has found no room, none starts on a disk with less than this. */
const LEAST_ROOM_BYTES = 32 * 1024 * 1024

const statements = cachePrepare(() => ({
  all: DB.select().from(queuedRun).orderBy(asc(queuedRun.runHistoryId)).prepare(),
  byId: DB.select()
    .from(queuedRun)
    .where(eq(queuedRun.runHistoryId, sql.placeholder('id')))
    .prepare(),
  // Joined with those in line, SQLite would read all runs there are.
  orderOf: DB.select({ mediaId: runHistorySchema.mediaId, params: runHistorySchema.params })
    .from(runHistorySchema)
    .where(eq(runHistorySchema.id, sql.placeholder('id')))
    .prepare(),
}))

/** At once, as a step of a transaction. */
function lookAt(filePath: string): QueuedFileMarks | null {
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
    if (marks && isStillIt) setMarks(runIds, marks)
  }).catch((error) => {
    OBS_LOGGER.warn({ event: 'run-queue.read-doubtful', extra: { error: String(error) } })
  })
}

/** What somebody has worked on is meant as well, but not what lies on another card. */
async function isMeant(file: FoundFile, { folder, ...marks }: QueuedFileMarks): Promise<boolean> {
  const changedAt = Math.floor(marks.changedAt)
  const known = { madeAt: 0, content: '', home: folder?.join(':') ?? '', ...marks, changedAt }
  return (await compare(file, known)) !== 'other' || isAtHome(file.path, known, file)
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

export function unqueueRun(id: number): void {
  DB.delete(queuedRun).where(eq(queuedRun.runHistoryId, id)).run()
  forgetHalfHeard(ownerOf('run', id))
  withoutRoom.delete(id)
}

export const isQueued = (id: number) => statements().byId.get({ id }) !== undefined

/** Whether it has only waited so far. */
export const isUntried = (id: number) => statements().byId.get({ id })?.tries === 0

export function countTries(id: number, more: 1 | -1): void {
  DB.update(queuedRun)
    .set({ tries: sql`max(0, ${queuedRun.tries} + ${more})` })
    .where(eq(queuedRun.runHistoryId, id))
    .run()
}

/** The first in line comes first. */
export function listQueuedRuns(): { run: RunHistory; tries: number }[] {
  return statements()
    .all.all()
    .flatMap(({ runHistoryId, tries }) => {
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

const ROOM = { of: WaitsFor.Room, path: CONFIG.dirs.appDir } as const
/** The runs that have found too little. */
const withoutRoom = new Set<number>()

export function noteWantOfRoom(runId: number): void {
  withoutRoom.add(runId)
  noteShortage(ROOM)
}

/** Nothing for one that this version does not know: its run says so. */
function modelOf(id: number): Shortage | undefined {
  const params = statements().orderOf.get({ id })?.params
  try {
    return params && shortageOf(WaitsFor.Model, params)
  } catch {
    return undefined
  }
}

/** It is there, and may be whole once it has changed. */
export function noteUnusableModel(runId: number): void {
  const model = modelOf(runId)
  if (model) noteShortage(model)
}

/** What keeps a run in line from starting now, though nothing is wrong with it: its card is away, say. */
export async function findObstacle(id: number): Promise<HeldUpRuns[number]> {
  const fileMarks = statements().byId.get({ id })?.fileMarks
  const media = findMediaRow(statements().orderOf.get({ id })?.mediaId ?? 0)
  if (!media) return undefined
  const path = media.filePath
  const found = await lookUnlessHanging(path, () => stat(path)).catch(() => undefined)
  const isThere = found
    ? !fileMarks || (await isMeant({ path, ...datesOf(found) }, fileMarks))
    : await lookUnlessHanging(media.wavFilePath, () => isWholeWav(media.wavFilePath)).catch(() => false)
  if (!isThere) return WaitsFor.File
  const model = modelOf(id)
  if (model && !(await isShortageOver(model))) return WaitsFor.Model
  if (withoutRoom.size === 0) return undefined
  const hasRoom = withoutRoom.has(id)
    ? await isShortageOver(ROOM)
    : (await freeBytes(CONFIG.dirs.appDir)) >= LEAST_ROOM_BYTES
  if (!hasRoom) return WaitsFor.Room
  withoutRoom.delete(id)
  return undefined
}

/** Of those in line, unless some are named. */
export async function findHeldUpRuns(
  ids = statements()
    .all.all()
    .map((row) => row.runHistoryId),
): Promise<HeldUpRuns> {
  const heldUp: HeldUpRuns = {}
  await forEachAtOnce(ids, FILES_AT_ONCE, async (id) => {
    const obstacle = await findObstacle(id)
    if (obstacle) heldUp[id] = obstacle
  })
  return heldUp
}
