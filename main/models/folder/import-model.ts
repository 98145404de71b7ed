import { access, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { openFile } from '@main/core/open-folder'
import { realLocation } from '@main/core/real-location'
import { removeFile } from '@main/core/remove'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import type { ModelSource } from '@shared/models/locations'
import type { ModelManifestEntry } from '@shared/models/manifest'
import { WhisperFileNameMapToModel, WhisperModelData } from '@shared/models/whisper-models'
import type { WhisperModel } from '@shared/types/enums'
import type { ActionResult } from '@shared/types/ipc'
import { whisperModelManifestService } from '../manifests/manifest-service'
import { modelUse } from '../model-use'
import { checkedCopy } from './checked-copy'
import { lockItemOf, updateModelLockItem } from './lock-file'
import { assertModelFolder } from './model-location'
import { isWholeWhisperModel } from './whole-model'

const texts = I18nKey.download.import
const MANUAL_SOURCE: ModelSource = { kind: 'custom', url: 'manual-import' }

export interface ImportedModel {
  success: true
  model: WhisperModel
  appFileName: string
  /** A translation key, whose text has a place for the model's name. */
  message: string
}

export function resolveWhisperModelByAppFileName(name: string): WhisperModel | undefined {
  return WhisperFileNameMapToModel[name]
}

/** May ask the model server. Publishers give several models one name, and then the size tells which it is. */
export async function findWhisperManifestItemByFileName(
  name: string,
  sizeBytes = 0,
): Promise<ModelManifestEntry | undefined> {
  const { models } = await whisperModelManifestService.getManifest()
  const distance = (entry: ModelManifestEntry) => Math.abs((entry.sizeBytes ?? 0) - sizeBytes)
  return models
    .filter(({ appFileName, downloadFileName }) => name === appFileName || name === downloadFileName)
    .sort((a, b) => distance(a) - distance(b))[0]
}

/** A model is recognised by the name that it has in the model folder, or by the one its publisher gave it. */
async function resolveWhisperImportTarget(path: string): Promise<{ model?: WhisperModel; source?: ModelSource }> {
  const name = basename(path)
  const model = resolveWhisperModelByAppFileName(name)
  if (model) return { model }
  const entry = await findWhisperManifestItemByFileName(name, (await stat(path)).size)
  return { model: resolveWhisperModelByAppFileName(entry?.appFileName ?? ''), source: entry?.sources[0] }
}

/** A page that a browser saved under the model's name, or half of its file, would take the place of the download. */
async function isUsable(path: string): Promise<boolean> {
  const file = await openFile(path)
  return isWholeWhisperModel(file).finally(() => file.close())
}

/** Moves a whisper model's file into the model folder. One that lies there already, under another name, is copied. */
export async function importWhisperModel(sourcePath: string, folder: string): Promise<ActionResult<ImportedModel>> {
  const log = { event: 'file.import-whisper-model' }
  try {
    await access(sourcePath)
    await assertModelFolder(folder)
    const { model, source = MANUAL_SOURCE } = await resolveWhisperImportTarget(sourcePath)
    if (!model) return { type: 'error', message: texts.unknownFile }
    if (!(await isUsable(sourcePath))) return { type: 'error', message: texts.notAModel }
    const { fileName: appFileName } = WhisperModelData[model]
    const target = join(folder, appFileName)
    if (await pathExists(target)) return { type: 'error', message: texts.alreadyThere }

    const isMove = realLocation(dirname(sourcePath)) !== realLocation(folder)
    await modelUse.during(model, async () => {
      await checkedCopy(sourcePath, target, { mayShareBytes: isMove })
      await updateModelLockItem(folder, lockItemOf(model, source))
      if (!isMove) return
      // The model has arrived, also when its source lies on a disk that cannot be written.
      await removeFile(sourcePath).catch((error) =>
        OBS_LOGGER.warn({ ...log, message: 'The imported file stays where it was', extra: { error: String(error) } }),
      )
    })
    return { type: 'success', value: { success: true, model, appFileName, message: texts.done } }
  } catch (thrown) {
    const error = tryGetErrorMessage(thrown)
    OBS_LOGGER.error({ ...log, message: 'Failed to import Whisper model', extra: { error, sourcePath, folder } })
    return { type: 'error', message: isDiskFull(thrown) ? I18nKey.download.errors.insufficientSpace : error }
  }
}
