/*
 * Turns the settings of a live whisper session into the argument list of its runner. The language
 * and model are settled first, then the segmentation mode decides which group of options follows:
 * a fixed window, loudness or the silero model. Numbers go through one reader that replaces what
 * is no finite number and applies lower limits, so each group states just its fallbacks and
 * limits.
 */
import { CONFIG } from '@main/core/config'
import { whisperModelPath } from '@main/engines/whisper/run-args'
import type { RealtimeWhisperAdvances } from '@shared/constants/live/defaults'
import type { RealtimeWhisperParams } from '@shared/constants/live/engine-params'
import { WhisperLanguage } from '@shared/types/enums'

const SEGMENTATION_MODES = ['off', 'rms', 'silero'] as const

type Params = Pick<RealtimeWhisperParams, 'model' | 'language' | 'isTranslateToEnglish' | 'advances'>

/**
 * Gives an empty list when the condition fails, which the final flat() removes without a trace.
 */
const when = (condition: unknown, ...args: string[]) => (condition ? args : [])

/** The command line of a live session. The parameters come from a page, so only known names and numbers get into it. */
export function buildRealtimeArgs(params: Params): string[] {
  // The type does not hold at run time. Without this check a language such as "--no-gpu" would
  // reach the command line.
  if (!Object.values(WhisperLanguage).includes(params.language)) throw new Error(`Unknown language: ${params.language}`)
  const paths = { modelPath: whisperModelPath(params.model), vadModelPath: CONFIG.whisperCpp.vadModelPath }
  return buildWhisperRealtimeCliArgs({ ...paths, params })
}

interface CliInput {
  modelPath: string
  vadModelPath: string
  params: Params
}

export function buildWhisperRealtimeCliArgs({ modelPath, vadModelPath, params }: CliInput): string[] {
  const advances = params.advances ?? {}
  const { flashAttn, useGPU } = advances
  const number = numbersOf(advances)
  // A known mode wins over the older-style switch: "rms" with useVad stays "rms". An unknown or
  // absent mode falls back to silero if useVad is true, else to off.
  const mode =
    SEGMENTATION_MODES.find((known) => known === advances.segmentationMode) ??
    (advances.useVad === true ? 'silero' : 'off')
  // Read first because it limits others: a step of 300 becomes 500, and then a length of 400 is
  // raised to 500 too.
  const step = number('step', 1500, 500)
  // Zero means not set. The count is passed on only together with --no-gpu, which applies unless
  // useGPU is exactly true.
  const threads = number('threads', 0)
  return [
    ['--model', modelPath, '--language', params.language],
    ['--step', `${step}`, '--length', `${number('length', 5000, step)}`],
    ['--segmentation-mode', mode],
    mode === 'off' ? fixedWindowArgs(number, step) : ['--min-decode-seconds', `${number('minDecodeSeconds', 1, 0.1)}`],
    when(mode === 'rms', ...loudnessArgs(number)),
    when(mode === 'silero', '--vad-model', vadModelPath, ...sileroArgs(number)),
    when(mode === 'silero' && advances.vadUseGpu === true, '--vad-use-gpu'),
    when(params.isTranslateToEnglish === true, '--translate'),
    when(advances.autoPunct === true, '--auto-punct'),
    when(typeof flashAttn === 'boolean', flashAttn ? '--flash-attn' : '--no-flash-attn'),
    when(useGPU !== true, '--no-gpu', ...when(threads > 0, '--threads', `${threads}`)),
    ['--suppress-nst'],
  ].flat()
}

type NumberField = Exclude<keyof RealtimeWhisperAdvances, 'segmentationMode' | `use${string}`>
type Numbers = (field: NumberField, fallback: number, least?: number) => number

/** Reads a field, or its fallback where it holds no number, and raises it to the least useful value. */
function numbersOf(advances: RealtimeWhisperAdvances): Numbers {
  return (field, fallback, least = Number.NEGATIVE_INFINITY) => {
    const value = advances[field]
    // Text, NaN and infinity give the fallback. The limit is applied last, so it holds for the
    // fallback as well.
    return Math.max(least, typeof value === 'number' && Number.isFinite(value) ? value : fallback)
  }
}

function fixedWindowArgs(number: Numbers, step: number): string[] {
  // Values below 1 leave the flag out altogether, so 0.5 counts as off.
  const optional = (flag: string, value: number) => when(value >= 1, flag, `${value}`)
  // What is kept never exceeds one step: 2000 with a step of 500 becomes 500.
  return [
    ['--keep', `${Math.min(number('keep', 200, 0), step)}`],
    optional('--ingress-lookahead', number('ingressLookahead', 200)),
    optional('--startup-warmup', number('startupWarmup', 0)),
    optional('--reset-silence', number('resetSilence', 0)),
  ].flat()
}

function loudnessArgs(number: Numbers): string[] {
  return [
    ['--rms-frame-ms', `${number('rmsFrameMs', 100, 10)}`],
    ['--vad-energy-threshold', `${number('vadEnergyThreshold', 0.02, 0)}`],
    ['--vad-min-silence-duration-ms', `${number('vadMinSilenceDurationMs', 300, 50)}`],
  ].flat()
}

/**
 * No lower limits here, unlike the loudness group: a minimum silence of 20 stays 20, where that
 * group raises it to 50.
 */
function sileroArgs(number: Numbers): string[] {
  return [
    ['--vad-threshold', `${number('vadThreshold', 0.5)}`],
    ['--vad-min-speech-duration-ms', `${number('vadMinSpeechDurationMs', 250)}`],
    ['--vad-min-silence-duration-ms', `${number('vadMinSilenceDurationMs', 100)}`],
    ['--vad-max-speech-duration-s', `${number('vadMaxSpeechDurationS', 30)}`],
    ['--vad-speech-pad-ms', `${number('vadSpeechPadMs', 30)}`],
    ['--vad-samples-overlap', `${number('vadSamplesOverlap', 0.1)}`],
    ['--vad-frame-ms', `${number('vadFrameMs', 200)}`],
  ].flat()
}
