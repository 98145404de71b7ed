import { existsSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { DB, inTransaction } from '@main/core/database/db'
import { insertInPieces } from '@main/core/database/query-helpers'
import { mediaSchema, noteSchema } from '@main/core/database/schema/library'
import { pathAccess } from '@main/core/path-access'
import { AudioFileType } from '@shared/types/enums'
import type { BatchFile, BatchOutcome, MediaRow } from '@shared/types/records'
import { findMediaRowsByPath } from './media-lists'
import { updateMediaRow } from './media-rows'
import { runHistoryAction } from './run-history.action'
import { isQueued, lookAt } from './run-queue'
import { runIdsOfMedia } from './run-rows'

/**
 * Puts many files in line: all of them at once, before any is read, so that neither a quit nor a crash leaves out a part.
 * A file that the space knows already gets a new run of its note, and the title if one was typed.
 */
export function addBatch(files: readonly BatchFile[], spaceId: number): BatchOutcome {
  const batch = files.map((file) => ({ ...file, filePath: resolve(file.filePath) }))
  return inTransaction(() => {
    const mediaByPath = new Map<string, MediaRow>()
    const outcome: BatchOutcome = { runs: [], busy: [], refused: [] }
    const accepted = batch.filter(({ filePath, name }) => {
      const isUsable = pathAccess.canRead(filePath) && existsSync(filePath)
      const [media] = isUsable ? findMediaRowsByPath(filePath, spaceId) : []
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
