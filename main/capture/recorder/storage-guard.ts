/*
 * Checks the folders of a recording by using them: each is created if missing, written to, and
 * measured for free space. The service runs the folder checks first, the target before the
 * temporary folder, and asks for space only when both pass. It answers with a result object, which
 * assertUsable turns into an exception for callers that just want to stop. The action wraps the
 * same check for pages: it first makes sure that the disk responds, then validates the input, and
 * turns exceptions from both the input check and the service into refusals.
 */
import { access, constants, mkdir, stat, statfs } from 'node:fs/promises'
import { join } from 'node:path'
import { isAnswering } from '@main/core/disk-turns'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { writeProbe } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { RecordingMode } from '@shared/types/enums'
import type { RecordingStorageResult, SaveInfo } from '@shared/types/recording'
import { temporaryFolderOf, USER_DATA_FOLDER } from '../recovery/recovery-folders'
import { checkSaveInfo } from './save-info'

export const AUDIO_REQUIRED_BYTES = 256 * 2 ** 20
export const VIDEO_REQUIRED_BYTES = 2 ** 30

type Refusal = Extract<RecordingStorageResult, { valid: false }>

const { errors } = I18nKey.recording
const ROLE_KEYS = {
  target: { notFolder: errors.saveDirectoryNotFolder, notWritable: errors.saveDirectoryNoPermission },
  recovery: { notFolder: errors.recoveryDirectoryNotFolder, notWritable: errors.recoveryDirectoryNoPermission },
}

/** Makes the folder if it is missing, and tries it out with a file. Answers what is wrong, if anything is. */
async function findFault(path: string, role: 'target' | 'recovery'): Promise<Refusal | undefined> {
  const { notFolder, notWritable } = ROLE_KEYS[role]
  const refuse = (reason: Refusal['reason'], messageKey: string): Refusal => ({
    valid: false,
    reason,
    messageKey,
    path,
  })
  try {
    // Asked before mkdir, which could otherwise create the path of a missing drive on the disk
    // beneath it.
    if (await isDiskAway(path)) return refuse(`${role}_not_writable`, I18nKey.error.diskMissing)
    const status = await stat(path).catch(async (error) => {
      // Only a missing folder is created. Any other error goes to the outer catch and is refused
      // as not writable.
      if (errorCode(error) !== 'ENOENT') throw error
      await mkdir(path, { recursive: true })
      return stat(path)
    })
    if (!status.isDirectory()) return refuse(`${role}_not_directory`, notFolder)
    await access(path, constants.W_OK | constants.X_OK)
    // Permission bits do not prove that a write succeeds, for instance on a full disk. Process id
    // and time keep the names of two probes apart.
    await writeProbe(join(path, `.quillmere-write-probe-${process.pid}-${Date.now()}`), 'ok')
    await noteDiskOf(path)
    return undefined
  } catch (error) {
    // A disk without room for two letters is full, which the user mends in another way than a locked folder.
    if (errorCode(error) === 'ENOSPC') return refuse('disk_space_insufficient', errors.storageFull)
    return refuse(`${role}_not_writable`, notWritable)
  }
}

async function checkSpace(folders: Iterable<string>, requiredBytes: number): Promise<RecordingStorageResult> {
  try {
    for (const path of folders) {
      // bavail counts the blocks open to ordinary users. With 50,000 blocks of 4,096 bytes,
      // 204,800,000 bytes are free, less than the 268,435,456 for audio, so this folder is refused
      // and later ones are not measured.
      const { bavail, bsize } = await statfs(path)
      const availableBytes = bavail * bsize
      if (availableBytes >= requiredBytes) continue
      const messageKey = errors.storageFull
      return { valid: false, reason: 'disk_space_insufficient', messageKey, path, availableBytes, requiredBytes }
    }
    return { valid: true, requiredBytes }
  } catch {
    // Not knowing the free space is no reason to refuse: both folders have just taken a test file.
    return { valid: true, requiredBytes, spaceCheckSkipped: true }
  }
}

/** Tells before a recording begins whether its folders can take it. */
export class RecordingStorageGuardService {
  constructor(private readonly userData = USER_DATA_FOLDER) {}

  async validate(saveInfo: SaveInfo): Promise<RecordingStorageResult> {
    if (!saveInfo.isSave) return { valid: true }
    const { saveLocation, recordingMode } = saveInfo
    const temporaryFolder = temporaryFolderOf(this.userData, saveInfo)
    // The temporary folder is neither created nor tried when the target already has a fault.
    const fault = (await findFault(saveLocation, 'target')) ?? (await findFault(temporaryFolder, 'recovery'))
    const requiredBytes = recordingMode === RecordingMode.Video ? VIDEO_REQUIRED_BYTES : AUDIO_REQUIRED_BYTES
    // The set measures a folder once when both roles share it.
    return fault ?? checkSpace(new Set([saveLocation, temporaryFolder]), requiredBytes)
  }

  /** Throws the translation key of what stands in the way. */
  async assertUsable(saveInfo: SaveInfo): Promise<void> {
    const result = await this.validate(saveInfo)
    if (!result.valid) throw new Error(result.messageKey)
  }
}

export const recordingStorageGuardService = new RecordingStorageGuardService()

/** The check as pages reach it. It creates missing folders, so it answers only for those that they may use. */
export class RecordingStorageAction {
  async validate(given: SaveInfo): Promise<RecordingStorageResult> {
    // Data from a page may lack the declared shape, even be null. This text also goes back as the
    // path in the refusals made here.
    const path = String(given?.saveLocation ?? '')
    // Else this whole process would stand still with a disk that hangs.
    if (!(await isAnswering(path))) {
      return { valid: false, reason: 'target_not_writable', messageKey: I18nKey.error.diskMissing, path }
    }
    let saveInfo: SaveInfo
    try {
      // What this throws carries a translation key as its message, so the message can serve as
      // messageKey.
      saveInfo = checkSaveInfo(given)
    } catch (error) {
      return { valid: false, reason: 'target_not_writable', messageKey: tryGetErrorMessage(error), path }
    }
    try {
      // Faults of the folders come back as results, not exceptions. What is caught here went wrong
      // around them, such as while working out the temporary folder.
      return await recordingStorageGuardService.validate(saveInfo)
    } catch (error) {
      OBS_LOGGER.error({
        event: 'recording-storage.validate.failed',
        message: 'Failed to validate recording storage',
        context: { saveLocation: path, isSave: saveInfo.isSave },
        extra: { error: tryGetErrorMessage(error) },
      })
      return { valid: false, reason: 'unknown', messageKey: I18nKey.error.somethingWentWrong, path }
    }
  }
}

export const recordingStorageAction = new RecordingStorageAction()
