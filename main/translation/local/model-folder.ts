/*
 * Looks after the translation models on disk: it makes their folder, lists what is usable there,
 * and removes weights or damaged files. The setting onnxModelPath ties the steps together:
 * initModelPath writes it, and readModelFolder and deleteModel look there. Models lie two levels
 * down, as owner/name, with the small common files directly inside and the weights in a folder of
 * their own. Removals go through removeDownloads, which also takes what unfinished downloads left.
 */
import { mkdir, readdir } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { readText } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { assertModelFolder, insideModelPlace } from '@main/models/folder/model-location'
import { modelUse } from '@main/models/model-use'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import {
  ONNX_FOLDER_NAME,
  OpusMTCommonFiles,
  OpusMTFileName,
  OpusMTModelData,
  OpusMTType,
  type OpusMtModelInfo,
  toModelKey,
} from '@shared/translation/opus-mt'
import { parseRecord } from '@shared/utils/parse-record'

export interface FolderNode {
  name: string
  path: string
  /** Of folders only. */
  children?: FolderNode[]
}

/**
 * Names expected directly in a model's folder. The weights one level deeper are checked by
 * typesIn.
 */
const REQUIRED_NAMES = [...Object.values(OpusMTCommonFiles), ONNX_FOLDER_NAME]
/** What an unfinished download leaves beside its target. */
const LEFTOVERS = ['', '.part', '.part.json']

/** Makes the folder of the translation models. It lies in the configured model location, wherever a page points. */
export async function initModelPath(modelPath: string): Promise<void> {
  // A failure is logged and goes no further, so the caller's promise resolves either way.
  try {
    const location = configStore.getModelSaveLocation()
    // Both sides are resolved first, so a trailing slash or a dot segment makes no difference. The
    // argument serves for this comparison alone; the folder is built from the configured location.
    if (resolve(modelPath) !== resolve(location)) throw new Error('This is not the configured model location')
    const folder = join(location, ONNX_FOLDER_NAME)
    configStore.setValue('onnxModelPath', folder)
    await assertModelFolder()
    await mkdir(folder, { recursive: true })
  } catch (error) {
    OBS_LOGGER.error({
      event: 'translation.init-model-path-failed',
      message: 'init model path failed',
      context: { errMsg: tryGetErrorMessage(error) },
      extra: { error: serializeErrorForLog(error) },
    })
  }
}

/** Links are listed, not followed. */
export async function readFolderTree(folder: string): Promise<FolderNode[]> {
  const entries = await readdir(folder, { withFileTypes: true })
  return Promise.all(
    entries.map(async (entry) => {
      // A directory entry describes the link itself and not its target, so a link gets no children
      // and a circle of links cannot make this run forever.
      const node = { name: entry.name, path: join(folder, entry.name) }
      return entry.isDirectory() ? { ...node, children: await readFolderTree(node.path) } : node
    }),
  )
}

/** The models that are whole, each with its type. */
export async function readModelFolder(): Promise<OpusMtModelInfo[]> {
  const modelPath = configStore.getValue('onnxModelPath')
  if (!modelPath || !(await pathExists(modelPath))) return []
  return observeOperation({
    event: 'translation.read-model-folder',
    context: { modelPath },
    handler: async (collector) => {
      const owners = await readFolderTree(modelPath)
      // A folder b inside a folder a becomes the model a/b. Plain files at the top have no
      // children and add nothing.
      const found = owners.flatMap((owner) =>
        (owner.children ?? []).map(({ name, children }) => ({ model: `${owner.name}/${name}`, files: children ?? [] })),
      )
      const known = found.filter(({ model }) => OpusMTModelData.has(model))
      const invalidModels = found.filter((one) => !known.includes(one)).map(({ model }) => model)
      // Looks at catalogue models alone; the others are already in invalidModels. Both lists are
      // reported, and neither makes the scan fail.
      const invalidStructures = known.flatMap(({ model, files }) => {
        const missing = REQUIRED_NAMES.filter((required) => !files.some(({ name }) => name === required))
        return missing.length > 0 ? [{ model, missing }] : []
      })
      if (invalidModels.length > 0 || invalidStructures.length > 0) {
        collector.addMessage('invalid models detected')
        collector.addExtra({ invalidModels, invalidStructures })
      }
      // One entry for each complete type: a model with two sets of weights appears twice, and one
      // without a full set not at all.
      const models = known
        .filter(({ model }) => !invalidStructures.some((invalid) => invalid.model === model))
        .flatMap(({ model, files }) => typesIn(files).map((type) => ({ model, type })))
      collector.end({
        status: 'success',
        message: 'Model folder scan completed',
        context: { modelCount: models.length },
      })
      return models
    },
  })
}

/**
 * Compares names, not contents. A weight file that was cut short still counts as there, and shows
 * itself when the model is loaded.
 */
function typesIn(files: FolderNode[]): OpusMTType[] {
  const weights = files.find(({ name }) => name === ONNX_FOLDER_NAME)?.children?.map(({ name }) => name) ?? []
  return Object.values(OpusMTType).filter((type) =>
    Object.values(OpusMTFileName[type]).every((file) => weights.includes(file)),
  )
}

/** Takes the weights of one type. The small files go with the last type: a damaged one would outlive every download. */
export async function deleteModel({ model, type }: OpusMtModelInfo): Promise<void> {
  const folder = configStore.getValue('onnxModelPath')
  // The model name becomes part of a path below, so it must be in the catalogue first: '../../bin'
  // ends here. Object.hasOwn keeps inherited names such as toString from passing as a type.
  if (!folder || !OpusMTModelData.has(model) || !Object.hasOwn(OpusMTFileName, type)) {
    throw new Error(`Unknown translation model: ${model} ${type}`)
  }
  // Stands before the first removal, so a refusal leaves the files whole.
  modelUse.assertIdle(toModelKey({ model, type }))
  await assertModelFolder()
  const weights = join(folder, model, ONNX_FOLDER_NAME)
  await removeDownloads(weights, Object.values(OpusMTFileName[type]))
  // Anything still there, such as the weights of the other type, keeps the common files. A weights
  // folder that cannot be read counts as empty, and the common files go.
  if ((await readdir(weights).catch(() => [])).length > 0) return
  await removeDownloads(join(folder, model), Object.values(OpusMTCommonFiles))
}

async function removeDownloads(folder: string, names: string[]): Promise<void> {
  if (!(await pathExists(folder))) return
  await insideModelPlace(folder, async (place) => {
    // For a file x this takes x, x.part and x.part.json.
    for (const name of names) for (const ending of LEFTOVERS) await removeFile(join(place, name + ending))
  })
}

/** After a failed load: what is missing then can be downloaded again, what is damaged could not. */
export async function dropDamagedFiles(modelDir: string): Promise<void> {
  for (const name of Object.values(OpusMTCommonFiles)) {
    const path = join(modelDir, name)
    const text = await readText(path).catch(() => undefined)
    // A file that could not be read is skipped, as nothing shows it to be damaged. The comparison
    // is with undefined, so an empty file still goes to parseRecord.
    if (text === undefined || parseRecord(text)) continue
    await removeDownloads(modelDir, [name])
    OBS_LOGGER.warn({
      event: 'translation.damaged-file',
      message: 'A damaged model file was removed',
      context: { path },
    })
  }
}
