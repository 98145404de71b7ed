import { existsSync } from 'node:fs'
import { sep } from 'node:path'
import { LinkTranscriptionTaskStatus, WatchTaskStatus } from '@shared/types/record-status'
import { and, eq, gt, lt, or, sql } from 'drizzle-orm'
import type { FileMarks } from '../same-file'
import { DB, hasTable } from './db'
import { cachePrepare, notDeleted } from './query-helpers'
import { mediaSchema as media } from './schema/library'
import { linkTranscriptionTaskSchema as linkTask } from './schema/link'
import { watchTaskSchema as watchTask } from './schema/watch'

const AFTER_SEPARATOR = String.fromCharCode(sep.charCodeAt(0) + 1)

const isHeardFile = sql<number>`${watchTask.status} = ${WatchTaskStatus.Completed}`
const isHeardLink = sql<number>`${linkTask.status} = ${LinkTranscriptionTaskStatus.Completed}`

const statements = cachePrepare(() => {
  const path = sql.placeholder('path')
  const prefix = sql.placeholder('prefix')
  return {
    mediaFile: DB.select({ filePath: media.filePath, wavFilePath: media.wavFilePath })
      .from(media)
      .where(and(or(eq(media.filePath, path), eq(media.wavFilePath, path)), notDeleted(media)))
      .prepare(),
    downloadedFile: DB.select({ id: linkTask.id })
      .from(linkTask)
      .where(eq(linkTask.downloadedFilePath, path))
      .prepare(),
    watchedFile: DB.select({ id: watchTask.id })
      .from(watchTask)
      .where(and(eq(watchTask.filePath, path), notDeleted(watchTask)))
      .prepare(),
    noteSource: DB.select({ path: media.filePath, isHeard: sql<number>`0`, heardFile: media.heardFile })
      .from(media)
      .where(and(eq(media.id, sql.placeholder('id')), notDeleted(media)))
      .prepare(),
    watchedSource: DB.select({ path: watchTask.filePath, isHeard: isHeardFile })
      .from(watchTask)
      .where(and(eq(watchTask.id, sql.placeholder('id')), notDeleted(watchTask)))
      .prepare(),
    downloadedSource: DB.select({ path: linkTask.downloadedFilePath, isHeard: isHeardLink })
      .from(linkTask)
      .where(eq(linkTask.id, sql.placeholder('id')))
      .prepare(),
    // A range instead of LIKE: it uses the index, and "%" in a folder's name means nothing.
    mediaInFolder: DB.select({ id: media.id })
      .from(media)
      .where(
        and(
          gt(media.filePath, prefix),
          lt(media.filePath, sql.placeholder('end')),
          sql`instr(substr(${media.filePath}, length(${prefix}) + 1), ${sep}) = 0`,
          notDeleted(media),
        ),
      )
      .prepare(),
  }
})

/** The file or WAV copy of a note that is not removed. */
export function isNoteFile(path: string): boolean {
  return hasTable('media') && statements().mediaFile.get({ path }) !== undefined
}

/** What a link was downloaded to: its transcription and its player need it. */
export function isDownloadedFile(path: string): boolean {
  return hasTable('link_transcription_task') && statements().downloadedFile.get({ path }) !== undefined
}

/** Whether a note would be silent without this file. */
export function isSoleAudio(path: string): boolean {
  return statements()
    .mediaFile.all({ path })
    .some(
      ({ filePath, wavFilePath }) =>
        wavFilePath === path || !wavFilePath || (!existsSync(wavFilePath) && filePath === path),
    )
}

/** A note's file, the download of a link, or a file that was found in a watched folder. */
export function isLibraryFile(path: string): boolean {
  if (!hasTable('media')) return false
  return isNoteFile(path) || isDownloadedFile(path) || statements().watchedFile.get({ path }) !== undefined
}

/** Whether a note's file lies in this very folder, not in one below it. */
export function holdsLibraryFile(folder: string): boolean {
  if (!hasTable('media')) return false
  const stem = folder.endsWith(sep) ? folder.slice(0, -1) : folder
  return Boolean(statements().mediaInFolder.get({ prefix: stem + sep, end: stem + AFTER_SEPARATOR }))
}

export type SoundOwnerKind = 'media' | 'watch' | 'link-transcription'

export interface SoundSource {
  path: string
  isHeard: boolean
  /** Of notes only. */
  heardFile?: FileMarks | null
}

/** What a note, a watched file's task or a link was heard from; nothing when that one has been removed. */
export function findSourceOf(kind: SoundOwnerKind, id: string): SoundSource | undefined {
  const { noteSource, watchedSource, downloadedSource } = statements()
  const sources = { media: noteSource, watch: watchedSource, 'link-transcription': downloadedSource }
  const row = sources[kind].get({ id })
  return row && { ...row, path: row.path ?? '', isHeard: Boolean(row.isHeard) }
}
