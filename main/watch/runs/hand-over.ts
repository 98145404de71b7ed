import type { Stats } from 'node:fs'
import { lstat, unlink } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isDownloadedFile, isNoteFile } from '@main/core/database/library-paths'
import { OBS_LOGGER } from '@main/core/logger'
import { pathAccess } from '@main/core/path-access'
import { realLocation } from '@main/core/real-location'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { isUnchanged } from '@main/watch/intake/file-state'
import { leadsInside } from '@main/watch/intake/selection'
import { announceTask } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import type { WatchConfig, WatchTask } from '@shared/types/watch'
import { exportAutomatically } from './task-export'

type ExportResult = Partial<Pick<WatchTask, 'exportedFilePath' | 'errorMessage'>>

/**
 * Exports a stored transcript, and then deletes its source, if the folder wants that. The settings of this moment
 * count: the user may have changed their mind during a long run.
 */
export async function handOverResult(taskId: number, source: Stats, signal: AbortSignal) {
  const task = watchTaskDb.findById(taskId)
  const config = task && watchConfigDb.findById(task.watchConfigId)
  if (!config || !task.transcripts?.some(({ text }) => text.trim())) return {}

  const exported = config.autoExport && config.exportFormat ? await exportResult(task, config) : {}
  if (config.autoExport) {
    watchTaskDb.update(taskId, exported)
    announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
  }
  const mayDelete = watchConfigDb.findById(config.id)?.deleteSourceFile && !exported.errorMessage && !signal.aborted
  return {
    ...exported,
    deletedSourceFile: mayDelete ? await deleteSource(task.filePath, source, config.folderPath) : false,
  }
}

async function exportResult(task: WatchTask, { exportFormat, exportPath }: WatchConfig): Promise<ExportResult> {
  const folder = exportPath || dirname(task.filePath)
  const validation = await fileSystemValidator.validateExportDirectory(folder)
  if (!validation.valid) return { errorMessage: validation.error.message }
  try {
    return { exportedFilePath: await exportAutomatically(task, exportFormat ?? '', folder), errorMessage: null }
  } catch (error) {
    // The folder was checked a while ago, and may be gone or full by now.
    const again = await fileSystemValidator.validateExportDirectory(folder, true)
    return { errorMessage: again.valid ? tryGetErrorMessage(error) : again.error.message }
  }
}

/** Only the very file that was heard goes, and never one that a note or a link plays. */
async function deleteSource(filePath: string, heard: Stats, folderPath: string): Promise<boolean> {
  try {
    const found = await lstat(filePath)
    if (!found.isFile() || !isUnchanged(heard, found)) return false
    // The library may know it by its real place, and the watched folder be a link to that.
    const isKept = [filePath, realLocation(filePath) ?? filePath].some(
      (path) => isNoteFile(path) || isDownloadedFile(path),
    )
    if (pathAccess.isProtected(filePath) || isKept || !leadsInside(folderPath, filePath)) return false
    await unlink(filePath)
    return true
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: 'watch.task.delete-source', message: 'The source stays', context: { filePath }, extra })
    return false
  }
}
