import type { ModelManifest, ModelManifestEntry } from '@shared/models/manifest'
import { isRecord } from '@shared/utils/is-record'

export type ManifestFamily = 'whisper' | 'realtime'

const REQUIRED_TEXTS = ['id', 'title', 'engine', 'downloadFileName', 'status']
const FILE_NAME_FIELDS = ['downloadFileName', 'appFileName', 'appDirName']

/** These names are joined to the model folder, so none may lead out of it. */
const isPlainName = (name: unknown) => typeof name === 'string' && /^[^./\\:\0][^/\\:\0]*$/.test(name)

function validateModelItem(entry: unknown, family: ManifestFamily): boolean {
  return (
    isRecord(entry) &&
    REQUIRED_TEXTS.every((field) => typeof entry[field] === 'string') &&
    FILE_NAME_FIELDS.every((field) => entry[field] === undefined || isPlainName(entry[field])) &&
    (family !== 'whisper' || entry.appFileName !== undefined) &&
    Array.isArray(entry.sources)
  )
}

/** One bad entry spoils the whole manifest. */
export function validateManifest(manifest: unknown, family: ManifestFamily): manifest is ModelManifest {
  return (
    isRecord(manifest) &&
    typeof manifest.version === 'string' &&
    typeof manifest.updatedAt === 'string' &&
    Array.isArray(manifest.models) &&
    manifest.models.every((entry) => validateModelItem(entry, family))
  )
}

/** Remote fields win. Built-in entries keep their places and cannot be removed; new entries follow them. */
export function mergeManifest(
  builtIn: ModelManifest,
  remote: ModelManifest | undefined,
  family: ManifestFamily,
): ModelManifest {
  if (!remote) return builtIn
  const modelKey = ({ id, platform }: ModelManifestEntry) =>
    family === 'realtime' && platform ? `${id}:${platform}` : id
  const entries = new Map(builtIn.models.map((entry) => [modelKey(entry), entry]))

  for (const entry of remote.models) {
    // Several whisper models are published as "ggml-model.bin", so the name in the model folder is asked first.
    const namesake =
      (family === 'whisper' ? builtIn.models.find((own) => own.appFileName === entry.appFileName) : undefined) ??
      builtIn.models.find((own) => own.downloadFileName === entry.downloadFileName)
    const key = entries.has(modelKey(entry)) ? modelKey(entry) : modelKey(namesake ?? entry)
    entries.set(key, { ...entries.get(key), ...entry })
  }
  return {
    version: remote.version || builtIn.version,
    updatedAt: remote.updatedAt || builtIn.updatedAt,
    models: [...entries.values()],
  }
}
