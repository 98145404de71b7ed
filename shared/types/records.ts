import type { AudioFileType } from './enums'
import type { WaitsFor } from './record-status'
import type { Segment } from './segment'
import type { RealtimeParams, TranscribeParams } from './whisper'

// The library's rows as pages get them. Times are ISO text in UTC.

export interface CommonRecord {
  id: number
  createdAt: string
  updatedAt: string
  deleted: boolean
}

export interface ListResult<Row> {
  total: number
  data: Row[]
}

/** Aligned by index with the segments that a run shows. */
export type TranslationLines = (string | null)[]

export interface TranslationMeta {
  schema: 'quillmere-translation-v1'
  service: string
  sourceLang?: string
  targetLang?: string
  providerMode: 'local' | 'remote'
  modelKey: string | null
  sourceFingerprint: string
  status: 'partial' | 'completed' | 'failed' | 'canceled' | 'stale'
  /** The lines whose segments have changed since. Unknown for a stale translation of an earlier version. */
  staleLines?: number[]
  /** The lines that the user has written. Unknown in a translation of an earlier version: any may be the user's there. */
  writtenLines?: number[]
  /** How much of the transcript has a translated line, in whole percent: 100 means all. Stored with every change. */
  progress?: number
  updatedAt: string
}

/** How somebody has texts translated. */
export type TranslationChoice = Pick<TranslationMeta, 'service' | 'sourceLang' | 'targetLang' | 'modelKey'>

export interface SpeakerTurn {
  speaker: string
  startMs: number
  endMs: number
  confidence?: number | null
}

export interface SpeakerDiarizationResult {
  speakers: { id: string; label: string }[]
  turns: SpeakerTurn[]
  meta: { speakerCount: number }
}

/** One transcription of a media. With neither flag set it waits, runs, or was stopped (then it has an `endDate`). */
export interface RunHistory extends CommonRecord {
  mediaId: number
  /** Seconds. */
  runDuration: number
  isFinished: boolean
  isFailed: boolean
  startDate: string | null
  endDate: string | null
  failedLog: string | null
  params: TranscribeParams
  /** As the engine gave them; edits never touch these. */
  transcripts: Segment[]
  /** Null until the first edit. */
  editTranscripts: Segment[] | null
  translation: TranslationLines | null
  translationMeta: TranslationMeta | null
  speakerDiarizationResult: SpeakerDiarizationResult | null
}

/** By the ids of runs that are in line and cannot start now. */
export type HeldUpRuns = Partial<Record<number, WaitsFor.File | WaitsFor.Room | WaitsFor.Model>>

/** What is shown, searched, captioned and exported. */
export function displayedSegments(run: Pick<RunHistory, 'transcripts' | 'editTranscripts'>): Segment[] {
  return run.editTranscripts ?? run.transcripts
}

export const textsOf = (run: Pick<RunHistory, 'transcripts' | 'editTranscripts'>): string[] =>
  displayedSegments(run).map(({ text }) => text)

/** The translation beside them. A row that the user has emptied has none, until it says something again. */
export function displayedTranslation(
  run: Pick<RunHistory, 'transcripts' | 'editTranscripts' | 'translation'>,
): TranslationLines | null {
  const segments = displayedSegments(run)
  const isLeftOver = (line: string | null, at: number) => Boolean(line) && !segments[at]?.text.trim()
  if (!run.translation?.some(isLeftOver)) return run.translation
  return run.translation.map((line, at) => (isLeftOver(line, at) ? null : line))
}

export interface MediaRow extends CommonRecord {
  name: string
  summary: string
  filePath: string
  fileType: AudioFileType
  /** Seconds. */
  fileDuration: number
  /** What the engines read; empty until it is built. */
  wavFilePath: string
  isVideo: boolean
  currentRunHistoryId: number | null
  spaceId: number
  detectedLanguage: string | null
}

export interface MediaWithRuns extends MediaRow {
  /** The most recently updated first. */
  runHistory: RunHistory[]
  runHistoryNumber: number
}

/** A note: a media with its runs. */
export interface Media extends MediaWithRuns {
  currentRunHistory?: RunHistory | null
  /** The file's extension in upper case. */
  ext: string
}

/** What the note list shows of a note's current run. */
export interface ListedRun extends Pick<RunHistory, 'id' | 'isFinished' | 'isFailed'> {
  /** Only version, engine, model, language, `vocalSeparation` and `advances.vadMode`: start no run from these. */
  params: TranscribeParams
  translation: Required<Pick<TranslationMeta, 'status' | 'progress'>> | null
  /** Null when nobody has looked for speakers. */
  speakerCount: number | null
}

/** A row of the note list. */
export interface LightMedia extends Omit<MediaRow, 'deleted'>, Pick<Media, 'ext' | 'runHistoryNumber'> {
  currentRunHistory: ListedRun | null
}

export type RecentMedia = Pick<MediaRow, 'id' | 'name' | 'filePath' | 'isVideo' | 'updatedAt' | 'createdAt'>

export interface NewMedia {
  name: string
  filePath: string
  fileType: AudioFileType
  spaceId?: number
  isVideo?: boolean
  /** Seconds. When given, the file is not probed. */
  fileDuration?: number
  /** Answer first, and build the WAV afterwards. */
  deferWavCache?: boolean
}

/** One of many, as it was looked into when it was chosen. */
export interface BatchFile extends Required<Pick<NewMedia, 'name' | 'filePath' | 'isVideo' | 'fileDuration'>> {
  params: TranscribeParams
}

export interface BatchOutcome {
  /** In line now, in the order of their files. */
  runs: RunHistory[]
  /** The paths of files whose notes are in line already. */
  busy: string[]
  /** The paths of those that have gone, or that nobody chose. */
  refused: string[]
}

export interface NewRealtimeMedia extends NewMedia {
  params: RealtimeParams
  realtimePreset?: string
  translatedBy?: TranslationChoice
}

/**
 * What became of a deleted note's file. It is "shared" when another note has it too, "changed" when it is no longer what
 * was heard, and "kept" when it is no regular file or could not be deleted.
 */
export interface MediaFileRemoval {
  file: 'removed' | 'missing' | 'shared' | 'changed' | 'kept'
  filePath: string
}

export interface Note extends CommonRecord {
  mediaId: number
  /** The editor's HTML. */
  content: string
  spaceId: number
}

export interface Space extends CommonRecord {
  name: string
  isDefault: boolean
  description: string | null
}

export interface SpaceFields {
  name: string
  description?: string | null
}

export type SpaceDataType = 'media' | 'aiChat' | 'dictationHistory' | 'note'

export interface SpaceDataCounts {
  mediaCount: number
  aiChatCount: number
  dictationHistoryCount: number
  noteCount: number
}
