import { existsSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { DB, inTransaction } from '@main/core/database/db'
import { insertInPieces } from '@main/core/database/query-helpers'
import { mediaSchema, noteSchema } from '@main/core/database/schema/library'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { pathAccess } from '@main/core/path-access'
import { findFile, limitReading } from '@main/core/same-file'
import { AudioFileType } from '@shared/types/enums'
import type { BatchFile, BatchOutcome, MediaRow } from '@shared/types/records'
import { findMediaRowsByPath } from './media-lists'
import { updateMediaRow } from './media-rows'
import { ownershipOf } from './own-file'
import { runHistoryAction } from './run-history.action'
import { isQueued, lookAt } from './run-queue'
import { isCorrected, runIdsOfMedia } from './run-rows'
import { remainingSpaceId } from './space.action'

const FILES_AT_ONCE = 8

/** The notes of other recordings that had these names before: each keeps its words. */
async function findFormerOwners(batch: readonly BatchFile[], spaceId: number): Promise<Set<number>> {
  const former = new Set<number>()
  const mayRead = limitReading()
  await forEachAtOnce(batch, FILES_AT_ONCE, async ({ filePath }) => {
    const notes = pathAccess.canRead(filePath) ? findMediaRowsByPath(filePath, spaceId) : []
    const file = notes.length > 0 && (await findFile(filePath).catch(() => undefined))
    if (!file) return
    for (const { id } of notes) if ((await ownershipOf(id, file, mayRead)) === 'none') former.add(id)
  })
  return former
}

/**
 * Puts many files in line: all of them at once, before any is heard, so that neither a quit nor a crash leaves out a part.
 * A recording that the space knows already gets a new run of its note, and the title if one was typed. A note that somebody
 * has corrected keeps showing that: whoever brings a whole folder again has not asked to replace it.
 */
export async function addBatch(files: readonly BatchFile[], spaceId: number): Promise<BatchOutcome> {
  const batch = files.map((file) => ({ ...file, filePath: resolve(file.filePath) }))
  const formerOwners = await findFormerOwners(batch, spaceId)
  // Removed meanwhile. The default space may know other recordings by these names.
  const remainingId = remainingSpaceId(spaceId) ?? 0
  if (remainingId !== spaceId) return addBatch(files, remainingId)
  return inTransaction(() => {
    const mediaByPath = new Map<string, MediaRow>()
    const outcome: BatchOutcome = { runs: [], busy: [], refused: [] }
    const accepted = batch.filter(({ filePath, name }) => {
      const isUsable = pathAccess.canRead(filePath) && existsSync(filePath)
      const notes = isUsable ? findMediaRowsByPath(filePath, spaceId) : []
      const media = notes.find((note) => !formerOwners.has(note.id) && !isCorrected(note.currentRunHistoryId))
      const isBusy = media && runIdsOfMedia(media.id).some(isQueued)
      if (!isUsable) outcome.refused.push(filePath)
      if (isBusy) outcome.busy.push(filePath)
      if (!isUsable || isBusy) return false
      if (media && name !== basename(filePath)) updateMediaRow(media.id, { name })
      if (media) mediaByPath.set(filePath, media)
      return true
    })
    const unknown = accepted.filter(({ filePath }) => !mediaByPath.has(filePath))
    for (const media of addMedia(unknown, spaceId)) mediaByPath.set(media.filePath, media)
    const orders = accepted.flatMap(({ filePath, params }) => {
      const media = mediaByPath.get(filePath)
      return media ? { media, params } : []
    })
    return { ...outcome, runs: runHistoryAction.addAll(orders) }
  })
}

function addMedia(files: BatchFile[], spaceId: number): MediaRow[] {
  const rows = files.map(({ params, ...file }) => {
    return { ...file, fileType: AudioFileType.File, spaceId, heardFile: lookAt(file.filePath) }
  })
  const added = insertInPieces(rows, (piece) => DB.insert(mediaSchema).values(piece).returning().all())
  const documents = added.map(({ id: mediaId }) => ({ mediaId, spaceId, content: '' }))
  insertInPieces(documents, (piece) => DB.insert(noteSchema).values(piece).returning().all())
  return added
}
