/*
 * Checks the paths that a page hands over and then passes the work on to the modules that do it. A
 * method with a path first asks `pathAccess` for the right that its operation needs, such as
 * reading, writing or removing. The checks mostly return the path, and that returned path is what
 * goes on to the file system or the model modules. The class keeps no state of its own: the
 * location of the models lives in `configStore`, and the manifests live in their two services. A
 * refused path makes most of these calls reject, while `exists`, `remove` and `hasNCNNFiles`
 * answer false.
 */
import { lstat, mkdir, readFile, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { isAnswering } from '@main/core/disk-turns'
import { assertDisk, noteDiskOf } from '@main/core/disks'
import { digestOfFile, pathExists, writeFileAtomic } from '@main/core/files'
import { pathAccess } from '@main/core/path-access'
import { warmupAsrModel } from '@main/engines/ml-engine/asr-warmup'
import { I18nKey } from '@shared/i18n/keys'
import type { ModelFolderState } from '@shared/models/inventory'
import { deleteModel } from '../models/folder/delete-model'
import { importWhisperModel } from '../models/folder/import-model'
import { readModelFolder } from '../models/folder/inventory'
import { checkLegacyNCNNModels, cleanupLegacyModels, hasNCNNFiles } from '../models/folder/legacy-models'
import { rescanModelFolder } from '../models/folder/lock-file'
import { removeModelEntry } from '../models/folder/model-entry'
import { isModelFolderMissing } from '../models/folder/model-location'
import { moveFolderFilesToNewLocation } from '../models/folder/move-folder'
import { readUnfinishedDownloads } from '../models/folder/unfinished'
import {
  type ModelManifestService,
  realtimeModelManifestService,
  whisperModelManifestService,
} from '../models/manifests/manifest-service'
import { modelUse } from '../models/model-use'
import { selectFiles, selectSavePath } from './file-dialogs'
import { getFileContentFingerprint } from './fingerprint'
import { moveFile } from './move-file'
import { type ScanOptions, scanFolder } from './scan-folder'

/** The models may be on a disk that hangs. */
async function assertReadableFolder(folder: string): Promise<string> {
  // The disk is asked before anything else. If it does not answer, the caller gets the translation
  // key for a missing model folder, and no reading of the folder begins.
  if (!(await isAnswering(folder))) throw new Error(I18nKey.warning.modelFolderMissing)
  return pathAccess.assertReadable(folder)
}

/** A page's way to files and models. Every path passes the path module; main code calls the modules behind this. */
export class FileAction {
  /**
   * These fields are the imported functions themselves, so a call goes straight to them and
   * nothing is checked or added here.
   */
  readonly selectFiles = selectFiles
  readonly save = selectSavePath
  readonly warmupAsrModel = warmupAsrModel

  /** A path that the page may not see does not exist, nor does one on a disk that hangs. */
  async exists(path: string): Promise<boolean> {
    // The order matters, because `&&` stops at the first false: nothing is looked up on a disk
    // that does not answer. A hidden path gives the same false as an absent one.
    return (await isAnswering(path)) && pathAccess.canSee(path) && pathExists(path)
  }

  async existsBatch(paths: string[]): Promise<Record<string, boolean>> {
    // The checks run side by side, and the answers are keyed by the paths as given. A path that is
    // listed twice ends as one entry, and an empty list gives an empty object.
    return Object.fromEntries(await Promise.all(paths.map(async (path) => [path, await this.exists(path)])))
  }

  /** Answers whether this call removed it. */
  async remove(path: string): Promise<boolean> {
    try {
      // `lstat` throws when there is nothing at the path, which turns into false below. It looks
      // at a link itself, not at its target, so a dangling link still counts as something to
      // remove.
      const allowed = pathAccess.assertRemovable(path)
      await lstat(allowed)
      // The `await` is needed: without it a failed removal would reject the caller's promise
      // instead of reaching the `catch`.
      return await removeModelEntry(allowed)
    } catch {
      // A refused path, a missing entry and a failed removal all end here, so the caller cannot
      // tell them apart.
      return false
    }
  }

  async mkdir(path: string): Promise<void> {
    // With `recursive`, missing parents are made too, and a folder that already exists is no
    // error.
    await mkdir(pathAccess.assertUsableFolder(path), { recursive: true })
  }

  async readText(path: string): Promise<string> {
    return readFile(pathAccess.assertReadable(path), 'utf8')
  }

  async writeTextFile(path: string, text: string): Promise<void> {
    const target = pathAccess.assertWritable(path)
    // The disk is checked before the write and noted after it. A write that fails throws first, so
    // it leaves no note.
    await assertDisk(target)
    await writeFileAtomic(target, text)
    await noteDiskOf(dirname(target))
  }

  async saveBufferFile(path: string, bytes: Uint8Array | ArrayBuffer): Promise<void> {
    // An `ArrayBuffer` gets a view on the same memory, without a copy. A `Uint8Array` goes on as
    // it is, since it may cover just a part of its buffer.
    await writeFileAtomic(pathAccess.assertWritable(path), bytes instanceof ArrayBuffer ? new Uint8Array(bytes) : bytes)
  }

  async getFileSize(path: string): Promise<number> {
    return (await stat(pathAccess.assertVisible(path))).size
  }

  async moveFile(oldPath: string, newPath: string): Promise<void> {
    // A move takes the file away from its old place, so the source needs the right to be removed.
    // Both checks run before the move, so a refused target leaves the source where it was.
    await moveFile(pathAccess.assertRemovable(oldPath), pathAccess.assertWritable(newPath))
  }

  join(...parts: string[]): string {
    // This only combines text and touches no disk, so there is no check here. The result is
    // checked when it is given to a method that uses it.
    return join(...parts)
  }

  joinCssFile(reference: string): string {
    // `join` does not restart at a leading slash, so `/assets/a.css` still ends up below
    // `renderer`.
    return join(CONFIG.dirs.appPath, 'renderer', reference)
  }

  basename(path: string): string {
    return basename(path)
  }

  async hashFile(path: string, algorithm = 'md5'): Promise<string> {
    return digestOfFile(pathAccess.assertReadable(path), algorithm)
  }

  async compare(onePath: string, otherPath: string): Promise<boolean> {
    // Both digests must come from the same algorithm to be comparable, so both calls rely on the
    // default of `hashFile`. If either file cannot be read, the comparison rejects instead of
    // answering false.
    const [one, other] = await Promise.all([this.hashFile(onePath), this.hashFile(otherPath)])
    return one === other
  }

  /**
   * Equal fingerprints do not prove equal content. At most 8192 bytes are read from each end: of a
   * file of 20000 bytes, bytes 8192 to 11807 go unseen, so a change there that keeps the size
   * gives the same result. Up to 16384 bytes the whole file is covered.
   */
  async getFileContentFingerprint(path: string): Promise<string> {
    return getFileContentFingerprint(pathAccess.assertReadable(path))
  }

  /**
   * There are two ways to fail: a refused folder rejects, while an error during the scan comes
   * back as a result of type `error`.
   */
  async scanFolder(folder: string, options?: ScanOptions) {
    return scanFolder(pathAccess.assertReadable(folder), options)
  }

  getWhisperModelManifest() {
    return whisperModelManifestService.getManifest()
  }

  getRealtimeModelManifest() {
    return realtimeModelManifestService.getManifest()
  }

  getCachedWhisperModelManifest() {
    return whisperModelManifestService.getCachedManifestOrDefault()
  }

  getCachedRealtimeModelManifest() {
    return realtimeModelManifestService.getCachedManifestOrDefault()
  }

  /** `reason` is for the reader of the request log. */
  async refreshModelManifests({ force }: { force?: boolean; reason?: string } = {}) {
    const refresh = async (service: ModelManifestService) =>
      (await (force ? service.forceRefresh() : service.refreshIfStale())) ? 'refreshed' : 'skipped'
    // Both services refresh at the same time, and each reports for itself. If one of them rejects,
    // the whole call rejects, and the outcome of the other is not returned.
    const [whisper, realtime] = await Promise.all([
      refresh(whisperModelManifestService),
      refresh(realtimeModelManifestService),
    ])
    return { whisper, realtime }
  }

  async readModelFolder(givenFolder: string): Promise<ModelFolderState> {
    const folder = await assertReadableFolder(givenFolder)
    const [inventory, isMissing, unfinished] = await Promise.all([
      readModelFolder(folder),
      isModelFolderMissing(folder),
      readUnfinishedDownloads(folder),
    ])
    // The two added fields come after the spread, so they win over fields of the same name in the
    // inventory.
    return { ...inventory, isMissing, unfinished }
  }

  async rescanModelFolder(folder: string) {
    return rescanModelFolder(pathAccess.assertUsableFolder(folder))
  }

  async importWhisperModel(sourcePath: string, folder: string) {
    return importWhisperModel(pathAccess.assertReadable(sourcePath), pathAccess.assertUsableFolder(folder))
  }

  /** The new folder becomes the setting as soon as it holds every model. Refused while any model is in use. */
  async moveFolderFilesToNewLocation(oldFolder: string, newFolder: string): Promise<void> {
    // Both folders are checked before the first file moves, so a refused new folder cannot leave
    // the models half moved.
    const [from, to] = [pathAccess.assertUsableFolder(oldFolder), pathAccess.assertUsableFolder(newFolder)]
    // The setting is changed in a callback, which leaves the moment to the move itself. It stores
    // the checked path, not the text that the page sent.
    await moveFolderFilesToNewLocation(from, to, () => configStore.setModelSaveLocation(to))
  }

  /** Takes the id of a model of any family. Refused while that model is in use. */
  deleteModel(model: string): Promise<void> {
    // The folder comes from the setting and not from the caller, so a page chooses just the model.
    return deleteModel(configStore.getModelSaveLocation(), model)
  }

  /** Without an id: whether any model is. A model that is being downloaded counts. */
  isModelInUse(model?: string): boolean {
    return modelUse.isInUse(model)
  }

  async checkLegacyNCNNModels(folder: string): Promise<boolean> {
    return checkLegacyNCNNModels(await assertReadableFolder(folder))
  }

  async hasNCNNFiles(folder: string): Promise<boolean> {
    // An unreadable folder answers false here, whereas `checkLegacyNCNNModels` rejects for it.
    return pathAccess.canRead(folder) && hasNCNNFiles(folder)
  }

  /** It deletes, so a folder that the user merely picked once is not enough. */
  async cleanupLegacyModels(folder: string): Promise<void> {
    await cleanupLegacyModels(pathAccess.assertWritable(folder))
  }
}

export const fileAction = new FileAction()
