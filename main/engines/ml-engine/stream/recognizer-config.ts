/*
 * Turns the settings of a live session into the options of the recogniser's command line. Realtime
 * and dictation each have a builder that chooses its own overrides and hands them to a shared one,
 * which fills the gaps from the runtime settings and then from the defaults. The finished
 * configuration is then flattened into a map of option names and values. These functions are plain
 * computation and leave their input unchanged.
 */
import { DEFAULT_DICTATION_REALTIME_CONFIG } from '@shared/constants/live/defaults'
import { DEFAULT_SHERPA_REALTIME_CONFIG } from '@shared/constants/live/scenes'
import {
  getSherpaRealtimeStrategyDefinition,
  type OfflineMode,
  type SherpaRealtimeConfig,
} from '@shared/constants/live/strategies'
import { SherpaOnnxModel } from '@shared/types/enums'

/** The recogniser's settings in the order of the command line. Each option is its field's name in kebab case. */
const CLI_FIELDS = [
  'mode',
  'stepMs',
  'lengthMs',
  'keepMs',
  'boundaryKeepMs',
  'maxBacklogSec',
  'overloadWarningSec',
  'minCommitChars',
  'previewMinChars',
  'silenceThresholdMs',
  'rmsFrameMs',
  'rmsSilenceFactor',
  'enableDynamicWindow',
  'skipLeadingSilence',
  'smartPreviewDedup',
  'conservativeNoiseFloor',
  'enableCommitDone',
  'commitDoneMode',
  'vadFrameMs',
  'vadEnergyThreshold',
  'vadMinSilenceMs',
  'minDecodeSeconds',
  'sileroThreshold',
  'sileroMinSilenceDuration',
  'sileroMinSpeechDuration',
  'sileroMaxSpeechDuration',
] as const

type SwitchField =
  'enableDynamicWindow' | 'skipLeadingSilence' | 'smartPreviewDedup' | 'conservativeNoiseFloor' | 'enableCommitDone'
/**
 * Whatever is neither a switch nor one of the two text fields counts as a number, so a new switch
 * in CLI_FIELDS must be named in SwitchField as well.
 */
type NumberField = Exclude<(typeof CLI_FIELDS)[number], SwitchField | 'mode' | 'commitDoneMode'>

export type OfflineRecognizerConfig = Partial<
  Record<NumberField, number> & Record<SwitchField, boolean> & { mode: OfflineMode; commitDoneMode: string }
>
export type ExtraArgs = Record<string, boolean | number | string>

/**
 * The settings that each mode copies from the realtime configuration; fixed-window needs none of
 * them.
 */
const MODE_FIELDS: Record<OfflineMode, (NumberField & keyof SherpaRealtimeConfig)[]> = {
  'fixed-window': [],
  'energy-vad-two-line': ['vadFrameMs', 'vadEnergyThreshold', 'vadMinSilenceMs', 'minDecodeSeconds'],
  'silero-vad-two-line': [
    'sileroThreshold',
    'sileroMinSilenceDuration',
    'sileroMinSpeechDuration',
    'sileroMaxSpeechDuration',
    'minDecodeSeconds',
  ],
}

const MIN_STEP_MS = 200
const LEGACY_SILENCE_THRESHOLD_MS = 800
const LEGACY_RMS_FRAME_MS = 200
const LEGACY_RMS_SILENCE_FACTOR = 1.8
const REALTIME_OFFLINE_KEEP_MS_RATIO = 0.25
const REALTIME_OFFLINE_KEEP_MS_MIN = 200
const REALTIME_OFFLINE_KEEP_MS_MAX = 400
const REALTIME_OVERLOAD_WARNING_MARGIN_SEC = 0.25
const REALTIME_OVERLOAD_WARNING_RATIO = 0.7
const REALTIME_OVERLOAD_WARNING_MIN_SEC = 1
const DICTATION_OFFLINE_KEEP_MS = 200
const DICTATION_OFFLINE_BOUNDARY_KEEP_MS = 800

export function resolveRealtimeOfflineKeepMs(boundaryKeepMs = 0): number {
  // The negated comparison also catches NaN, which would slip through a test for zero or less.
  if (!(boundaryKeepMs > 0)) return 0
  // A quarter of the boundary, held between 200 and 400: 1200 gives 300, 400 gives 200 and 4000
  // gives 400.
  const keepMs = Math.round(boundaryKeepMs * REALTIME_OFFLINE_KEEP_MS_RATIO)
  return Math.min(REALTIME_OFFLINE_KEEP_MS_MAX, Math.max(REALTIME_OFFLINE_KEEP_MS_MIN, keepMs))
}

/** The backlog at which the user is warned, some way before audio is dropped. */
export function resolveRealtimeOverloadWarningSec(limitSec = 0): number | undefined {
  // A limit of 10 gives the smaller of 9.75 and 7, so 7. A limit of 0 makes the first term
  // negative, and there is no warning.
  const seconds = Math.min(limitSec - REALTIME_OVERLOAD_WARNING_MARGIN_SEC, limitSec * REALTIME_OVERLOAD_WARNING_RATIO)
  return seconds > 0 ? Math.round(Math.max(REALTIME_OVERLOAD_WARNING_MIN_SEC, seconds) * 100) / 100 : undefined
}

/**
 * The caller's options win over the runtime settings, and those over the defaults. Step and length
 * are the exception: they come from the runtime settings or the defaults, whatever the options
 * say. The two RMS values are fixed. Keys below the spread override it, so its place at the top
 * matters.
 */
export function buildSherpaOfflineRecognizerConfig(
  runtime: Partial<SherpaRealtimeConfig> | undefined,
  defaults: SherpaRealtimeConfig,
  options: OfflineRecognizerConfig,
): OfflineRecognizerConfig {
  // The step is at least 200 ms and the window at least one step: a step of 100 with a length of
  // 150 gives 200 for both.
  const stepMs = Math.max(MIN_STEP_MS, runtime?.stepMs ?? defaults.stepMs)
  const strategy = getSherpaRealtimeStrategyDefinition(runtime?.sherpaStrategyId ?? defaults.sherpaStrategyId)
  return {
    ...options,
    mode: options.mode ?? strategy.offlineMode,
    stepMs,
    lengthMs: Math.max(stepMs, runtime?.lengthMs ?? defaults.lengthMs),
    maxBacklogSec: options.maxBacklogSec ?? runtime?.offlineMaxBacklogSec ?? defaults.offlineMaxBacklogSec,
    keepMs: options.keepMs ?? 0,
    boundaryKeepMs: options.boundaryKeepMs ?? runtime?.offlineBoundaryKeepMs ?? defaults.offlineBoundaryKeepMs,
    silenceThresholdMs: options.silenceThresholdMs ?? LEGACY_SILENCE_THRESHOLD_MS,
    rmsFrameMs: LEGACY_RMS_FRAME_MS,
    rmsSilenceFactor: LEGACY_RMS_SILENCE_FACTOR,
    enableDynamicWindow: options.enableDynamicWindow ?? true,
    minCommitChars: options.minCommitChars ?? 2,
  }
}

/**
 * A strategy that does not let the silence threshold be edited ignores the stored value, and the
 * shared builder then falls back to 800.
 */
export function buildRealtimeOfflineRecognizerConfig(
  config: SherpaRealtimeConfig,
  model: string,
): OfflineRecognizerConfig {
  const { offlineMode, editableFields, enableDynamicWindow } = getSherpaRealtimeStrategyDefinition(config)
  // For this pairing an explicit false is written; otherwise the field stays undefined and yields
  // no option.
  const keepsLeadingSilence = offlineMode === 'fixed-window' && model === SherpaOnnxModel.EnglishZipformer
  return buildSherpaOfflineRecognizerConfig(config, DEFAULT_SHERPA_REALTIME_CONFIG, {
    ...Object.fromEntries(MODE_FIELDS[offlineMode].map((field) => [field, config[field]])),
    mode: offlineMode,
    previewMinChars: 0,
    overloadWarningSec: resolveRealtimeOverloadWarningSec(config.offlineMaxBacklogSec),
    enableCommitDone: false,
    keepMs: resolveRealtimeOfflineKeepMs(config.offlineBoundaryKeepMs),
    enableDynamicWindow,
    silenceThresholdMs: editableFields.includes('silenceThresholdMs') ? config.silenceThresholdMs : undefined,
    skipLeadingSilence: keepsLeadingSilence ? false : undefined,
  })
}

/**
 * Step, length and strategy may come from the given settings, but backlog and both overlaps are
 * fixed here. The backlog of 0 survives the shared builder because ?? replaces just null and
 * undefined.
 */
export function buildDictationOfflineRecognizerConfig(config?: Partial<SherpaRealtimeConfig>): OfflineRecognizerConfig {
  return buildSherpaOfflineRecognizerConfig(config, DEFAULT_DICTATION_REALTIME_CONFIG, {
    previewMinChars: 3,
    // What was said while the engine loaded comes all at once.
    maxBacklogSec: 0,
    enableCommitDone: true,
    commitDoneMode: 'segments',
    keepMs: DICTATION_OFFLINE_KEEP_MS,
    boundaryKeepMs: DICTATION_OFFLINE_BOUNDARY_KEEP_MS,
  })
}

/** False stays in the map: it never reaches the command line, but it counts in the configuration key. */
export function offlineRecognizerConfigToExtraArgs(config: OfflineRecognizerConfig): ExtraArgs {
  // For example, maxBacklogSec becomes max-backlog-sec.
  const optionOf = (field: string) => field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
  // The order follows CLI_FIELDS and not the configuration object, so equal settings give the same
  // sequence. Null and undefined are left out, while 0 and false are kept.
  return Object.fromEntries(
    CLI_FIELDS.flatMap((field) => (config[field] == null ? [] : [[optionOf(field), config[field]]])),
  )
}
