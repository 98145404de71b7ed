import { lstat, unlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { isDownloadedFile } from '@main/core/database/library-paths'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { hold, isSharedFolder } from '@main/core/open-folder'
import { pathAccess } from '@main/core/path-access'
import { realLocation } from '@main/core/real-location'
import { datesOf, findFile, isUntouched } from '@main/core/same-file'
import { isFileOfNote } from '@main/library/own-file'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { HeldUp } from '@main/watch/checks/held-up'
import { findWhereabouts, MAY_COME_BACK, marksOfTask } from '@main/watch/intake/known-files'
import { isWhereNamed } from '@main/watch/intake/selection'
import { announceTask, type Failure } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type KnownFile, type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { shell } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import type { TranscribeParams } from '@shared/types/whisper'
import { mayBeKept } from './kept-recordings'
import { findWritten } from './open-files'
import type { StopMode } from './stopped-task'
import { exportAutomatically } from './task-export'

const underWay = new Set<number>()

/** The model puts sounds in brackets or stars: "(upbeat music)". Nobody could make the recording again from these. */
const SOUNDS = /\[[^\]]*\]|\([^)]*\)|（[^）]*）|【[^】]*】|\*[^*]*\*/g
const hasWords = ({ transcripts }: TaskRow) =>
  (transcripts ?? []).some(({ text }) => /[\p{L}\p{N}]/u.test(text.replace(SOUNDS, '')))

/** "Transcribe only a part" leaves the rest of a recording unheard. */
const isHeardWhole = (params: TranscribeParams) =>
  !('isOffset' in params && params.isOffset && params.offsetRange.some(Boolean))

/** The run that has heard the recording. The user may stop it, and the application may end. */
interface Run {
  stopMode?: StopMode
  isInterrupted?: boolean
}

/**
 * Exports a stored transcript, and then deletes its source, if the folder wants that. The settings of this moment
 * count: the user may have changed their mind during a long run. Also for what an earlier run of the application, or a
 * missing disk, has left to do.
 */
export async function handOver(taskId: number, run: Run = {}): Promise<void> {
  const task = watchTaskDb.findById(taskId)
  if (!task || underWay.has(taskId)) return
  underWay.add(taskId)
  await observeOperation({
    event: 'watch.task.hand-over',
    context: { taskId },
    handler: async (operation) => {
      const { waitsFor = null, message: errorMessage = null } = await goOn(task, run)
      operation.addExtra({ waitsFor, errorMessage })
      const isAsBefore = waitsFor === task.waitsFor && errorMessage === task.errorMessage
      if (run.isInterrupted || isAsBefore) return
      watchTaskDb.update(taskId, { waitsFor, errorMessage })
      announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
    },
  })
    .catch(() => {})
    .finally(() => underWay.delete(taskId))
}

/** Answers what the rest has to wait for. */
async function goOn(task: TaskRow, run: Run): Promise<Partial<Failure>> {
  const config = watchConfigDb.findById(task.watchConfigId)
  if (!config || !task.transcripts?.some(({ text }) => text.trim())) return {}
  // Whoever misses the source has exported it before.
  const fault = task.waitsFor !== WaitsFor.File && (await exportResult(task, config))
  if (fault) return fault
  const isWanted = watchConfigDb.findById(config.id)?.deleteSourceFile && !run.stopMode && !run.isInterrupted
  // It stays, but nobody has left it out.
  if (isWanted && !(hasWords(task) && isHeardWhole(task.heardWith ?? config.whisperParams)))
    watchTaskDb.noteCleared(task, true)
  else if (isWanted && !(await clearSource(task, config))) return { waitsFor: WaitsFor.File }
  return { waitsFor: null }
}

/** Why the export has to wait for its folder, if it has to. */
export async function findExportFault(
  task: KnownFile,
  { autoExport, exportFormat, exportPath }: WatchConfig,
  isFresh = false,
): Promise<Failure | undefined> {
  if (!autoExport || !exportFormat) return undefined
  const folder = exportPath || dirname(task.filePath)
  // Its disk is gone. A new folder in its place would keep the disk from coming back under its name.
  if (!exportPath && !(await pathExists(folder))) return new HeldUp(WaitsFor.ExportFolder)
  // Another card is there, and players would show these words with a recording of the same name.
  if (!exportPath && (await findWhereabouts(task)) === 'replaced') {
    return new HeldUp(WaitsFor.ExportFolder, I18nKey.watch.fsErrors.fileNotFound)
  }
  const found = await fileSystemValidator.validateExportDirectory(folder, isFresh)
  return found.valid ? undefined : found.error
}

async function exportResult(task: TaskRow, config: WatchConfig): Promise<Failure | undefined> {
  const { autoExport, exportFormat, exportPath, deleteSourceFile } = config
  const fault = await findExportFault(task, config)
  if (fault || !autoExport || !exportFormat) return fault
  try {
    const folder = exportPath || dirname(task.filePath)
    watchTaskDb.update(task.id, await exportAutomatically(task, exportFormat, folder, deleteSourceFile))
    return undefined
  } catch (error) {
    // The folder was checked a while ago, and may be gone or full by now.
    const waitsFor = isDiskFull(error) ? WaitsFor.ExportFolder : null
    return (await findExportFault(task, config, true)) ?? { message: tryGetErrorMessage(error), waitsFor }
  }
}

/**
 * Only the very file that was heard goes, and never one that a note or a link plays. Where it may be one that was to
 * stay, it goes to the trash. Answers false for a source that is away with its disk, or that somebody still has open to
 * write into.
 */
async function clearSource(task: TaskRow, config: WatchConfig): Promise<boolean> {
  const { filePath } = task
  const isAsHeard = async (path: string) => {
    const found = await lstat(path).catch(() => undefined)
    const file = found?.isFile() && { path, ...datesOf(found) }
    return file && isUntouched(file, marksOfTask(task, file))
  }
  try {
    // What a recorder has written into it since has a task of its own.
    if (!(await isAsHeard(filePath))) {
      if (MAY_COME_BACK.includes(await findWhereabouts(task))) return false
      watchTaskDb.noteCleared(task, true)
      return true
    }
    // The library may know it by its real place, and the watched folder be a link to that.
    for (const path of new Set([filePath, realLocation(filePath) ?? filePath])) {
      const file = await findFile(path)
      // The note of an earlier recording of this name does not play this one.
      if (isDownloadedFile(path) || (file && (await isFileOfNote(file)))) return true
    }
    if (pathAccess.isProtected(filePath) || !isWhereNamed(config.folderPath, filePath)) return true
    if ((await findWritten([filePath])).size > 0) return false
    const isInDoubt = await mayBeKept(task, config)
    // The desktop is given a path, which others could lead elsewhere meanwhile.
    if (isInDoubt && (await isSharedFolder(dirname(filePath)))) return true
    // Others may put another file in its place, or a link to a folder in that of its own.
    await hold(
      dirname(filePath),
      async ({ place }) => {
        const path = join(place, basename(filePath))
        const isThere = await isAsHeard(path)
        // Its disk may have hung for a while, and the user have changed their mind, or removed the words.
        const isRemoved = watchTaskDb.findById(task.id)?.deleted
        if (isRemoved || !watchConfigDb.findById(config.id)?.deleteSourceFile) return
        // Should the application end right now, the task must not wait for a file of that name to delete it, too.
        watchTaskDb.noteCleared(task, true)
        if (isThere) await (isInDoubt ? shell.trashItem(filePath) : unlink(path))
      },
      { isGuarded: true },
    )
  } catch (error) {
    watchTaskDb.noteCleared(task, false)
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'watch.task.delete-source', message: 'The source stays', context: { filePath }, extra })
  }
  return true
}
