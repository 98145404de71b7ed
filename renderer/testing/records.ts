/*
 * Builds runs, notes and the two light forms of a note for tests. A run goes into a note, the note
 * is flattened into a row of columns, and `toLightMedia` turns that row into the list's form, so
 * list fixtures pass through the shared conversion instead of being written by hand. Default runs
 * share one params object, so a test should override params rather than change them in place.
 */
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { AudioFileType } from '@shared/types/enums'
import { LIGHT_COLUMNS, type LightRow, toLightMedia } from '@shared/types/light-row'
import type { LightMedia, Media, RunHistory } from '@shared/types/records'

const STAMPS = { createdAt: '2020-01-01T00:00:00.000Z', updatedAt: '2020-01-01T00:00:00.000Z', deleted: false }

/** A run that has not started, of the media with the same id unless said otherwise. */
export function aRun(id: number, fields: Partial<RunHistory> = {}): RunHistory {
  const unset = { startDate: null, endDate: null, failedLog: null }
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

/** A note with one run. */
export function aMedia(id: number, fields: Partial<Media> = {}, run = aRun(id)): Media {
  const file = {
    filePath: `/media/${id}.mp3`,
    fileType: AudioFileType.File,
    fileDuration: 60,
    ext: 'MP3',
    isVideo: false,
  }
  // The list and the current run hold the same object, and the id is taken from it, so a run
  // passed in with id 7 gives a current id of 7.
  const runs = { runHistory: [run], runHistoryNumber: 1, currentRunHistory: run, currentRunHistoryId: run.id }
  const rest = { summary: '', wavFilePath: '', spaceId: 1, detectedLanguage: null }
  // Overrides come last and nothing is recomputed from them: a test that passes another
  // `runHistory` must also pass the matching number and current run.
  return { ...STAMPS, ...file, ...runs, ...rest, id, name: `Note ${id}`, ...fields }
}

/** A note as `media.getLightRows` answers it. */
export function rowOf({ currentRunHistory: run, ...media }: Media): LightRow {
  const { params, translationMeta: translation, speakerDiarizationResult: speakers } = run ?? {}
  const { version, engine, model, language, vocalSeparation, advances } = (params ?? {}) as Record<string, unknown>
  const { vadMode } = (advances ?? {}) as Record<string, unknown>
  const ofParams = [version, engine, model, language, Number(vocalSeparation === true), vadMode]
  const results = [translation?.status, translation?.progress, speakers?.meta.speakerCount]
  // Position gives each value its meaning here, so the order must match what `toLightMedia` reads.
  // JSON writes undefined entries as null, which keeps later values in place: a fresh run still
  // starts with 0, 0 for finished and failed.
  const listed = run && JSON.stringify([Number(run.isFinished), Number(run.isFailed), ...ofParams, ...results])
  const fields: Record<string, unknown> = { ...media, isVideo: Number(media.isVideo), currentRunHistory: listed }
  // Follows the shared column order; a field the note lacks, or a missing run, becomes null rather
  // than shifting the rest.
  return LIGHT_COLUMNS.map((column) => fields[column] ?? null)
}

/** A note as the list holds it. */
export const listed = (media: Media): LightMedia => toLightMedia(rowOf(media))
