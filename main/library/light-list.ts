import { DB } from '@main/core/database/db'
import { newestFirst } from '@main/core/database/query-helpers'
import { mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import type { LightMedia, RunHistory } from '@shared/types/records'
import { type TranscribeParams, WhisperParamsVersion } from '@shared/types/whisper'
import { eq, getTableColumns, sql } from 'drizzle-orm'
import { extensionOf, liveIn } from './media-lists'

const COLUMNS = {
  ...getTableColumns(media),
  runHistoryNumber: sql<number>`(select count(*) from ${run} other where other.media_id = ${media.id} and other.deleted = 0)`,
  isFinished: run.isFinished,
  isFailed: run.isFailed,
  // Whole parameters would be four fifths of the list's size, and no row shows more of them than this.
  params: sql`json_extract(${run.params}, '$.version', '$.engine', '$.model', '$.language', '$.vocalSeparation', '$.advances.vadMode')`,
  translation: run.translation,
  translationMeta: run.translationMeta,
  speakerDiarizationResult: run.speakerDiarizationResult,
}

type Column = keyof typeof COLUMNS
const POSITION = Object.fromEntries(Object.keys(COLUMNS).map((name, at) => [name, at])) as Record<Column, number>

/** One query that touches no transcript, so the list costs the same however long the transcripts are. */
export function listLightMedia(spaceId?: number): LightMedia[] {
  return DB.select(COLUMNS)
    .from(media)
    .leftJoin(run, eq(run.id, media.currentRunHistoryId))
    .where(liveIn(spaceId))
    .orderBy(...newestFirst(media))
    .values()
    .map(toLightMedia)
}

/** From SQLite's bare values: with thousands of notes, the query layer's own mapping takes as long as the query. */
function toLightMedia(values: unknown[]): LightMedia {
  const plain = <Name extends Column & keyof LightMedia>(name: Name) => values[POSITION[name]] as LightMedia[Name]
  const flag = (name: Column) => values[POSITION[name]] === 1
  const json = <Name extends Column & keyof RunHistory>(name: Name): RunHistory[Name] | null =>
    JSON.parse(String(values[POSITION[name]]))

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
