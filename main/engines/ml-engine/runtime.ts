/*
 * Locates on disk what an engine process needs: the binary, the sherpa-onnx shared library and the
 * model folders. A runtime folder named in QM_SHERPA_RUNTIME_DIR takes precedence over the one
 * installed under the binary directory. ensureSherpaOnnxRuntimeEnv writes its choice back to the
 * environment it is given, so a later library lookup in that environment starts from the same
 * folder.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { getMlEngineAsrModelConfig, getMlEngineAsrModelDirNames } from '@shared/models/ml-engine-models'
import type { Platform } from '@shared/types/config'

const SHERPA_LIBRARY_NAMES: Record<Platform, string> = {
  darwin: 'libsherpa-onnx-c-api.dylib',
  linux: 'libsherpa-onnx-c-api.so',
  win32: 'sherpa-onnx-c-api.dll',
}

const installedRuntimeDir = () => join(CONFIG.dirs.binDir, 'sherpa-onnx-capi')

export const getBinPath = () => CONFIG.libs.mlEngineBin

export function findSherpaCApiLibPath(platform = CONFIG.platform, env = process.env): string | undefined {
  // Tried in order: a folder from the environment that lacks the library falls through to the
  // installed one.
  return [env.QM_SHERPA_RUNTIME_DIR?.trim(), installedRuntimeDir()]
    .flatMap((folder) => (folder ? [join(folder, SHERPA_LIBRARY_NAMES[platform])] : []))
    .find((path) => existsSync(path))
}

/** Names the runtime's folder in our own environment, which every engine process inherits. Empty when there is none. */
export function ensureSherpaOnnxRuntimeEnv(platform = CONFIG.platform, env = process.env): string {
  let folder = env.QM_SHERPA_RUNTIME_DIR?.trim()
  if (!folder) {
    folder = installedRuntimeDir()
    if (!existsSync(folder)) return ''
    env.QM_SHERPA_RUNTIME_DIR = folder
  }
  // Empty PATH entries are dropped, and the membership test keeps repeated calls from adding the
  // folder again: "A;;B" becomes "folder;A;B" once.
  const searched = (env.PATH ?? '').split(';').filter(Boolean)
  if (platform === 'win32' && !searched.includes(folder)) env.PATH = [folder, ...searched].join(';')
  return folder
}

/** The folder of a recognition model: the first of its names that exists, else the one that a download would make. */
export function getModelDir(model: string, modelLocation = configStore.getModelSaveLocation()): string {
  const config = getMlEngineAsrModelConfig(model)
  if (!config) return join(modelLocation, model)
  const folders = getMlEngineAsrModelDirNames(config).map((name) => join(modelLocation, name))
  return folders.find((folder) => existsSync(folder)) ?? join(modelLocation, config.appDirName)
}

export const getAuxiliaryModelPath = (folderName: string, fileName: string) =>
  join(configStore.getModelSaveLocation(), folderName, fileName)

export const getDefaultAsrProvider = () => 'cpu'
