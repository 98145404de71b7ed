/*
 * Turns a download's raw state into what a row shows: a status code, its text and badge colour,
 * the category's name and a short title. The live rows derive their code with getDownloadStatus,
 * while past ones bring theirs from the history. Both then go through the same maps.
 */
import type { BadgeProps } from '@renderer/components/display/badge'
import type { Translate } from '@renderer/components/text/use-i18n'
import {
  COREML_TAG_ENDING,
  type DownloadCategory,
  type DownloadHistoryEntry,
  type DownloadTask,
} from '@renderer/store/download/task'
import type { DownloadData } from '@renderer/store/download.store'
import { I18nKey } from '@shared/i18n/keys'
import { isSherpaOnnxModel, SherpaOnnxModelData } from '@shared/models/streaming-models'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'

/**
 * The two additions exist only for live tasks and are not stored in the history. As the maps below
 * are records over this type, a new status does not compile until it has a text and a colour.
 */
export type DownloadStatusCode = DownloadHistoryEntry['status'] | 'processing' | 'pending'

export const STATUS_I18N_MAP: Record<DownloadStatusCode, string> = {
  completed: I18nKey.download.status.completed,
  failed: I18nKey.download.status.failed,
  cancelled: I18nKey.download.status.cancelled,
  downloading: I18nKey.download.status.downloading,
  processing: I18nKey.common.processing,
  pending: I18nKey.download.status.pending,
}

export const STATUS_VARIANT_MAP: Record<DownloadStatusCode, BadgeProps['variant']> = {
  completed: 'secondary',
  failed: 'destructive',
  cancelled: 'outline',
  downloading: 'default',
  processing: 'secondary',
  pending: 'outline',
}

export const CATEGORY_I18N_MAP: Record<DownloadCategory, string> = {
  whisper: I18nKey.transcription.title,
  translation: I18nKey.translation.title,
  realtime: I18nKey.options.audioType.realtime,
  'vocal-separation': I18nKey.settings.transcription.vocalSeparation,
  'voice-enhance': I18nKey.settings.transcription.voiceEnhance,
  'speaker-diarization': I18nKey.settings.transcription.speakerDiarization,
}

export function getDownloadStatus(
  tag: string,
  progress: DownloadData['progress'],
  phases: DownloadData['taskPhaseMap'],
): { code: DownloadStatusCode; value: number } {
  // A missing entry or a negative percentage counts as 0. There is no upper bound here.
  const value = Math.max(0, progress[tag]?.percentage ?? 0)
  // Has to come before the percentage: a file in processing may stand at 100 and would otherwise
  // show as completed.
  if (phases[tag] === 'postProcessing') return { code: 'processing', value }
  return { code: value >= 100 ? 'completed' : 'downloading', value }
}

/** Begins with what tells it from others: a row has room for a few words, and a column for the category. */
export function getFriendlyTitle({ tag, name }: DownloadTask, t: Translate): string {
  if (isSherpaOnnxModel(tag)) return t(SherpaOnnxModelData[tag].title)
  // An encoder is named after its whisper model, so Base-COREML is looked up as Base.
  const model = tag.endsWith(COREML_TAG_ENDING) ? tag.slice(0, -COREML_TAG_ENDING.length) : tag
  // Neither kind of model, such as a vocal separation file: the task's own name is used, as a key.
  if (!isWhisperModel(model)) return t(name)
  const { title, desc } = WhisperModelData[model]
  return `${title}: ${t(desc)}`
}
