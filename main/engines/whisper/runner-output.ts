/*
 * Reads what the whisper runner prints: segments from its output, and progress, languages, run
 * metadata and error causes from its log. The parsers keep no state between calls, so they work on
 * a few lines as they arrive or on a whole log. They do need whole lines, because a stamp or
 * percentage cut in two would not match.
 */
import type { WhisperLanguage } from '@shared/types/enums'
import type { Segment } from '@shared/types/segment'
import { cleanWhisperText } from '../clean-text'

/**
 * Hours may have more than two digits. The patterns with the `g` flag are used through `matchAll`,
 * which works on a copy; RuntimeMetaRegex goes through `exec` and must stay without `g`, or its
 * `lastIndex` would carry over to the next call.
 */
const TranscribeRegex = /\[(\d{2,}:\d\d:\d\d\.\d{3}) --> (\d{2,}:\d\d:\d\d\.\d{3})\][ \t]*([^\r\n]+)/g
const ProgressRegexGlobal = /whisper_print_progress_callback:\W*progress\W*=\W*(\d+)%/g
const LanguageDetectRegex =
  /whisper_full_with_state:\s*auto-detected\s+language:\s+(\w+)\s+\(p\s+=\s+(\d+(?:\.\d+)?)\)/g
const RuntimeMetaRegex =
  /quillmere_runtime_meta:\s*segmentation_finalization_mode=(stable|vad-merge|vad-exact-concat)\s+effective_processors=(\d+)/i

/** Lines that say nothing about a failure, in lower case. */
const WHISPER_IGNORED_LOG_FRAGMENTS = [
  'whisper_print_progress_callback:',
  'whisper_init_from_file_with_params_no_state: loading model from',
  'whisper_init_with_params_no_state:',
  'first run on a device may take a while',
  'whisper_model_load: loading model',
  'ggml_metal_device_init: tensor api disabled',
  'ggml_metal_library_init: using embedded metal library',
]

/** The first rule that fits a line words the error. */
const ERROR_RULES: [RegExp, (line: string) => string][] = [
  [
    /invalid model data \(bad magic\)|failed to load model|failed to initialize whisper context/i,
    (line) => `Model file may be corrupted or incompatible: ${line}`,
  ],
  [/^(?=.*failed to open).*(\.bin|model)|model file/i, (line) => `Model file not found: ${line}`],
  [
    /error: input file not found|failed to read audio file|failed to open input audio file|no such file/i,
    () => 'Audio file not found',
  ],
  [/out of memory|failed to allocate/i, () => 'Out of memory, try reducing model size or enabling GPU'],
  [/cuda error|cublas/i, (line) => `GPU error: ${line}`],
  [/^error:|: error:|failed to/i, (line) => line],
]

export interface DetectedLanguage {
  language: string
  probability: number
}

export function nonBlankLines(text: string): string[] {
  return text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)
}

function toHundredths(stamp: string): number {
  const [hours = 0, minutes = 0, seconds = 0, milliseconds = 0] = stamp.split(/[:.]/).map(Number)
  // Sums whole milliseconds and divides once at the end: 25:00:01.245 is 90001245 ms, so 9000124.5
  // hundredths.
  return (((hours * 60 + minutes) * 60 + seconds) * 1000 + milliseconds) / 10
}

export function parseSegments(output: string, language: WhisperLanguage | undefined): Segment[] {
  return [...output.matchAll(TranscribeRegex)].flatMap(([, start = '', stop = '', rawText = '']) => {
    // A line whose text is empty after cleaning yields no segment, so blank and invented lines
    // vanish here.
    const text = cleanWhisperText(rawText, 'final', language)
    return text ? [{ text, start: toHundredths(start), stop: toHundredths(stop) }] : []
  })
}

/** The largest percentage. */
export function parseProgress(output: string): number | undefined {
  const percentages = [...output.matchAll(ProgressRegexGlobal)].map(([, digits]) => Number(digits))
  return percentages.length > 0 ? Math.max(...percentages) : undefined
}

export function parseLanguages(output: string): DetectedLanguage[] {
  return [...output.matchAll(LanguageDetectRegex)].map(([, language = '', p]) => ({ language, probability: Number(p) }))
}

export function parseRuntimeMeta(output: string) {
  const [, segmentationFinalizationMode, processors] = RuntimeMetaRegex.exec(output) ?? []
  return processors ? { segmentationFinalizationMode, effectiveProcessors: Number(processors) } : undefined
}

/** The likeliest language of a whole log; of equally likely ones, the last. */
export function extractDetectedLanguage(log: string): string | null {
  // The sort is stable, so equal probabilities keep their order in the log: fr 0.8, en 0.6, de 0.8
  // becomes en, fr, de, and `de` is taken.
  const languages = parseLanguages(log).sort((a, b) => a.probability - b.probability)
  return languages.at(-1)?.language ?? null
}

export function extractErrorMessage(log: string): string {
  const newestFirst = nonBlankLines(log)
    .filter((line) => !WHISPER_IGNORED_LOG_FRAGMENTS.some((fragment) => line.toLowerCase().includes(fragment)))
    .reverse()
  // Lines come first and rules second: the newest line that fits any rule wins, even if an older
  // line fits a more specific one. When no line fits, the newest remaining line is the answer.
  for (const line of newestFirst) {
    const rule = ERROR_RULES.find(([pattern]) => pattern.test(line))
    if (rule) return rule[1](line)
  }
  return newestFirst[0] ?? 'Unknown error'
}
