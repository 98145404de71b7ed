import { constants } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { basename, dirname, extname, join, resolve } from 'node:path'
import { CONFIG } from '@main/core/config'
import { DB } from '@main/core/database/db'
import { isDownloadedFile, isSoleAudio } from '@main/core/database/library-paths'
import { mediaSchema } from '@main/core/database/schema/library'
import { pathExists } from '@main/core/files'
import { observeOperation } from '@main/core/observe'
import { hold } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { findFile, isUntouched } from '@main/core/same-file'
import { mediaAction } from '@main/library/media.action'
import { findMediaRowsByPath } from '@main/library/media-lists'
import { updateMediaRow } from '@main/library/media-rows'
import { noteAction } from '@main/library/note.action'
import { isNoteOf, ownershipOf } from '@main/library/own-file'
import { runHistoryAction } from '@main/library/run-history.action'
import { findWhereabouts, isReplaced, marksOfTask } from '@main/watch/intake/known-files'
import { findWritten } from '@main/watch/runs/open-files'
import { dropTaskAudio } from '@main/watch/runs/source-audio'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { tryGetErrorMessage } from '@shared/log/errors'
import { AudioFileType } from '@shared/types/enums'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { Media } from '@shared/types/records'
import type {
  WatchCopyToMediaSummary,
  WatchExportToNoteMode,
  WatchExportToNoteResult,
  WatchTask,
} from '@shared/types/watch'
import { isMlEngineAsrTranscribeParamsV2 } from '@shared/types/whisper'
import { buildMediaWavCacheName } from '@shared/utils/wav-cache-name'
import { eq } from 'drizzle-orm'
import { buildWatchImportRealtimeParams } from './import-params'
import { readCompletedTask } from './tasks'

/** For a file that is no longer there to be looked into. */
const PICTURE_EXTENSIONS = ['.mp4', '.mov', '.avi', '.mkv', '.wmv', '.flv', '.webm']

/** Windows takes paths that differ only in letter case for the same. */
function spellingsOf(path: string): string[] {
  if (!CONFIG.isWindows) return [path]
  const stored = DB.selectDistinct({ path: mediaSchema.filePath }).from(mediaSchema).all()
  return stored.map((row) => row.path).filter((other) => other.toLowerCase() === path.toLowerCase())
}

/** The notes under the name of this file, the one that was changed last first. */
function findMediaIds(filePath: string, spaceId: number): number[] {
  if (!filePath) return []
  const found = spellingsOf(resolve(filePath)).flatMap((path) => findMediaRowsByPath(path, spaceId))
  return found.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt) || b.id - a.id).map(({ id }) => id)
}

export const findMediaId = (filePath: string, spaceId: number): number | undefined => findMediaIds(filePath, spaceId)[0]

/** Where the note of a recording has its file that left its name to another one. Nothing ever lies there. */
export const placeOfReplaced = ({ id, fileName }: Pick<WatchTask, 'id' | 'fileName'>) =>
  join(CONFIG.dirs.cacheDir, `replaced-${id}`, fileName)

/** The task as its note is to know it: words never stand under the sound of another recording. */
async function readForNote(task: TaskRow): Promise<TaskRow> {
  if (!isReplaced(await findWhereabouts(task))) return task
  const wavFilePath = task.wavFilePath === task.filePath ? null : task.wavFilePath
  return { ...task, filePath: placeOfReplaced(task), wavFilePath }
}

/** The note may be about another recording that had this name before, and keeps its words. */
async function findMedia(task: TaskRow, spaceId: number): Promise<Media | undefined> {
  const file = await findFile(task.filePath).catch(() => undefined)
  for (const id of findMediaIds(task.filePath, spaceId)) {
    const isAboutIt = file ? (await ownershipOf(id, file)) !== 'none' : isNoteOf(id, marksOfTask(task))
    if (isAboutIt) return mediaAction.getOne(id)
  }
  return undefined
}

async function createMedia(task: WatchTask, spaceId: number): Promise<Media> {
  const { filePath, fileName } = task
  if (!(await pathExists(filePath))) return createMediaFromTaskSnapshot(task, spaceId)
  return mediaAction.addOne({ name: basename(filePath) || fileName, filePath, fileType: AudioFileType.File, spaceId })
}

/** The source has gone, but what the engine heard is still there. The note gets a copy, which the task cannot change. */
async function createMediaFromTaskSnapshot(task: WatchTask, spaceId: number): Promise<Media> {
  const { filePath, fileDuration } = task
  const isVideo = PICTURE_EXTENSIONS.includes(extname(filePath).toLowerCase())
  const name = task.fileName.trim() || basename(filePath) || 'untitled'
  const fields = { name, filePath, fileType: AudioFileType.File, fileDuration, isVideo, spaceId }
  const { id } = DB.insert(mediaSchema).values(fields).returning().get()
  if (task.wavFilePath && (await pathExists(task.wavFilePath))) {
    const wavFilePath = join(CONFIG.dirs.cacheDir, `${buildMediaWavCacheName(id)}.wav`)
    await copyFile(task.wavFilePath, wavFilePath, constants.COPYFILE_FICLONE).catch(async (error) => {
      // Without room for it. Once there is some, an empty note would be taken for the one that was wanted.
      await DB.delete(mediaSchema)
        .where(eq(mediaSchema.id, id))
        .catch(() => {})
      throw error
    })
    updateMediaRow(id, { wavFilePath })
  }
  await noteAction.addOne(id, spaceId)
  return mediaAction.getOne(id)
}

/** Answers the new run's id. */
async function addRun(media: Media, task: TaskRow): Promise<number> {
  // By now, the recorder may have gone on with the file, or begun the next one under its name.
  updateMediaRow(media.id, { heardFile: marksOfTask(task, await findFile(task.filePath).catch(() => undefined)) })
  const segments = task.transcripts ?? []
  const stored = task.heardWith ?? watchConfigDb.findById(task.watchConfigId)?.whisperParams
  const params = stored && normalizeFileEngineParamsForStorage(stored)
  // A live session cannot name a model of the ML engine.
  if (params && isMlEngineAsrTranscribeParamsV2(params)) {
    const run = await runHistoryAction.addOne(media.id, { ...params, file: media.filePath, name: media.name })
    return (await runHistoryAction.finishRun(run.id, segments)).id
  }
  const session = buildWatchImportRealtimeParams(params)
  const log = `Imported from watch task ${task.id}`
  return (await runHistoryAction.addOneRealtime(media, segments, [], session, log)).id
}

/** Without a mode, a file that is a note already is only reported. */
export function exportTaskToNote(taskId: number, spaceId: number, mode: WatchExportToNoteMode) {
  return observeOperation({
    event: 'watch.task.export-to-note',
    context: { taskId, spaceId, mode },
    handler: async (operation): Promise<WatchExportToNoteResult> => {
      const task = await readForNote(readCompletedTask(taskId))
      const earlier = await findMedia(task, spaceId)
      if (earlier && mode === 'default') {
        const runHistoryId = earlier.currentRunHistoryId ?? earlier.runHistory[0]?.id ?? 0
        operation.end({ status: 'success', message: 'Watch task export conflict detected' })
        return { type: 'conflict', mediaId: earlier.id, runHistoryId }
      }
      const media = earlier && mode === 'overwrite' ? earlier : await createMedia(task, spaceId)
      const runHistoryId = await addRun(media, task)
      const type = !earlier ? 'created' : mode === 'overwrite' ? 'overwritten' : 'reExported'
      operation.end({ status: 'success', message: 'Watch task exported to note', extra: { type, runHistoryId } })
      return { type, mediaId: media.id, runHistoryId }
    },
  })
}

/** Without the words: there can be thousands. */
type SourceOfTask = Omit<TaskRow, 'transcripts'>

/** "move" also clears the files away, once the runs are stored. */
export async function copyTasksToMedia(
  taskIds: readonly number[],
  mode: string,
  spaceId: number,
): Promise<WatchCopyToMediaSummary> {
  const summary: WatchCopyToMediaSummary = { success: 0, failed: 0, errors: [] }
  const moved: SourceOfTask[] = []
  for (const taskId of taskIds) {
    try {
      const task = watchTaskDb.findById(taskId)
      const fault =
        !task || task.deleted ? 'not found' : task.status !== WatchTaskStatus.Completed && 'is not completed'
      if (!task || fault) {
        summary.failed++
        summary.errors.push(`Task ${taskId} ${fault}`)
        continue
      }
      const heard = await readForNote(task)
      await addRun((await findMedia(heard, spaceId)) ?? (await createMedia(heard, spaceId)), heard)
      const { transcripts, ...source } = task
      if (mode === 'move') moved.push(source)
      summary.success++
    } catch (error) {
      summary.failed++
      summary.errors.push(`Task ${taskId}: ${tryGetErrorMessage(error)}`)
    }
  }
  const written = await findWritten(moved.map(({ filePath }) => filePath))
  for (const task of moved) await deleteTaskFiles(task, written.has(task.filePath))
  return summary
}

/** The source stays if it is another one by now or still being written, the last sound of a note, or a link's download. */
async function deleteTaskFiles(source: SourceOfTask, isWritten: boolean): Promise<void> {
  const { id: taskId, filePath } = source
  await observeOperation({
    event: 'watch.task.delete-files',
    context: { taskId, filePath },
    handler: async () => {
      if (isWritten || isSoleAudio(filePath) || isDownloadedFile(filePath)) return
      // Others may put another file in its place, or a link to a folder in that of its own.
      await hold(
        dirname(filePath),
        async ({ place }) => {
          const path = join(place, basename(filePath))
          const file = await findFile(path)
          if (file && (await isUntouched(file, marksOfTask(source, file)))) await removeFile(path)
        },
        { isGuarded: true },
      )
    },
  }).catch(() => {})
  await dropTaskAudio(taskId)
}
