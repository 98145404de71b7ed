/*
 * Lists the fields of the ML engine's dialog. The strategy switch holds the fields of the
 * strategies as children, and each shows only where it applies. Choosing another strategy clears
 * the known fields in the form and then fills in the values of the new one. Models that cannot
 * work offline have no such choice and get a shorter list.
 */
import { type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { labelled, VAD_MODE_OPTIONS } from '@renderer/features/transcribe/fields/field-parts'
import {
  createSherpaRealtimeRuntimeConfig,
  SHERPA_REALTIME_STRATEGIES,
  SHERPA_REALTIME_STRATEGY_IDS,
  type SherpaRealtimeConfig,
} from '@shared/constants/live/strategies'
import { I18nKey } from '@shared/i18n/keys'
import { createRealtimeVoiceEnhanceField, numbersOver, type SceneFieldOptions } from './field-parts'
import type { RealtimeSherpaSceneValues } from './scene-values'

type Field = FieldSchema<RealtimeSherpaSceneValues>

const { fixedWindowV1, energyVadTwoLineV1, sileroVadTwoLineV1 } = SHERPA_REALTIME_STRATEGY_IDS
const texts = I18nKey.settings.transcription

/**
 * Merged from left to right: where two strategies set the same field, the later one's default is
 * kept.
 */
const ALL_DEFAULTS: Partial<SherpaRealtimeConfig> = Object.assign(
  createSherpaRealtimeRuntimeConfig(),
  ...Object.values(SHERPA_REALTIME_STRATEGIES).map(({ runtimeDefaults }) => runtimeDefaults),
)
/**
 * Laid under a new strategy's values, so that a number of the strategy before does not linger in
 * the form.
 */
const NO_VALUES = Object.fromEntries(Object.keys(ALL_DEFAULTS).map((field) => [field, undefined]))
const number = numbersOver<RealtimeSherpaSceneValues>(ALL_DEFAULTS)

/**
 * With the energy strategy chosen, `energyOnly` fields return false and show, while `windowOnly`
 * and `sileroOnly` ones return true and are hidden.
 */
const shownFor = (strategy: string): Pick<Field, 'hiddenBy'> => ({
  hiddenBy: (values) => values.sherpaStrategyId !== strategy,
})
/**
 * The names follow the order of the ids in the array, so both must be changed together.
 */
const [windowOnly, energyOnly, sileroOnly] = [fixedWindowV1, energyVadTwoLineV1, sileroVadTwoLineV1].map(shownFor)

const strategy: Field = {
  key: 'sherpaStrategyId',
  type: FieldType.Switcher,
  ...labelled(I18nKey.params.vadMode.vadMode),
  data: [
    { ...VAD_MODE_OPTIONS.off, value: fixedWindowV1 },
    { ...VAD_MODE_OPTIONS.energy, value: energyVadTwoLineV1 },
    { ...VAD_MODE_OPTIONS.silero, value: sileroVadTwoLineV1 },
  ],
  // What the strategy does not know stays as the scope has it: only values are stored.
  effectBy: ({ sherpaStrategyId }, form) =>
    form.setValues({ ...NO_VALUES, ...createSherpaRealtimeRuntimeConfig({ sherpaStrategyId }) }),
  children: [
    number('lengthMs', texts.realtimeLengthMs, [2000, 60_000, 500], windowOnly),
    number('offlineBoundaryKeepMs', texts.offlineBoundaryKeepMs, [0, 4000, 50], windowOnly),
    number('vadFrameMs', texts.vadFrameMs, [10, 100, 5], energyOnly),
    number('vadEnergyThreshold', texts.vadEnergyThreshold, [0.005, 0.2, 0.005], energyOnly),
    number('vadMinSilenceMs', texts.vadMinSilenceMs, [100, 5000, 50], energyOnly),
    number('minDecodeSeconds', texts.minDecodeSeconds, [0.2, 10, 0.1], {
      // Shared by the energy and silero strategies, so it is hidden only for the fixed window.
      hiddenBy: (values) => values.sherpaStrategyId === fixedWindowV1,
    }),
    number('sileroThreshold', texts.sileroThreshold, [0.1, 0.95, 0.05], sileroOnly),
    number('sileroMinSilenceDuration', texts.sileroMinSilenceDuration, [0.1, 3, 0.05], sileroOnly),
    number('sileroMinSpeechDuration', texts.sileroMinSpeechDuration, [0.05, 2, 0.05], sileroOnly),
    number('sileroMaxSpeechDuration', texts.sileroMaxSpeechDuration, [3, 60, 1], sileroOnly),
  ],
}

/** A model that only recognises as it hears cuts by itself; it is told no more than when. */
export function createRealtimeSherpaSceneFields(options: SceneFieldOptions & { supportsOffline: boolean }): Field[] {
  const voiceEnhance = createRealtimeVoiceEnhanceField<RealtimeSherpaSceneValues>(options)
  if (!options.supportsOffline) {
    return [
      voiceEnhance,
      number('silenceThresholdMs', texts.silenceThresholdMs, [200, 5000, 100]),
      number('maxSegmentDurationMs', texts.maxSegmentDurationMs, [1000, 60_000, 500]),
    ]
  }
  // Step and backlog stand outside the switch, so they show whichever strategy is chosen.
  return [
    voiceEnhance,
    strategy,
    number('stepMs', texts.realtimeStepMs, [200, 5000, 100]),
    number('offlineMaxBacklogSec', texts.offlineMaxBacklogSec, [0.5, 10, 0.1]),
  ]
}
