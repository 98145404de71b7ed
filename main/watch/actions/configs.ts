import { inTransaction } from '@main/core/database/db'
import { isInside } from '@main/core/files'
import { pathAccess } from '@main/core/path-access'
import { checkConflict } from '@main/watch/checks/path-conflict'
import { stopTasks } from '@main/watch/runs/held-tasks'
import { dropTaskAudio } from '@main/watch/runs/source-audio'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchService } from '@main/watch/watch.service'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { WatchConfigPauseReason, WatchConfigStatus } from '@shared/types/record-status'
import {
  MOST_WATCH_CONFIGS,
  type NewWatchConfig,
  type ScannedFile,
  type WatchConfig,
  type WatchConfigChange,
} from '@shared/types/watch'

const { Active, Paused } = WatchConfigStatus

/** Named one by one: a page may set nothing else. */
function checkedSettings(asked: Partial<NewWatchConfig>) {
  return {
    name: asked.name,
    recursive: asked.recursive,
    recursiveIncludeHidden: asked.recursiveIncludeHidden,
    autoExport: asked.autoExport,
    exportFormat: asked.exportFormat,
    deleteSourceFile: asked.deleteSourceFile,
    systemNotification: asked.systemNotification,
    exportPath: asked.exportPath && pathAccess.assertUsableFolder(asked.exportPath),
    whisperParams: asked.whisperParams && normalizeFileEngineParamsForStorage(asked.whisperParams),
  }
}

export function readConfig(id: number): WatchConfig {
  const config = watchConfigDb.findById(id)
  if (!config || config.deleted) throw new Error(I18nKey.watch.configNotFound)
  return config
}

/** Two folders must never take in, and delete, the same files. */
function refuseConflict(folderPath: string, recursive: boolean, ownId?: number): void {
  const conflict = checkConflict(folderPath, recursive, ownId)
  if (conflict.hasConflict) throw new Error(conflict.message)
}

export function removeForGood(configId: number): void {
  for (const { id, wavFilePath } of watchTaskDb.findAllBrief({ watchConfigId: configId })) {
    if (wavFilePath) void dropTaskAudio(id)
  }
  const removed = watchConfigDb.findById(configId)
  inTransaction(() => {
    watchTaskDb.hardDeleteByConfigId(configId)
    watchConfigDb.hardDelete(configId)
    // Nobody else may know the old recordings of a folder that was a part of this one.
    for (const other of watchConfigDb.findAll()) {
      if (removed && isInside(removed.folderPath, other.folderPath)) watchConfigDb.noteUndecided(other, true)
    }
  })
}

/** Watches a new folder. Without a list, the files that it holds already wait until the user is asked about them. */
export async function createConfig(asked: NewWatchConfig): Promise<WatchConfig> {
  if (watchConfigDb.count() >= MOST_WATCH_CONFIGS) throw new Error(I18nKey.watch.tooManyConfigs)
  const folderPath = pathAccess.assertUsableFolder(asked.folderPath)
  const settings = checkedSettings(asked)
  refuseConflict(folderPath, asked.recursive ?? false)
  const removed = watchConfigDb.findByFolderPath(folderPath)
  if (removed) removeForGood(removed.id)

  const { name, spaceId, selectedFilePaths = [], allScannedFiles = [] } = asked
  const whisperParams = settings.whisperParams ?? asked.whisperParams
  const exportFormat = settings.exportFormat ?? CaptionFormat.Markdown
  const config = watchConfigDb.create({ ...settings, name, folderPath, spaceId, exportFormat, whisperParams })
  const selection = allScannedFiles.length > 0 ? { selectedFilePaths, allScannedFiles } : undefined
  const started = await watchService.addWatcher(config, selection)
  if (started.valid) return config
  removeForGood(config.id)
  throw new Error(started.error.message)
}

/** A change of what counts as the folder's content starts its watcher anew. */
export async function updateConfig({ id, ...asked }: WatchConfigChange): Promise<WatchConfig> {
  const before = readConfig(id)
  if (asked.recursive && !before.recursive) refuseConflict(before.folderPath, true, id)
  const config = watchConfigDb.update(id, { ...checkedSettings(asked), status: asked.status })
  if (!config) throw new Error(I18nKey.watch.configNotFound)
  const isSameScope =
    before.status === config.status &&
    before.recursive === config.recursive &&
    before.recursiveIncludeHidden === config.recursiveIncludeHidden
  if (config.status === Active && !isSameScope) await watchService.resumeWatcher(config)
  else void watchService.lookAfter(config)
  return readConfig(id)
}

/** Only the discovery of new files stops, unless the tasks are to wait too until the folder is resumed. */
export async function pauseConfig(id: number, withTasks: boolean): Promise<WatchConfig | undefined> {
  const { User, UserWithTasks } = WatchConfigPauseReason
  watchConfigDb.updateStatus(id, Paused, withTasks ? UserWithTasks : User)
  await watchService.pauseWatcher(id)
  if (withTasks) await stopTasks(id)
  return watchConfigDb.findById(id)
}

/** The window has asked about new files before. Whatever came since then is taken in. */
export async function resumeConfig(id: number, selected: unknown, scanned: unknown): Promise<WatchConfig> {
  readConfig(id)
  const config = watchConfigDb.updateStatus(id, Active, null) as WatchConfig
  const started = await watchService.resumeWatcher(config, {
    selectedFilePaths: asList<string>(selected),
    allScannedFiles: asList<ScannedFile>(scanned),
  })
  if (!started.valid) throw new Error(started.error.message)
  return readConfig(id)
}

export async function processExistingFiles(id: number, selected: unknown, scanned: unknown): Promise<void> {
  const started = await watchService.addWatcher(readConfig(id), {
    selectedFilePaths: asList<string>(selected),
    allScannedFiles: asList<ScannedFile>(scanned),
  })
  if (!started.valid) throw new Error(started.error.message)
}

/** Pauses the active folders that cannot be used any more, and answers them. */
export async function pauseUnhealthyConfigs(spaceId?: number): Promise<number[]> {
  const configs = spaceId === undefined ? watchConfigDb.findAllActive() : watchConfigDb.findActiveBySpaceId(spaceId)
  const paused: number[] = []
  for (const config of configs) if (await watchService.pauseIfBroken(config)) paused.push(config.id)
  return paused
}

const asList = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : [])
