/** How the ML engine cuts live audio. Names ending in "Ms" are milliseconds; "Sec", "Seconds" and "Duration" seconds. */
export interface SherpaRealtimeConfig {
  /**
   * Decides which strategy fills the open fields; a missing or unknown id leads to the silero one.
   */
  sherpaStrategyId?: string
  stepMs: number
  /**
   * Among the strategies only the fixed-window one brings its own value; the other two take 5000
   * from the runtime base.
   */
  lengthMs: number
  offlineMaxBacklogSec?: number
  offlineBoundaryKeepMs?: number
  silenceThresholdMs?: number
  /** Only tells scenes apart. */
  maxSegmentDurationMs?: number
  sileroThreshold?: number
  sileroMinSilenceDuration?: number
  sileroMinSpeechDuration?: number
  sileroMaxSpeechDuration?: number
  minDecodeSeconds?: number
  vadFrameMs?: number
  vadEnergyThreshold?: number
  vadMinSilenceMs?: number
}

export const SHERPA_REALTIME_STRATEGY_IDS = {
  fixedWindowV1: 'offline.fixed-window.v1',
  energyVadTwoLineV1: 'offline.energy-vad-two-line.v1',
  sileroVadTwoLineV1: 'offline.silero-vad-two-line.v1',
} as const

const IDS = SHERPA_REALTIME_STRATEGY_IDS

export type SherpaRealtimeStrategyId = (typeof IDS)[keyof typeof IDS]
export type OfflineMode = 'fixed-window' | 'energy-vad-two-line' | 'silero-vad-two-line'
/**
 * The id is left out because it is text, while a strategy's defaults are numbers keyed by these
 * names.
 */
export type SherpaTuningField = Exclude<keyof SherpaRealtimeConfig, 'sherpaStrategyId'>

export interface SherpaRealtimeStrategy {
  id: SherpaRealtimeStrategyId
  version: 1
  route: 'offline'
  offlineMode: OfflineMode
  /**
   * Comes from the keys of the defaults, so reordering those reorders this list. The strategy id
   * is in runtimeDefaults but not here.
   */
  editableFields: readonly SherpaTuningField[]
  runtimeDefaults: Partial<SherpaRealtimeConfig>
  enableDynamicWindow: boolean
}

/** What has a default is what the user may change, in this order. */
function strategy(
  id: SherpaRealtimeStrategyId,
  offlineMode: OfflineMode,
  defaults: Partial<Record<SherpaTuningField, number>>,
): SherpaRealtimeStrategy {
  return {
    id,
    version: 1,
    route: 'offline',
    offlineMode,
    editableFields: Object.keys(defaults) as SherpaTuningField[],
    runtimeDefaults: { sherpaStrategyId: id, ...defaults },
    enableDynamicWindow: false,
  }
}

/**
 * The Record type makes the compiler ask for an entry whenever an id is added above, which lets
 * lookups by a resolved id go without a check.
 */
export const SHERPA_REALTIME_STRATEGIES: Record<SherpaRealtimeStrategyId, SherpaRealtimeStrategy> = {
  [IDS.fixedWindowV1]: strategy(IDS.fixedWindowV1, 'fixed-window', {
    stepMs: 1000,
    lengthMs: 5000,
    offlineBoundaryKeepMs: 200,
  }),
  [IDS.energyVadTwoLineV1]: strategy(IDS.energyVadTwoLineV1, 'energy-vad-two-line', {
    stepMs: 1000,
    vadFrameMs: 20,
    vadEnergyThreshold: 0.02,
    vadMinSilenceMs: 300,
    minDecodeSeconds: 1,
  }),
  [IDS.sileroVadTwoLineV1]: strategy(IDS.sileroVadTwoLineV1, 'silero-vad-two-line', {
    stepMs: 1000,
    sileroThreshold: 0.5,
    sileroMinSilenceDuration: 0.5,
    sileroMinSpeechDuration: 0.25,
    sileroMaxSpeechDuration: 15,
    minDecodeSeconds: 1,
  }),
}

export const DEFAULT_SHERPA_REALTIME_STRATEGY_ID = IDS.sileroVadTwoLineV1

type StrategyChoice = string | { sherpaStrategyId?: unknown } | null | undefined

/**
 * Takes a bare id or a whole configuration. The value must equal a known id exactly, so null, a
 * number or 'offline.fixed-window.v2' all end at the default, and callers get a usable id without
 * handling errors.
 */
export function resolveSherpaRealtimeStrategyId(choice?: StrategyChoice): SherpaRealtimeStrategyId {
  const id = typeof choice === 'string' ? choice : choice?.sherpaStrategyId
  return Object.values(IDS).find((known) => known === id) ?? DEFAULT_SHERPA_REALTIME_STRATEGY_ID
}

export function getSherpaRealtimeStrategyDefinition(choice?: StrategyChoice): SherpaRealtimeStrategy {
  return SHERPA_REALTIME_STRATEGIES[resolveSherpaRealtimeStrategyId(choice)]
}

/**
 * Fills what a strategy leaves open. The fixed-window strategy sets no offlineMaxBacklogSec, for
 * example, and so runs with 2.5.
 */
const SHERPA_REALTIME_RUNTIME_BASE: SherpaRealtimeConfig = {
  stepMs: 1000,
  lengthMs: 5000,
  offlineMaxBacklogSec: 2.5,
  offlineBoundaryKeepMs: 200,
  silenceThresholdMs: 750,
  maxSegmentDurationMs: 12_000,
}

/** What an engine gets: the given values, over those of their strategy. */
export function createSherpaRealtimeRuntimeConfig(overrides: Partial<SherpaRealtimeConfig> = {}): SherpaRealtimeConfig {
  // The strategy must be known before merging, since its defaults lie between the base and the
  // overrides. With the energy id and stepMs 800, the result has stepMs 800, vadFrameMs 20 from
  // the strategy and lengthMs 5000 from the base, and no silero fields.
  const { id, runtimeDefaults } = getSherpaRealtimeStrategyDefinition(overrides)
  // The resolved id goes last; otherwise an unknown id in the overrides would survive beside the
  // silero defaults chosen for it. A key that is present but undefined in the overrides still
  // replaces the default.
  return { ...SHERPA_REALTIME_RUNTIME_BASE, ...runtimeDefaults, ...overrides, sherpaStrategyId: id }
}

export const WHISPER_REALTIME_STRATEGY_IDS = { stdinV3: 'stdin.v3' } as const
export const DEFAULT_WHISPER_REALTIME_STRATEGY_ID = WHISPER_REALTIME_STRATEGY_IDS.stdinV3

/**
 * Returns a new object on each call, so a caller may extend its own without touching the exported
 * default.
 */
export const createWhisperRealtimeRuntimeConfig = () => ({ whisperStrategyId: DEFAULT_WHISPER_REALTIME_STRATEGY_ID })
/** @public */
export const DEFAULT_WHISPER_REALTIME_CONFIG = createWhisperRealtimeRuntimeConfig()
