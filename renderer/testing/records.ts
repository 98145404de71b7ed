import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { AudioFileType } from '@shared/types/enums'
import { LIGHT_COLUMNS, type LightRow } from '@shared/types/light-row'
import type { LightMedia, Media, RunHistory } from '@shared/types/records'

const STAMPS = { createdAt: '2020-01-01T00:00:00.000Z', updatedAt: '2020-01-01T00:00:00.000Z', deleted: false }

/** A run that has not started, of the media with the same id unless said otherwise. */
export function aRun(id: number, fields: Partial<RunHistory> = {}): RunHistory {
  const unset = { startDate: null, endDate: null, failedLog: null, runLog: null, runResult: null }
  const unedited = { editTranscripts: null, translation: null, translationMeta: null, speakerDiarizationResult: null }
  const state = { runDuration: 0, isFinished: false, isFailed: false }
  return {
    ...STAMPS,
    ...unset,
    ...unedited,
    ...state,
    id,
    mediaId: id,
    params: defaultWhisperParams,
    transcripts: [],
    ...fields,
  }
}

/** A note with one run. It also serves as a row of the list. */
export function aMedia(id: number, fields: Partial<Media> = {}, run = aRun(id)): LightMedia {
  const file = {
    filePath: `/media/${id}.mp3`,
    fileType: AudioFileType.File,
    fileDuration: 60,
    ext: 'MP3',
    isVideo: false,
  }
  const runs = { runHistory: [run], runHistoryNumber: 1, currentRunHistory: run, currentRunHistoryId: run.id }
  const rest = { summary: '', wavFilePath: '', spaceId: 1, detectedLanguage: null }
  return { ...STAMPS, ...file, ...runs, ...rest, id, name: `Note ${id}`, ...fields } as LightMedia
}

/** A note as `media.getLightRows` answers it. */
export function rowOf(media: Media): LightRow {
  const { params, ...run } = media.currentRunHistory ?? {}
  const fields: Record<string, unknown> = {
    ...run,
    ...media,
    params: params && [params.version, null, params.model, params.language],
  }
  return LIGHT_COLUMNS.map((column) => {
    const value = fields[column] ?? null
    if (typeof value === 'boolean') return Number(value)
    return value && typeof value === 'object' ? JSON.stringify(value) : value
  })
}
