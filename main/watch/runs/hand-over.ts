import type { Stats } from 'node:fs'
import { lstat, unlink } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDownloadedFile, isNoteFile } from '@main/core/database/library-paths'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { inOneFolder } from '@main/core/open-place'
import { pathAccess } from '@main/core/path-access'
import { realLocation } from '@main/core/real-location'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { Obstacle } from '@main/watch/checks/obstacle'
import { marksOf, readFileState } from '@main/watch/intake/file-state'
import { isOfSameOrigin } from '@main/watch/intake/known-files'
import { isWhereNamed } from '@main/watch/intake/selection'
import { announceTask, type Failure } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import { findWritten } from './open-files'
import type { StopMode } from './stopped-task'
import { exportAutomatically } from './task-export'

/** Between two looks at whether a source is still being written. */
const WRITER_INTERVAL_MS = 10_000

const underWay = new Set<number>()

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
  if (underWay.has(taskId)) return
  underWay.add(taskId)
  await observeOperation({
    event: 'watch.task.hand-over',
    context: { taskId },
    handler: async (operation) => {
      const { waitsFor = null, message: errorMessage = null, ...extra } = await goOn(taskId, run)
      operation.addExtra({ ...extra, waitsFor, errorMessage })
      if (run.isInterrupted) return
      watchTaskDb.update(taskId, { waitsFor, errorMessage })
      announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
    },
  })
    .catch(() => {})
    .finally(() => underWay.delete(taskId))
}

/** Answers what the rest has to wait for. */
async function goOn(taskId: number, run: Run): Promise<Partial<Failure> & { deletedSourceFile?: boolean }> {
  const task = watchTaskDb.findById(taskId)
  const config = task && watchConfigDb.findById(task.watchConfigId)
  if (!config || !task.transcripts?.some(({ text }) => text.trim())) return {}
  // Whoever misses the source has exported it before.
  const fault = task.waitsFor !== WaitsFor.File && (await exportResult(task, config))
  if (fault) return fault
  if (!watchConfigDb.findById(config.id)?.deleteSourceFile || run.stopMode || run.isInterrupted) return {}
  const deletedSourceFile = await deleteSource(task, config.folderPath)
  return { deletedSourceFile, waitsFor: !deletedSourceFile && (await isAway(task)) ? WaitsFor.File : null }
}

/** Why the export has to wait for its folder, if it has to. */
export async function findExportFault(
  { filePath }: { filePath: string },
  { autoExport, exportFormat, exportPath }: WatchConfig,
  isFresh = false,
): Promise<Failure | undefined> {
  if (!autoExport || !exportFormat) return undefined
  const folder = exportPath || dirname(filePath)
  // Its disk is gone. A new folder in its place would keep the disk from coming back under its name.
  if (!exportPath && !(await pathExists(folder))) return new Obstacle(WaitsFor.ExportFolder)
  const found = await fileSystemValidator.validateExportDirectory(folder, isFresh)
  return found.valid ? undefined : found.error
}

async function exportResult(task: TaskRow, config: WatchConfig): Promise<Failure | undefined> {
  const { autoExport, exportFormat, exportPath } = config
  if (!autoExport || !exportFormat) return undefined
  const fault = await findExportFault(task, config)
  if (fault) return fault
  try {
    const folder = exportPath || dirname(task.filePath)
    watchTaskDb.update(task.id, await exportAutomatically(task, exportFormat, folder))
    return undefined
  } catch (error) {
    // The folder was checked a while ago, and may be gone or full by now.
    const waitsFor = isDiskFull(error) ? WaitsFor.ExportFolder : null
    return (await findExportFault(task, config, true)) ?? { message: tryGetErrorMessage(error), waitsFor }
  }
}

/** With its disk, which may have left its place to another one. */
async function isAway(task: TaskRow): Promise<boolean> {
  const state = await readFileState(task.filePath).catch(() => undefined)
  return !state || !isOfSameOrigin(marksOf(state), task)
}

/** The source, as long as it is what was heard. */
async function findAsHeard(
  { filePath, fileSize, fileModifiedAt }: TaskRow,
  path = filePath,
): Promise<Stats | undefined> {
  const found = await lstat(path).catch(() => undefined)
  const isSame = found?.isFile() && found.size === fileSize && marksOf(found).fileModifiedAt === fileModifiedAt
  return isSame ? found : undefined
}

/** Only the very file that was heard goes, and never one that a note or a link plays, or that is still being written. */
async function deleteSource(task: TaskRow, folderPath: string): Promise<boolean> {
  const { id, filePath } = task
  try {
    if (!(await findAsHeard(task))) return false
    // The library may know it by its real place, and the watched folder be a link to that.
    const isKept = [filePath, realLocation(filePath) ?? filePath].some(
      (path) => isNoteFile(path) || isDownloadedFile(path),
    )
    if (pathAccess.isProtected(filePath) || isKept || !isWhereNamed(folderPath, filePath)) return false
    if ((await findWritten([filePath])).size > 0) {
      void deleteOnceClosed(id)
      return false
    }
    // Others may put another file in its place, or a link to a folder in that of its own.
    return await inOneFolder(folderPath, filePath, async (path) => {
      const isSame = (await findAsHeard(task, path)) !== undefined
      if (isSame) await unlink(path)
      return isSame
    })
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
