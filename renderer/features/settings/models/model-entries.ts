/*
 * Builds the rows of a model tab. `modelEntriesOf` looks up whisper and streaming models together
 * with the manifest given for their family, takes ML engine models straight from their constant
 * data, and sends each row of the chosen tab through `withDisplaySize`.
 */
import { ModelTab } from '@renderer/config/model-rules'
import {
  latestStreamingRow,
  latestWhisperRow,
  type ModelEntry,
} from '@renderer/features/downloads/requests/latest-rows'
import { formatFileSize, type ModelManifestEntry } from '@shared/models/manifest'
import { AllMlEngineAsrModels, MlEngineAsrModelData } from '@shared/models/ml-engine-models'
import { publishedSizeOf } from '@shared/models/publishers'
import { AllSherpaOnnxModel } from '@shared/models/streaming-models'
import { WhisperCommunityModel, WhisperOfficialModel } from '@shared/models/whisper-models'
import type { WhisperModel } from '@shared/types/enums'

export type { ModelEntry }

interface Manifests {
  whisper: ModelManifestEntry[]
  realtime: ModelManifestEntry[]
}

/** The catalogue knows the size of a model server's archive; a publisher's single files are larger. */
export function withDisplaySize(entry: ModelEntry): ModelEntry {
  // A published size wins over the entry's own. Without either, the 0 leaves the entry and its
  // `size` text untouched; 2 ** 31 bytes become "2.0 GB".
  const bytes = publishedSizeOf(entry.url) ?? entry.sizeBytes ?? 0
  return bytes > 0 ? { ...entry, size: formatFileSize(bytes) } : entry
}

export function modelEntriesOf(tab: ModelTab, { whisper, realtime }: Manifests): ModelEntry[] {
  const whisperEntry = (model: WhisperModel) => latestWhisperRow(model, whisper)
  const entries: Record<ModelTab, ModelEntry[]> = {
    [ModelTab.Official]: WhisperOfficialModel.map(whisperEntry),
    [ModelTab.Community]: WhisperCommunityModel.map(whisperEntry),
    [ModelTab.Realtime]: [
      ...AllSherpaOnnxModel.map((model) => latestStreamingRow(model, realtime)),
      ...AllMlEngineAsrModels.map((model) => MlEngineAsrModelData[model]),
    ],
    [ModelTab.Other]: [],
  }
  // `withDisplaySize` copies an entry before it sets the size, so the shared model constants
  // aren't changed.
  return entries[tab].map(withDisplaySize)
}
