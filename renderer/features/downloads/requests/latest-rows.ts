/*
 * Lays the facts of a model manifest over the catalogue rows. Whisper rows are matched by file
 * name and streaming rows by id, and in both cases the last match wins. The result can be handed
 * straight to a download request.
 */
import type { ModelBadge, ModelManifestEntry } from '@shared/models/manifest'
import { SherpaOnnxModelData } from '@shared/models/streaming-models'
import { WhisperModelData } from '@shared/models/whisper-models'
import type { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import type { DownloadableRow } from './queue-model'

/** A model of the catalogue, with what the model server's manifest says of it. */
export interface ModelEntry extends DownloadableRow {
  desc?: string
  /** For display. */
  size: string
  badges?: ModelBadge[]
  coreml?: { url: string; fileName: string }
}

/** What the manifest leaves out stays as the catalogue has it. */
function overlay(row: ModelEntry, entry?: ModelManifestEntry): ModelEntry {
  // This is the catalogue's own object, not a copy, so callers must not change it.
  if (!entry) return row
  const { title, downloadFileName, sources, sizeBytes, sha256, badges } = entry
  // An empty source list or a blank first address keeps the catalogue's `url`. A size of 0 is a
  // number and replaces the old one, while an empty checksum does not.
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

export function latestWhisperRow(model: WhisperModel, manifest: ModelManifestEntry[]): ModelEntry {
  const row = WhisperModelData[model]
  const latest = manifest.findLast(({ appFileName }) => appFileName === row.fileName)
  return overlay(row, latest)
}

export function latestStreamingRow(model: SherpaOnnxModel, manifest: ModelManifestEntry[]): ModelEntry {
  // An entry without `appFileName` is passed over, even when it is the last one with this id.
  const latest = manifest.findLast(({ id, appFileName }) => id === model && appFileName)
  return overlay(SherpaOnnxModelData[model], latest)
}
