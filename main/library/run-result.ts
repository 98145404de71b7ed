/*
 * Turns the JSON output of a whisper run into two things: a summary to keep with the run and the
 * segments of its transcript. The size is checked first, then the text is read and parsed once,
 * and both results are drawn from the same root object in separate walks. Nothing in that object
 * is taken on trust: each value is checked for its type, and what does not fit is left out instead
 * of failing the whole. A file that can't be used still gives a summary, with a warning in place
 * of the content.
 */
import { readFile, rm, stat } from 'node:fs/promises'
import { type Segment, sortSegmentsChronologically } from '@shared/types/segment'
import { isRecord } from '@shared/utils/is-record'

export const WHISPER_RUN_RESULT_SCHEMA = 'quillmere-whisper-run-result-v1'
/** The output is parsed on the main process's only thread, so a larger one is not read at all. */
export const MAX_RUN_RESULT_JSON_BYTES = 32 * 1024 * 1024
/**
 * Bounds the size of a summary, since a long recording can have a great many tokens.
 */
export const MAX_TIMING_ANCHOR_COUNT = 120_000
/**
 * Matches marks such as [_BEG_] and [_TT_5], but not [music], which lacks the underscore.
 */
const SPECIAL_WHISPER_TOKEN_GLOBAL_PATTERN = /\[_[^\]]+\]/g

interface TimingAnchor {
  /**
   * Counts the entries as they stand in the file, unusable ones included, so it is no index into
   * the cleaned and sorted segments.
   */
  segmentIndex: number
  startMs: number
  stopMs: number
  text: string
}

/** What a run keeps of the whisper runner's JSON output. */
export interface RunResultSummary {
  schema: typeof WHISPER_RUN_RESULT_SCHEMA
  source: 'output-json-full' | 'output-json' | 'unavailable'
  rawSizeBytes: number
  /**
   * The count is that of the raw entries, and the duration is the furthest end among those walked.
   */
  transcription?: { segmentCount: number; durationMs: number }
  model?: { type?: string }
  params?: { language?: string; translate?: boolean }
  result?: { language?: string }
  timingAnchors?: { granularity: 'token'; anchorCount: number; anchors: TimingAnchor[] }
  warnings?: string[]
}

export interface WhisperOutput {
  /** Null when there is no such file. */
  summary: RunResultSummary | null
  /** Null when the file holds no readable list of segments; empty when the runner heard nothing. */
  segments: Segment[] | null
}

type JsonObject = Record<string, unknown>

/** Reads and parses the file once, and never fails: what went wrong stands in the summary. */
export async function readWhisperOutput(path: string): Promise<WhisperOutput> {
  const size = (await stat(path).catch(() => undefined))?.size
  if (size === undefined) return { summary: null, segments: null }
  const root = await readRoot(path, size)
  // A string is the warning and an object is the root, so the type alone tells failure from
  // success.
  if (typeof root === 'string') return { summary: buildUnavailableSummary(size, root), segments: null }
  const segments = Array.isArray(root.transcription) ? extractSegments(root.transcription) : null
  return { summary: buildRunResultSummary(root, size), segments }
}

/**
 * Answers false instead of failing, also when there was no file to remove.
 */
export function cleanupWhisperRunResultFile(path: string): Promise<boolean> {
  return rm(path).then(
    () => true,
    () => false,
  )
}

/** The root object, or the warning that says why there is none. */
async function readRoot(path: string, size: number): Promise<JsonObject | string> {
  // A file of exactly 33554432 bytes is still read. The check has to come before readFile, or the
  // whole text would already be in memory.
  if (size > MAX_RUN_RESULT_JSON_BYTES) {
    return `run-json is too large (${size} bytes > ${MAX_RUN_RESULT_JSON_BYTES} bytes)`
  }
  const text = await readFile(path, 'utf8').catch(() => undefined)
  if (text === undefined) return 'run-json read failed'
  try {
    return asObject(JSON.parse(text)) ?? 'run-json root is not object'
  } catch {
    return 'run-json parse failed'
  }
}

function buildUnavailableSummary(rawSizeBytes: number, warning: string): RunResultSummary {
  return { schema: WHISPER_RUN_RESULT_SCHEMA, source: 'unavailable', rawSizeBytes, warnings: [warning] }
}

function buildRunResultSummary(root: JsonObject, rawSizeBytes: number): RunResultSummary {
  const entries: unknown[] = Array.isArray(root.transcription) ? root.transcription : []
  const { durationMs, anchors, hasTokens } = extractTranscriptionSummary(entries)
  const params = asObject(root.params)
  const anchorCount = anchors.length
  // The walk stops on reaching the limit, so the count can equal it but not pass it.
  const isTruncated = anchorCount === MAX_TIMING_ANCHOR_COUNT
  return {
    schema: WHISPER_RUN_RESULT_SCHEMA,
    source: hasTokens ? 'output-json-full' : 'output-json',
    rawSizeBytes,
    transcription: { segmentCount: entries.length, durationMs },
    model: unlessEmpty({ type: asText(asObject(root.model)?.type) }),
    params: unlessEmpty({
      language: asText(params?.language),
      translate: typeof params?.translate === 'boolean' ? params.translate : undefined,
    }),
    result: unlessEmpty({ language: asText(asObject(root.result)?.language) }),
    timingAnchors: anchorCount > 0 ? { granularity: 'token', anchorCount, anchors } : undefined,
    warnings: isTruncated ? [`timingAnchors truncated at ${MAX_TIMING_ANCHOR_COUNT} entries`] : undefined,
  }
}

function extractTranscriptionSummary(entries: unknown[]) {
  const found = { durationMs: 0, anchors: [] as TimingAnchor[], hasTokens: false }
  for (const [segmentIndex, value] of entries.entries()) {
    const entry = asObject(value)
    // Comes before the check for tokens, so entries without any still count towards the duration.
    found.durationMs = Math.max(found.durationMs, pickOffsetRange(entry?.offsets)?.to ?? 0)
    if (!Array.isArray(entry?.tokens)) continue
    found.hasTokens = true
    for (const token of entry.tokens.map(asObject)) {
      const text = asText(token?.text)
      const range = pickOffsetRange(token?.offsets)
      // Blank tokens and those without a length are no use as anchors. The text is kept untrimmed,
      // as its leading space marks where a word begins.
      if (!text?.trim() || !range) continue
      found.anchors.push({ segmentIndex, startMs: range.from, stopMs: range.to, text })
      // Leaves both loops at once, so later entries add neither anchors nor duration.
      if (found.anchors.length === MAX_TIMING_ANCHOR_COUNT) return found
    }
  }
  return found
}

function extractSegments(entries: unknown[]): Segment[] {
  const segments = entries.map(asObject).flatMap((entry) => {
    // An entry made up of special marks alone becomes empty here and is dropped below.
    const text = asText(entry?.text)?.replace(SPECIAL_WHISPER_TOKEN_GLOBAL_PATTERN, '').trim()
    const range = pickOffsetRange(entry?.offsets)
    // Segments count in hundredths of a second, so 1005 to 2994 ms becomes 101 to 299.
    return text && range ? [{ text, start: Math.round(range.from / 10), stop: Math.round(range.to / 10) }] : []
  })
  return sortSegmentsChronologically(segments)
}

/** Whole milliseconds. */
function pickOffsetRange(offsets: unknown): { from: number; to: number } | null {
  const { from, to } = asObject(offsets) ?? {}
  // The order is checked on the raw numbers. 9 to 9 is refused, while -9 to -1 passes and ends up
  // as 0 to 0, so callers may still get a range without length.
  if (!isNumber(from) || !isNumber(to) || to <= from) return null
  return { from: Math.max(0, Math.round(from)), to: Math.max(0, Math.round(to)) }
}

function asObject(value: unknown): JsonObject | undefined {
  return isRecord(value) ? value : undefined
}

const asText = (value: unknown) => (typeof value === 'string' ? value : undefined)
/**
 * Number.isFinite converts nothing, so numeric text is refused along with NaN and the infinities.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value)

/**
 * Only undefined counts as empty: a translate of false is an answer and keeps its object.
 */
function unlessEmpty<Fields extends object>(fields: Fields): Fields | undefined {
  return Object.values(fields).some((value) => value !== undefined) ? fields : undefined
}
