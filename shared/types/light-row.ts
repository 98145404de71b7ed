import type { LightMedia, RunHistory } from './records'
import { type TranscribeParams, WhisperParamsVersion } from './whisper'

/** Of a media, then of its current run. */
export const LIGHT_COLUMNS = [
  'id',
  'name',
  'summary',
  'filePath',
  'fileType',
  'fileDuration',
  'wavFilePath',
  'isVideo',
  'spaceId',
  'detectedLanguage',
  'createdAt',
  'updatedAt',
  'runHistoryNumber',
  'currentRunHistoryId',
  'isFinished',
  'isFailed',
  'params',
  'translation',
  'translationMeta',
  'speakerDiarizationResult',
] as const

type Column = (typeof LIGHT_COLUMNS)[number]

/**
 * A note of the list as SQLite gives it: bare values in the order of the columns, flags as 0 or 1, JSON as text.
 * It travels to the page in this form, which is a quarter of the record's size.
 */
export type LightRow = unknown[]

const POSITION = Object.fromEntries(LIGHT_COLUMNS.map((name, at) => [name, at])) as Record<Column, number>

export function extensionOf(filePath: string): string {
  return /\.([^./\\]*)$/.exec(filePath)?.[1]?.toUpperCase() ?? ''
}

export function toLightMedia(values: LightRow): LightMedia {
  const plain = <Name extends Column & keyof LightMedia>(name: Name) => values[POSITION[name]] as LightMedia[Name]
  const flag = (name: Column) => values[POSITION[name]] === 1
  const json = <Name extends Column & keyof RunHistory>(name: Name): RunHistory[Name] | null =>
    values[POSITION[name]] === null ? null : JSON.parse(String(values[POSITION[name]]))

  const runId = plain('currentRunHistoryId')
  const params = toListedParams(values[POSITION.params])
  const currentRunHistory: RunHistory | null =
    runId && params
      ? {
          id: runId,
          mediaId: plain('id'),
          params,
          isFinished: flag('isFinished'),
          isFailed: flag('isFailed'),
          translation: json('translation'),
          translationMeta: json('translationMeta'),
          speakerDiarizationResult: json('speakerDiarizationResult'),
          createdAt: plain('updatedAt'),
          updatedAt: plain('updatedAt'),
          deleted: false,
          runDuration: 0,
          startDate: null,
          endDate: null,
          failedLog: null,
          runLog: null,
          runResult: null,
          transcripts: [],
          editTranscripts: null,
        }
      : null
  return {
    id: plain('id'),
    name: plain('name'),
    summary: plain('summary'),
    filePath: plain('filePath'),
    fileType: plain('fileType'),
    fileDuration: plain('fileDuration'),
    wavFilePath: plain('wavFilePath'),
    isVideo: flag('isVideo'),
    spaceId: plain('spaceId'),
    detectedLanguage: plain('detectedLanguage'),
    createdAt: plain('createdAt'),
    updatedAt: plain('updatedAt'),
    deleted: false,
    ext: extensionOf(plain('filePath')),
    runHistory: [],
    runHistoryNumber: plain('runHistoryNumber'),
    currentRunHistoryId: runId,
    currentRunHistory,
    currentRunHistoryIsFailed: currentRunHistory?.isFailed ?? null,
    currentRunHistoryTranslation: currentRunHistory?.translation ?? null,
    currentRunHistoryTranslationMeta: currentRunHistory?.translationMeta ?? null,
    currentRunHistorySpeakerDiarizationResult: currentRunHistory?.speakerDiarizationResult ?? null,
  }
}

function toListedParams(extracted: unknown): TranscribeParams | null {
  if (typeof extracted !== 'string') return null
  const [version, engine, model, language, vocalSeparation, vadMode] = JSON.parse(extracted)
  const params = {
    version: version ?? WhisperParamsVersion.V1,
    model,
    language,
    vocalSeparation: vocalSeparation === true,
  }
  return Object.assign(params, engine && { engine }, vadMode && { advances: { vadMode } })
}
