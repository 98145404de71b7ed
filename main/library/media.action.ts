import { lstat, unlink } from 'node:fs/promises'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { audioCacheManager } from '@main/converter/cache/audio-cache-manager'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { DB, inTransaction } from '@main/core/database/db'
import { isNoteFile } from '@main/core/database/library-paths'
import { nowIso } from '@main/core/database/schema/columns'
import { mediaSchema, runHistorySchema } from '@main/core/database/schema/library'
import { isDiskAway } from '@main/core/disks'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { type Held, hold, isForeign } from '@main/core/open-folder'
import { pathAccess } from '@main/core/path-access'
import { isSureBirth } from '@main/core/recording-home'
import { compare, datesOf, type FoundFile, findFile, readMarks } from '@main/core/same-file'
import { errorCode } from '@shared/log/errors'
import { hasText } from '@shared/translation/lines'
import { type LightRow, toLightMedia } from '@shared/types/light-row'
import type {
  BatchFile,
  BatchOutcome,
  LightMedia,
  Media,
  MediaFileRemoval,
  MediaRow,
  MediaWithRuns,
  NewMedia,
  NewRealtimeMedia,
  RecentMedia,
} from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { eq } from 'drizzle-orm'
import { addBatch } from './batch'
import { findLightRow, firstLightRows, listLightRows } from './light-list'
import { appendFields, findMediaRowsByPath, listMediaRows, listRecentMedia, withRuns } from './media-lists'
import { findMediaRow, readMediaRow, summaryOf, updateMediaRow } from './media-rows'
import { noteAction } from './note.action'
import { isFileOfNote, isSurelyOf, lookForFile } from './own-file'
import { runHistoryAction } from './run-history.action'
import { queueForFile } from './run-queue'
import { runIdsOfMedia } from './run-rows'
import { remainingSpaceId } from './space.action'
import { describeTranslation } from './translation-meta'
import { cancelWavCache, describeAnew, dropWavCache, ensureWavCache, trashSound } from './wav-cache'

/** The library's unit: one audio or video file with its runs, which the user knows as a note. */
export class MediaAction {
  /** Without a space, all spaces; 0 lists what belongs to none. */
  getAllLight(spaceId?: number): Promise<LightMedia[]> {
    return observeOperation({
      event: 'media_action.getAllLight',
      context: { spaceId },
      handler: async (operation) => {
        operation.addMessage(`getAllLight: spaceId=${spaceId}`)
        const list = await listLightRows(spaceId)
        const filter = spaceId === undefined ? 'no space filter' : `spaceId=${spaceId}`
        operation.addMessage(`getAllLight: found ${list.length} items with ${filter}`)
        return list.map(toLightMedia)
      },
    })
  }

  /** The newest notes of the same list, for a caller that builds the records itself; or one note, if it is there. */
  async getLightRows(spaceId: number, mediaId?: number): Promise<LightRow[]> {
    return mediaId === undefined ? firstLightRows(spaceId) : findLightRow(spaceId, mediaId)
  }

  /** All that the first rows leave out. */
  getFurtherLightRows(spaceId: number, knownIds: number[]): Promise<LightRow[]> {
    return listLightRows(spaceId, knownIds)
  }

  getRecentMedia(limit = 10, spaceId?: number): Promise<RecentMedia[]> {
    return observeOperation({
      event: 'media_action.getRecentMedia',
      context: { limit, spaceId },
      handler: async (operation) => {
        operation.addMessage(`getRecentMedia: limit=${limit}, spaceId=${spaceId}`)
        const list = listRecentMedia(limit, spaceId)
        operation.addMessage(`getRecentMedia: found ${list.length} items`)
        return list
      },
    })
  }

  /** Reads every transcript; lists use `getAllLight`. Here 0 means all spaces. */
  async getAll(spaceId = 0): Promise<Media[]> {
    return listMediaRows(spaceId || undefined).map(appendFields)
  }

  async getOne(id: number): Promise<Media> {
    return appendFields(readMediaRow(id))
  }

  async getMediaBy(id: number): Promise<MediaWithRuns> {
    return withRuns(readMediaRow(id))
  }

  async findByFilePath(filePath: string, spaceId: number): Promise<Media | null> {
    const [row] = findMediaRowsByPath(resolve(filePath), spaceId)
    return row ? appendFields(row) : null
  }

  /** False where it has gone, and where another recording has its name by now. */
  async hasOwnFile(id: number): Promise<boolean> {
    const found = await lookForFile(id)
    return found !== undefined && found !== 'none'
  }

  ensureWavCache(id: number): Promise<string> {
    return ensureWavCache(id)
  }

  cancelWavCache(id: number): Promise<void> {
    return cancelWavCache(id)
  }

  /** The library's files may be read by every page, so only a file that may be read already can enter it. */
  async addOne(data: NewMedia): Promise<Media> {
    const { name, fileType } = data
    const filePath = pathAccess.assertReadable(data.filePath)
    const known = await describe(filePath, data)
    const heardFile = await readMarks(filePath).catch(() => undefined)
    const row = DB.insert(mediaSchema)
      .values({ name, filePath, fileType, spaceId: remainingSpaceId(data.spaceId), ...known, heardFile })
      .returning()
      .get()
    if (!data.deferWavCache) await convertNew(row)
    await noteAction.getByMediaId(row.id)
    const media = await this.getOne(row.id)
    if (data.deferWavCache) warmUpWavCache(row)
    return media
  }

  async addBatch(files: BatchFile[], spaceId?: number): Promise<BatchOutcome> {
    return addBatch(files, remainingSpaceId(spaceId) ?? 0)
  }

  /** Saves a live session. `translationMap` is keyed by segment id, or by text for segments without one. */
  async addOneRealtime(
    data: NewRealtimeMedia,
    transcripts: Segment[],
    translationMap: Record<string, string>,
    runLog: string,
  ): Promise<Media> {
    const media = await this.addOne(data)
    const segments = transcripts.filter(({ text }) => text.trim())
    const translations = new Map(Object.entries(translationMap ?? {}))
    const lines = segments.map(({ id, text }) => translations.get(id || text) ?? '')
    const run = await runHistoryAction.addOneRealtime(media, segments, lines, data.params, runLog, data.realtimePreset)
    if (data.translatedBy) {
      const texts = segments.map(({ text }) => text)
      const status = lines.every(hasText) ? 'completed' : 'partial'
      const meta = describeTranslation(data.translatedBy, texts, status, nowIso())
      await runHistoryAction.setTranslationState(run.id, lines, meta)
    }
    return this.getOne(media.id)
  }

  async updateName(id: number, name: string): Promise<void> {
    updateMediaRow(id, { name })
  }

  /** Binds the note to another file. Its runs stay; no sound of the old file is ever used again. */
  async updateFilePath(id: number, newPath: string): Promise<void> {
    const row = findMediaRow(id)
    if (!row) return
    const filePath = pathAccess.assertReadable(newPath)
    const heardFile = (await readMarks(filePath).catch(() => undefined)) ?? null
    const isFileThere = await this.hasOwnFile(id)
    const isSame = isSurelyOf(id, heardFile)
    updateMediaRow(id, { filePath, wavFilePath: '', heardFile })
    queueForFile(runIdsOfMedia(id), filePath)
    // It may be the wrong file, and nothing else is left of the right one.
    if (!isSame && !isFileThere) await trashSound(row)
    await dropWavCache(id, row.filePath)
    // A file that cannot be read is bound all the same.
    await describeAnew(id, filePath)
  }

  async updateDate(id?: number): Promise<void> {
    if (id) updateMediaRow(id)
  }

  async updateCurrentRunHistoryId(id: number, currentRunHistoryId: number | null): Promise<void> {
    updateMediaRow(id, { currentRunHistoryId })
  }

  async updateSummary(id: number, segments: Segment[]): Promise<Media> {
    updateMediaRow(id, { summary: summaryOf(segments) })
    return this.getOne(id)
  }

  async updateSummaryDirect(id: number, summary: string): Promise<void> {
    updateMediaRow(id, { summary })
  }

  async updateDetectedLanguage(id: number, detectedLanguage: string): Promise<void> {
    updateMediaRow(id, { detectedLanguage })
  }

  /**
   * The document, the chats and the media file stay. All sound that was made from the file goes: to the trash where nothing
   * else is left of the recording, unless that was to go, too.
   */
  async remove(id: number, isWithFile = false): Promise<void> {
    const row = findMediaRow(id)
    inTransaction(() => {
      updateMediaRow(id, { deleted: true })
      DB.update(runHistorySchema).set({ deleted: true }).where(eq(runHistorySchema.mediaId, id)).run()
    })
    // Whoever tidies the cache now takes its sound for nobody's, but it may be all that is left of the recording.
    const letGo = audioCacheManager.keep(row?.wavFilePath ?? '')
    try {
      await cancelWavCache(id)
      if (!row) return
      // By now the note has no words, and so would also own the next recording of its name.
      if (!isWithFile && (await lookForFile(id)) !== 'own') await trashSound(row)
      await dropWavCache(id, row.filePath)
    } finally {
      letGo()
    }
  }

  /**
   * The note goes first, so that a failure never leaves a note without its file. Nor does another note lose it. What a
   * recorder has written under its name since stays.
   */
  async removeWithFile(id: number): Promise<MediaFileRemoval> {
    const { filePath } = readMediaRow(id)
    const isHeard = heardFileOf(id)
    await this.remove(id, true)
    const file = isNoteFile(filePath) && (await findFile(filePath).catch(() => undefined))
    const isShared = file && (await isFileOfNote(file))
    return { file: isShared ? 'shared' : await removeRegularFile(filePath, isHeard), filePath }
  }
}

export const mediaAction = new MediaAction()

/** What a note says of its file from the first moment on: an import that is cut off leaves nothing half known. */
async function describe(filePath: string, data: NewMedia): Promise<Pick<MediaRow, 'fileDuration' | 'isVideo'>> {
  if (typeof data.fileDuration === 'number') {
    return { fileDuration: Math.max(1, data.fileDuration), isVideo: data.isVideo ?? false }
  }
  const probed = await ffmpegAction.getMediaInfo(filePath)
  return { fileDuration: probed.duration || 1, isVideo: data.isVideo ?? probed.isVideo }
}

let importsUnderWay = 0
export const isImporting = () => importsUnderWay > 0

/** A file that cannot be read leaves no row behind. */
async function convertNew({ id, filePath }: MediaRow): Promise<void> {
  importsUnderWay++
  try {
    await ensureWavCache(id)
  } catch (error) {
    if (process.env.QM_E2E === '1') {
      return OBS_LOGGER.warn({
        event: 'media_action.addOne.ffmpeg_fallback',
        message: 'FFmpeg unavailable in E2E mode, falling back to minimal media info',
        context: { filePath },
        extra: { error: String(error) },
      })
    }
    await dropWavCache(id, filePath)
    // The converter's error is the one to report, also when the row cannot be taken back.
    await DB.delete(mediaSchema)
      .where(eq(mediaSchema.id, id))
      .catch(() => {})
    throw error
  } finally {
    importsUnderWay--
  }
}

function warmUpWavCache({ id, filePath }: MediaRow): void {
  ensureWavCache(id).catch((error) =>
    OBS_LOGGER.warn({
      event: 'media_action.wav_cache_warmup_failed',
      message: 'Deferred WAV cache warmup failed',
      context: { id, filePath },
      extra: { error: String(error) },
    }),
  )
}

/** Answers what tells the note's own file from another one. */
function heardFileOf(id: number): (file: FoundFile) => Promise<boolean> {
  const { heardFile, updatedAt } = mediaSchema
  const row = DB.select({ heardFile, updatedAt }).from(mediaSchema).where(eq(mediaSchema.id, id)).get()
  return async (file) => {
    if (row?.heardFile) return (await compare(file, row.heardFile)) === 'same'
    const newest = Math.max(file.changedAt, isSureBirth(file.madeAt) ? file.madeAt : 0)
    return newest <= Date.parse(row?.updatedAt ?? '')
  }
}

async function removeRegularFile(
  path: string,
  isHeard: (file: FoundFile) => Promise<boolean>,
): Promise<MediaFileRemoval['file']> {
  const remove = async ({ place }: Held) => {
    const file = join(place, basename(path))
    const found = await lstat(file)
    if (!found.isFile() || pathAccess.isProtected(path)) return 'kept'
    if (!(await isHeard({ path: file, ...datesOf(found) }))) return 'changed'
    await unlink(file)
    return 'removed'
  }
  try {
    const folder = dirname(path)
    // Others may put another file in its place, or a link to a private folder in that of its own. A folder that is not the
    // user's is none: on some network drives, all folders and links are somebody else's.
    return await hold(`${folder}${sep}.`, (held) =>
      isForeign(held.found) ? remove(held) : hold(folder, remove, { isGuarded: true }),
    )
  } catch (error) {
    const isThere = (await pathExists(dirname(path))) && !(await isDiskAway(path))
    // A drive that is not connected still has the file.
    if (errorCode(error) === 'ENOENT' && isThere) return 'missing'
    OBS_LOGGER.warn({ event: 'media_action.remove_file_failed', context: { path }, extra: { error: String(error) } })
    return 'kept'
  }
}
