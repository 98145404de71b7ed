import type { Stats } from 'node:fs'
import { lstat, unlink } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDownloadedFile, isNoteFile } from '@main/core/database/library-paths'
import { isInside, pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { inOneFolder, placeOf } from '@main/core/open-place'
import { pathAccess } from '@main/core/path-access'
import { realLocation } from '@main/core/real-location'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { marksOf } from '@main/watch/intake/file-state'
import { leadsInside } from '@main/watch/intake/selection'
import { announceTask } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import { findWritten } from './open-files'
import { exportAutomatically } from './task-export'

type ExportResult = Partial<Pick<TaskRow, 'exportedFilePath' | 'exportedFileHash' | 'errorMessage'>>

/** Between two looks at whether a source is still being written. */
const WRITER_INTERVAL_MS = 10_000

const underWay = new Set<number>()

/**
 * Exports a stored transcript, and then deletes its source, if the folder wants that. The settings of this moment
 * count: the user may have changed their mind during a long run.
 */
export async function handOverResult(taskId: number, mayStillDelete: () => boolean) {
  const task = watchTaskDb.findById(taskId)
  const config = task && watchConfigDb.findById(task.watchConfigId)
  if (!config || !task.transcripts?.some(({ text }) => text.trim())) return {}

  underWay.add(taskId)
  try {
    const exported = config.autoExport && config.exportFormat ? await exportResult(task, config) : {}
    if (config.autoExport) {
      watchTaskDb.update(taskId, exported)
      announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
    }
    const mayDelete = watchConfigDb.findById(config.id)?.deleteSourceFile && !exported.errorMessage && mayStillDelete()
    return { ...exported, deletedSourceFile: mayDelete ? await deleteSource(task, config.folderPath) : false }
  } finally {
    underWay.delete(taskId)
  }
}

/** For words that were stored just before the application ended. */
export async function handOverLeftover(taskId: number): Promise<void> {
  if (underWay.has(taskId)) return
  await observeOperation({
    event: 'watch.task.hand-over',
    context: { taskId },
    handler: async (operation) => {
      operation.addExtra(await handOverResult(taskId, () => true))
      watchTaskDb.update(taskId, { awaitsHandOver: false })
    },
  }).catch(() => {})
}

async function exportResult(task: TaskRow, { exportFormat, exportPath }: WatchConfig): Promise<ExportResult> {
  const folder = exportPath || dirname(task.filePath)
  // Its disk is gone. A new folder in its place would keep the disk from coming back under its name.
  if (!exportPath && !(await pathExists(folder))) return { errorMessage: I18nKey.watch.fsErrors.exportDirCreateFailed }
  const validation = await fileSystemValidator.validateExportDirectory(folder)
  if (!validation.valid) return { errorMessage: validation.error.message }
  try {
    return { ...(await exportAutomatically(task, exportFormat ?? '', folder)), errorMessage: null }
  } catch (error) {
    // The folder was checked a while ago, and may be gone or full by now.
    const again = await fileSystemValidator.validateExportDirectory(folder, true)
    return { errorMessage: again.valid ? tryGetErrorMessage(error) : again.error.message }
  }
}

/** Others may have put a link to another folder in the place of the file's own since it was `found`. */
function unlinkInside(folderPath: string, filePath: string, found: Stats): Promise<boolean> {
  return inOneFolder(filePath, async (path, folder) => {
    const isSame = (await lstat(path)).ino === found.ino && isInside(await placeOf(folderPath), folder)
    if (isSame) await unlink(path)
    return isSame
  })
}

/** Only the very file that was heard goes, and never one that a note or a link plays, or that is still being written. */
async function deleteSource({ id, filePath, fileSize, fileModifiedAt }: TaskRow, folderPath: string): Promise<boolean> {
  const isAsHeard = async () => {
    const found = await lstat(filePath)
    const isSame = found.isFile() && found.size === fileSize && marksOf(found).fileModifiedAt === fileModifiedAt
    return isSame ? found : undefined
  }
  try {
    if (!(await isAsHeard())) return false
    // The library may know it by its real place, and the watched folder be a link to that.
    const isKept = [filePath, realLocation(filePath) ?? filePath].some(
      (path) => isNoteFile(path) || isDownloadedFile(path),
    )
    if (pathAccess.isProtected(filePath) || isKept || !leadsInside(folderPath, filePath)) return false
    if ((await findWritten([filePath])).size > 0) {
      void deleteOnceClosed(id)
      return false
    }
    const found = await isAsHeard()
    return found !== undefined && (await unlinkInside(folderPath, filePath, found))
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'watch.task.delete-source', message: 'The source stays', context: { filePath }, extra })
    return false
  }
}

/** A file that is heard anew, as when the recorder goes on, stays for that. If the application ends before, it stays too. */
async function deleteOnceClosed(taskId: number): Promise<void> {
  await sleep(WRITER_INTERVAL_MS, undefined, { ref: false })
  const task = watchTaskDb.findById(taskId)
  const config = task && watchConfigDb.findById(task.watchConfigId)
  const isSettled = task?.status === WatchTaskStatus.Completed && !task.deleted
  if (isSettled && config?.deleteSourceFile) await deleteSource(task, config.folderPath)
}
