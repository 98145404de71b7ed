/*
 * Turns one set of whisper options into the argument list for transcribing one audio file, and
 * decides how streamed segments become final. Small helpers yield either a flag with its value or
 * an empty group, and the builder flattens the groups, so an option that does not apply leaves no
 * trace in the list. Whether voice detection runs is asked of `resolveWhisperVadState` rather than
 * read from the raw fields, so records with and without a mode are treated alike. No state is kept
 * between calls.
 */
import { WhisperLanguage } from '@shared/types/enums'
import { type WhisperOptions, WhisperStrategy } from '@shared/types/whisper'
import { resolveWhisperVadState } from './whisper-params'

/** At the end of a prompt, it asks the runner for simplified characters. The model never gets it. */
export const TRY_OUTPUT_SIMPLIFY_PROMPT = '以下是普通话的句子。'

/** How a prompt reaches the runner: every account of the computer can read a command line. */
export const PROMPT_VARIABLE = 'QM_WHISPER_PROMPT'

/** Whether streamed segments are final, or follow regions of speech, taken as they are or merged across gaps. */
export type SegmentationFinalizationMode = 'stable' | 'vad-exact-concat' | 'vad-merge'

export interface WhisperFileCliInput {
  modelPath: string
  audioPath: string
  params: WhisperOptions
  /**
   * Reaches the list in Silero mode only; when absent, its flag is left out.
   */
  vadModelPath?: string
  /** Without ".json", which the runner appends. */
  outputFile?: string
  printProgress?: boolean
  /**
   * Takes precedence over `params.parallelDecoding`. If that is "auto" and nothing is given here,
   * parsing yields NaN and `--processors` is left out.
   */
  resolvedParallelDecoding?: number
}

const when = (condition: unknown, ...args: string[]) => (condition ? args : [])
/**
 * Undefined, NaN and infinite values drop the flag together with its value, but 0 is passed on.
 */
const number = (flag: string, value: number | undefined) => when(Number.isFinite(value), flag, String(value))

/** In these languages the model readily fills silence with descriptions of sounds. */
export function shouldForceSuppressNonSpeechTokens(language: WhisperLanguage): boolean {
  return language === WhisperLanguage.Chinese || language === WhisperLanguage.Yue
}

export function buildWhisperFileCliArgs(input: WhisperFileCliInput): string[] {
  const { modelPath, audioPath, params, vadModelPath, outputFile = '', printProgress = true } = input
  const { language, isUseGPU, flashAttn, fallback, strategy, segment } = params
  const { useVad } = resolveWhisperVadState(params)
  const prompts = [...params.prompts, ...when(params.tryOutputSimplified, TRY_OUTPUT_SIMPLIFY_PROMPT)]
  // Start and duration in seconds, sent as milliseconds: [90, 30] becomes 90000 and 30000, and
  // only if `isOffset` is set.
  const [offset = 0, duration = 0] = params.offsetRange ?? []
  const processors = input.resolvedParallelDecoding ?? Number.parseInt(params.parallelDecoding, 10)
  // A temperature of 0 counts as unset, and the increment is never sent without the temperature.
  const usesTemperature = fallback.isUseTemperature && fallback.temperature > 0
  // `flat` opens one level only, so nested groups have to be spread into their parent. The thread
  // count is sent only without the GPU, the processor count only with it, and the segment length
  // limit only while voice detection is off.
  return [
    ['--model', modelPath, '--language', language, '--file', audioPath],
    when(printProgress, '--print-progress'),
    number('--entropy-thold', fallback.entropyThreshold),
    number('--logprob-thold', fallback.logProbabilityThreshold),
    when(prompts.length > 0, '--prompt', prompts.join(' ')),
    when(params.suppressNonSpeechTokens || shouldForceSuppressNonSpeechTokens(language), '--suppress-nst'),
    when(!isUseGPU, '--no-gpu', ...when(params.threads > 0, '--threads', String(params.threads))),
    when(params.isTranslateToEnglish, '--translate'),
    when(typeof flashAttn === 'boolean', flashAttn ? '--flash-attn' : '--no-flash-attn'),
    when(params.isOffset, '--offset-t', String(offset * 1000), '--duration', String(duration * 1000)),
    number('--max-context', params.maxContext),
    number('--no-speech-thold', params.noSpeechThreshold),
    when(useVad, ...voiceArgs(params, vadModelPath)),
    when(isUseGPU, ...number('--processors', processors)),
    strategy.type === WhisperStrategy.BeamSearch
      ? number('--beam-size', strategy.beamSize)
      : number('--best-of', strategy.bestOf),
    when(
      params.isLimitSegment && !useVad,
      ...number('--max-len', segment.maxLen),
      ...when(segment.splitOnWord, '--split-on-word'),
    ),
    when(usesTemperature, '--temperature', String(fallback.temperature)),
    when(usesTemperature, ...number('--temperature-inc', fallback.temperatureIncrements)),
    when(outputFile, '--output-json-full', '--output-file', outputFile),
  ].flat()
}

/**
 * Runs even when voice detection is off, because `when` gets its arguments already evaluated; the
 * caller then drops the result.
 */
function voiceArgs(params: WhisperOptions, vadModelPath = ''): string[] {
  const { vadMode } = resolveWhisperVadState(params)
  // Speech and silence lengths are kept in milliseconds but sent in seconds, so 250 becomes 0.25;
  // padding and merge gap stay in milliseconds. A missing length divides to NaN, which drops its
  // flag.
  const silero = [
    when(vadModelPath, '--vad-model', vadModelPath),
    number('--vad-threshold', params.vadThreshold),
    number('--vad-min-speech', params.vadMinSpeechDurationMs / 1000),
    number('--vad-min-silence', params.vadMinSilenceDurationMs / 1000),
    number('--vad-max-speech', params.vadMaxSpeechDurationS),
    number('--vad-padding-ms', params.vadSpeechPadMs),
    number('--vad-merge-gap-ms', params.vadMergeGapMs),
  ]
  const energy = [
    number('--energy-threshold', params.energyThreshold),
    number('--energy-min-silence-ms', params.energyMinSilenceMs),
  ]
  return [
    ['--vad-mode', vadMode],
    when(vadMode === 'silero', ...silero.flat()),
    when(vadMode === 'energy', ...energy.flat()),
    number('--vad-min-segment-ms', params.vadMinSegmentMs),
    number('--vad-max-segment-ms', params.vadMaxSegmentMs),
    number('--vad-split-search-window-ms', params.vadSplitSearchWindowMs),
    when(params.vadPerSegment, '--vad-per-segment'),
  ].flat()
}

export function resolveWhisperSegmentationFinalizationMode(
  params: Partial<Pick<WhisperOptions, 'vadMode' | 'useVad' | 'vadPerSegment' | 'vadMergeGapMs'>>,
): SegmentationFinalizationMode {
  // Detection per segment counts as stable even with a merge gap. Otherwise a gap of 200 gives
  // "vad-merge", and 0 or none gives "vad-exact-concat".
  if (!resolveWhisperVadState(params).useVad || params.vadPerSegment) return 'stable'
  return params.vadMergeGapMs ? 'vad-merge' : 'vad-exact-concat'
}
