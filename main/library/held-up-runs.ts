import { stat } from 'node:fs/promises'
import { isWholeWav } from '@main/converter/wav-header'
import { CONFIG } from '@main/core/config'
import { DB } from '@main/core/database/db'
import { cachePrepare } from '@main/core/database/query-helpers'
import { type QueuedFileMarks, runHistorySchema } from '@main/core/database/schema/library'
import { lookUnlessHanging } from '@main/core/disk-turns'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { freeBytes } from '@main/core/free-space'
import { isAtHome } from '@main/core/recording-home'
import { compare, datesOf, type FoundFile } from '@main/core/same-file'
import { isShortageOver, noteShortage, type Shortage, shortageOf } from '@main/engines/shortage'
import { WaitsFor } from '@shared/types/record-status'
import type { HeldUpRuns } from '@shared/types/records'
import { eq, sql } from 'drizzle-orm'
import { findMediaRow } from './media-rows'
import { ownershipOf } from './own-file'
import { findQueued, listQueued, withoutRoom } from './run-queue'

const FILES_AT_ONCE = 8
/** Once a run has found no room, none starts on a disk with less than this. */
const LEAST_ROOM_BYTES = 32 * 1024 * 1024

const statements = cachePrepare(() => ({
  // Joined with those in line, SQLite would read all runs there are.
  orderOf: DB.select({ mediaId: runHistorySchema.mediaId, params: runHistorySchema.params })
    .from(runHistorySchema)
    .where(eq(runHistorySchema.id, sql.placeholder('id')))
    .prepare(),
}))
const orderOf = (id: number) => statements().orderOf.get({ id })

/** What somebody has worked on is meant as well, but not what lies on another card. */
async function isMeant(file: FoundFile, { folder, ...marks }: QueuedFileMarks): Promise<boolean> {
  const changedAt = Math.floor(marks.changedAt)
  const known = { madeAt: 0, content: '', home: folder?.join(':') ?? '', ...marks, changedAt }
  return (await compare(file, known)) !== 'other' || isAtHome(file.path, known, file)
}

const ROOM = { of: WaitsFor.Room, path: CONFIG.dirs.appDir } as const

export function noteShortageOfRoom(runId: number): void {
  withoutRoom.add(runId)
  noteShortage(ROOM)
}

/** Nothing for one that this version does not know: its run says so. */
function modelOf(id: number): Shortage | undefined {
  const params = orderOf(id)?.params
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
export async function findWaitsFor(id: number): Promise<HeldUpRuns[number]> {
  const fileMarks = findQueued(id)?.fileMarks
  const media = findMediaRow(orderOf(id)?.mediaId ?? 0)
  if (!media) return undefined
  const path = media.filePath
  const found = await lookUnlessHanging(path, () => stat(path)).catch(() => undefined)
  const file = found && { path, ...datesOf(found) }
  const isOwn = file && (await ownershipOf(media.id, file)) !== 'none'
  // Once it has gone, or another recording has taken its place, the copy of its sound serves.
  const isThere = isOwn
    ? !fileMarks || (await isMeant(file, fileMarks))
    : media.wavFilePath !== path &&
      (await lookUnlessHanging(media.wavFilePath, () => isWholeWav(media.wavFilePath)).catch(() => false))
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
export async function findHeldUpRuns(ids = listQueued().map((row) => row.runHistoryId)): Promise<HeldUpRuns> {
  const heldUp: HeldUpRuns = {}
  await forEachAtOnce(ids, FILES_AT_ONCE, async (id) => {
    const waitsFor = await findWaitsFor(id)
    if (waitsFor) heldUp[id] = waitsFor
  })
  return heldUp
}
