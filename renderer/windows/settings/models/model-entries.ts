/*
 * Builds the rows of one library tab by laying the latest manifest data over the built-in
 * catalogue. The catalogue decides which models appear and in what order; a manifest entry can
 * change a row but not add one. Rows get their display size last, once the byte count is settled.
 */
import { ModelTab } from '@renderer/config/model-rules'
import type { DownloadableRow } from '@renderer/windows/downloads/requests/queue-model'
import { formatFileSize, type ModelBadge, type ModelManifestEntry } from '@shared/models/manifest'
import { AllMlEngineAsrModels, MlEngineAsrModelData } from '@shared/models/ml-engine-models'
import { AllSherpaOnnxModel, SherpaOnnxModelData } from '@shared/models/streaming-models'
import { WhisperCommunityModel, WhisperModelData, WhisperOfficialModel } from '@shared/models/whisper-models'
import type { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'

/** One row of the model library. */
export interface ModelEntry extends DownloadableRow {
  desc?: string
  /** For display. */
  size: string
  badges?: ModelBadge[]
  coreml?: { url: string; fileName: string }
}

export interface Manifests {
  whisper: ModelManifestEntry[]
  realtime: ModelManifestEntry[]
}

/** What the manifest leaves out stays as the catalogue has it. */
function overlay(row: ModelEntry, entry?: ModelManifestEntry): ModelEntry {
  // A model that the manifest does not mention keeps its catalogue row whole.
  if (!entry) return row
  const { title, downloadFileName, sources, sizeBytes, sha256, badges } = entry
  return {
    ...row,
    title,
    downloadFileName,
    sources,
    fileName: entry.appFileName ?? row.fileName,
    url: sources[0]?.url || row.url,
    sizeBytes: typeof sizeBytes === 'number' ? sizeBytes : row.sizeBytes,
    sha256: sha256 || row.sha256,
    badges: badges ?? row.badges,
  }
}

export function withDisplaySize(entry: ModelEntry): ModelEntry {
  // Without a positive byte count the row keeps the `size` text it came with. A manifest size of 0
  // replaces the catalogue's number, for instance, but not its text.
  return entry.sizeBytes && entry.sizeBytes > 0 ? { ...entry, size: formatFileSize(entry.sizeBytes) } : entry
}

export function modelEntriesOf(tab: ModelTab, { whisper, realtime }: Manifests): ModelEntry[] {
  function whisperEntry(model: WhisperModel) {
    const row = WhisperModelData[model]
    // Matched by file name, not by id. When two entries name the same file, the later one wins.
    const latest = whisper.findLast(({ appFileName }) => appFileName === row.fileName)
    return overlay(row, latest)
  }

  function streamingEntry(model: SherpaOnnxModel) {
    // Matched by id, but an entry without an `appFileName` is passed over, even if it is the last
    // with that id.
    const latest = realtime.findLast(({ id, appFileName }) => id === model && appFileName)
    return overlay(SherpaOnnxModelData[model], latest)
  }

  // The record type demands a list for each tab, so a new tab fails to compile until it gets one.
  // ML engine rows come from the catalogue alone.
  const entries: Record<ModelTab, ModelEntry[]> = {
    [ModelTab.Official]: WhisperOfficialModel.map(whisperEntry),
    [ModelTab.Community]: WhisperCommunityModel.map(whisperEntry),
    [ModelTab.Realtime]: [
      ...AllSherpaOnnxModel.map(streamingEntry),
      ...AllMlEngineAsrModels.map((model) => MlEngineAsrModelData[model]),
    ],
    [ModelTab.Other]: [],
  }
  return entries[tab].map(withDisplaySize)
}
