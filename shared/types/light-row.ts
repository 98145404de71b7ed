import type { LightMedia, ListedRun, TranslationMeta } from './records'
import { type TranscribeParams, WhisperParamsVersion } from './whisper'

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
  'currentRunHistory',
] as const

type Column = (typeof LIGHT_COLUMNS)[number]
type Shared = Column & keyof LightMedia
/** Those whose values need no conversion: a flag comes as 0 or 1. */
type PlainColumn = { [Name in Shared]: boolean extends LightMedia[Name] ? never : Name }[Shared]

/**
 * A note of the list as SQLite gives it: bare values in the order of the columns, flags as 0 or 1, and the run as JSON
 * text of such values. It travels to the page in this form, which is a quarter of the record's size.
 */
export type LightRow = unknown[]

/** So many rows come at once, and are shown while a longer list is still on its way. */
export const FIRST_LIGHT_ROWS = 500

/** What the list shows of a run: its flags, and then these members of its parameters, translation and speakers. */
type ListedValues = [
  isFinished: number,
  isFailed: number,
  version: number | null,
  engine: string | null,
  model: string | null,
  language: string | null,
  vocalSeparation: number | null,
  vadMode: string | null,
  translationStatus: TranslationMeta['status'] | null,
  translatedPercent: number | null,
  speakerCount: number | null,
]

const POSITION = Object.fromEntries(LIGHT_COLUMNS.map((name, at) => [name, at])) as Record<Column, number>

export function extensionOf(filePath: string): string {
  return /\.([^./\\]*)$/.exec(filePath)?.[1]?.toUpperCase() ?? ''
}

export function toLightMedia(values: LightRow): LightMedia {
  const plain = <Name extends PlainColumn>(name: Name) => values[POSITION[name]] as LightMedia[Name]
  const runId = plain('currentRunHistoryId')
  const run = values[POSITION.currentRunHistory]
  return {
    id: plain('id'),
    name: plain('name'),
    summary: plain('summary'),
    filePath: plain('filePath'),
    fileType: plain('fileType'),
    fileDuration: plain('fileDuration'),
    wavFilePath: plain('wavFilePath'),
    isVideo: values[POSITION.isVideo] === 1,
    spaceId: plain('spaceId'),
    detectedLanguage: plain('detectedLanguage'),
    createdAt: plain('createdAt'),
    updatedAt: plain('updatedAt'),
    ext: extensionOf(plain('filePath')),
    runHistoryNumber: plain('runHistoryNumber'),
    currentRunHistoryId: runId,
    currentRunHistory: runId && typeof run === 'string' ? toListedRun(runId, JSON.parse(run)) : null,
  }
}

function toListedRun(id: number, values: ListedValues): ListedRun {
  const [isFinished, isFailed, version, engine, model, language, vocalSeparation, vadMode, ...results] = values
  const [translationStatus, translatedPercent, speakerCount] = results
  const params = {
    version: version ?? WhisperParamsVersion.V1,
    model,
    language,
    vocalSeparation: vocalSeparation === 1,
    ...(engine && { engine }),
    ...(vadMode && { advances: { vadMode } }),
  }
  return {
    id,
    isFinished: isFinished === 1,
    isFailed: isFailed === 1,
    params: params as TranscribeParams,
    translation: translationStatus && { status: translationStatus, progress: translatedPercent ?? 0 },
    speakerCount,
  }
}
