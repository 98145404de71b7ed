import { constants } from 'node:fs'
import { access, lstat, mkdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { lookInTurn } from '@main/core/disk-turns'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { writeProbe } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { hold } from '@main/core/open-folder'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor, WatchConfigStatus } from '@shared/types/record-status'
import { FileSystemErrorType as Kind, type WatchConfig, type WatchTaskBrief } from '@shared/types/watch'

const { fsErrors } = I18nKey.watch

export interface FileSystemError {
  type: Kind
  waitsFor: WaitsFor
  /** A translation key. */
  message: string
  path: string
  /** The system's own error, if one was behind it. */
  originalError?: unknown
}

export type Validation = { valid: true } | { valid: false; error: FileSystemError }

type Fault = readonly [Kind, string]
type FaultsByCode = Record<string, Fault>

const UNKNOWN: Fault = [Kind.Unknown, fsErrors.unknown]
const NO_FOLDER_ACCESS: Fault = [Kind.FolderNoPermission, fsErrors.folderNoPermission]
const FOLDER_AWAY: Fault = [Kind.FolderNotAccessible, fsErrors.folderNotAccessible]
const NO_FILE_ACCESS: Fault = [Kind.FileNoPermission, fsErrors.fileNoPermission]
const NO_EXPORT_ACCESS: Fault = [Kind.ExportDirNoPermission, fsErrors.exportDirNoPermission]

const FOLDER_FAULTS: FaultsByCode = {
  ENOENT: [Kind.FolderNotFound, fsErrors.folderNotFound],
  EACCES: NO_FOLDER_ACCESS,
  EPERM: NO_FOLDER_ACCESS,
  ENOTCONN: FOLDER_AWAY,
  EIO: FOLDER_AWAY,
  ENXIO: FOLDER_AWAY,
}
const FILE_FAULTS: FaultsByCode = {
  ENOENT: [Kind.FileNotFound, fsErrors.fileNotFound],
  EACCES: NO_FILE_ACCESS,
  EPERM: NO_FILE_ACCESS,
  EBUSY: [Kind.FileLocked, fsErrors.fileLocked],
}
const EXPORT_FAULTS: FaultsByCode = {
  EACCES: NO_EXPORT_ACCESS,
  EPERM: NO_EXPORT_ACCESS,
  EROFS: NO_EXPORT_ACCESS,
  ENOSPC: [Kind.ExportDiskFull, fsErrors.exportDiskFull],
}
const FAULTS: Partial<Record<WaitsFor, FaultsByCode>> = {
  [WaitsFor.Folder]: FOLDER_FAULTS,
  [WaitsFor.File]: FILE_FAULTS,
  [WaitsFor.ExportFolder]: EXPORT_FAULTS,
}

/** Of a file that lives for a moment, to find out whether a folder can be written to. */
export const PROBE_PREFIX = '.write_test_'

/** A probe costs a write, so its answer serves a whole burst of exports. */
const EXPORT_DIR_CACHE_TTL_MS = 30_000

/** `look` gives nothing when all is well, or the fault. What the system refuses is looked up by its code. */
async function check(path: string, waitsFor: WaitsFor, look: () => Promise<Fault | undefined>): Promise<Validation> {
  try {
    const fault = await lookInTurn(path, look)
    return fault ? { valid: false, error: { type: fault[0], message: fault[1], waitsFor, path } } : { valid: true }
  } catch (originalError) {
    const [type, message] = FAULTS[waitsFor]?.[errorCode(originalError) ?? ''] ?? UNKNOWN
    return { valid: false, error: { type, message, waitsFor, path, originalError } }
  }
}

/** Tells whether folders and files can be used, as an error that a person can read. No check ever fails. */
export class FileSystemValidator {
  /** The folders that the user has been told about. */
  private readonly invalidFolders = new Set<number>()
  private readonly exportDirs = new Map<string, { expiresAt: number; result: Promise<Validation> }>()

  validateWatchFolder(folderPath: string): Promise<Validation> {
    return check(folderPath, WaitsFor.Folder, async () => {
      const folder = await stat(folderPath)
      if (!folder.isDirectory()) return [Kind.FolderNotFound, fsErrors.pathNotFolder]
      if (await isDiskAway(folderPath)) return FOLDER_AWAY
      await noteDiskOf(folderPath)
      // A link that others have put in its place is not followed.
      await hold(folderPath, ({ place }) => access(place, constants.R_OK), { isGuarded: true })
    })
  }

  validateSourceFile(filePath: string): Promise<Validation> {
    return check(filePath, WaitsFor.File, async () => {
      const isLink = (await lstat(filePath)).isSymbolicLink()
      const target = await stat(filePath).catch((error: unknown) => {
        if (!isLink) throw error
      })
      if (!target) return [Kind.FileIsSymlink, fsErrors.fileSymlinkTargetMissing]
      if (!target.isFile()) return [Kind.FileNotFound, fsErrors.pathNotFile]
      await access(filePath, constants.R_OK)
      if (target.size === 0) return [Kind.FileCorrupted, fsErrors.fileCorrupted]
    })
  }

  /** Creates a missing folder, and writes into it to be sure. A fresh answer is for somebody who waits for it. */
  async validateExportDirectory(dirPath: string, isFresh = false): Promise<Validation> {
    const known = isFresh ? undefined : this.exportDirs.get(dirPath)
    if (known && known.expiresAt > Date.now()) return known.result
    const entry = { expiresAt: Number.POSITIVE_INFINITY, result: probeExportDirectory(dirPath) }
    this.exportDirs.set(dirPath, entry)
    const result = await entry.result
    entry.expiresAt = Date.now() + EXPORT_DIR_CACHE_TTL_MS
    return result
  }

  /** For whoever looks at many tasks anew: one probe then serves them all. */
  forgetExportDirectories(): void {
    this.exportDirs.clear()
  }

  async validateBeforeProcessing(task: WatchTaskBrief, config: WatchConfig): Promise<Validation> {
    const checks = [
      () => this.validateWatchFolder(config.folderPath),
      () => this.validateSourceFile(task.filePath),
      ...(config.autoExport && config.exportPath ? [() => this.validateExportDirectory(config.exportPath ?? '')] : []),
    ]
    for (const validate of checks) {
      const result = await validate()
      if (!result.valid) return result
    }
    return { valid: true }
  }

  /** Tells the window when a folder breaks, not at every look. */
  checkConfigFolder(config: WatchConfig): Promise<Validation> {
    const { id: configId, folderPath } = config
    return observeOperation({
      event: 'watch.fs-validator',
      context: { configId, folderPath },
      handler: async (operation) => {
        const result = await this.validateWatchFolder(folderPath)
        if (result.valid) {
          operation.end({ status: 'success', message: 'Watch folder validated' })
        } else {
          if (!this.invalidFolders.has(configId)) this.notifyFolderError(config, result.error)
          this.invalidFolders.add(configId)
          const extra = { error: tryGetErrorMessage(result.error.originalError ?? result.error.message) }
          operation.end({ status: 'fail', message: 'Watch folder check failed', extra })
        }
        return result
      },
    })
  }

  /** Without a word to the user, who knows. */
  noteBroken(configId: number): void {
    this.invalidFolders.add(configId)
  }

  isKnownBroken(configId: number): boolean {
    return this.invalidFolders.has(configId)
  }

  /** For whoever watches a folder again. Tells the window, if it was told of the loss, or the folder `wasLost` unnoticed. */
  noteUsable({ id: configId, folderPath }: WatchConfig, wasLost = false): void {
    const wasInvalid = this.invalidFolders.delete(configId)
    if (wasInvalid || wasLost) sendMessageToMainWindow(IpcMainSendType.WatchFolderRecovered, { configId, folderPath })
  }

  /** Answers the active ones whose folder cannot be used. */
  async checkConfigFolders(configs: readonly WatchConfig[]): Promise<number[]> {
    const failed: number[] = []
    for (const config of configs.filter(({ status }) => status === WatchConfigStatus.Active)) {
      if (!(await this.checkConfigFolder(config)).valid) failed.push(config.id)
    }
    return failed
  }

  notifyFolderError(
    { id, folderPath }: WatchConfig,
    { type, message }: Pick<FileSystemError, 'type' | 'message'>,
  ): void {
    const payload = { configId: id, folderPath, errorType: type, errorMessage: message }
    sendMessageToMainWindow(IpcMainSendType.WatchFolderError, payload)
  }
}

export const fileSystemValidator = new FileSystemValidator()

function probeExportDirectory(dirPath: string): Promise<Validation> {
  return check(dirPath, WaitsFor.ExportFolder, async () => {
    const isAway = await isDiskAway(dirPath)
    const folder = isAway ? undefined : await stat(dirPath).catch(() => createFolder(dirPath))
    if (!folder) return [Kind.ExportDirNotFound, fsErrors.exportDirCreateFailed]
    if (!folder.isDirectory()) return [Kind.ExportDirNotFound, fsErrors.exportDirNotFolder]
    await access(dirPath, constants.W_OK | constants.X_OK)
    await noteDiskOf(dirPath)
    await writeProbe(join(dirPath, `${PROBE_PREFIX}${process.pid}_${Date.now()}`), 'test')
  })
}

async function createFolder(dirPath: string) {
  try {
    await mkdir(dirPath, { recursive: true })
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({
      event: 'watch.fs-validator',
      message: 'Cannot create export directory',
      context: { dirPath },
      extra,
    })
    return undefined
  }
  OBS_LOGGER.info({ event: 'watch.fs-validator', message: 'created export directory', context: { dirPath } })
  return stat(dirPath)
}
