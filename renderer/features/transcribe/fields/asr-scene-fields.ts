/*
 * Builds the advanced controls for scenes of the ML engine's speech models. The list is made from
 * shared field parts and sliders whose defaults come from one merged object. The voice detection
 * mode then decides which of its child sliders are shown, through conditions on the draft.
 */
import type { FieldSchema } from '@renderer/components/form/field-schema'
import { defaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import { VAD_MODE_VALUES } from '@shared/constants/transcribe/scenes'
import { I18nKey } from '@shared/i18n/keys'
import type { AsrSceneDraft } from '../scenes/scene-rules'
import { DEFAULT_ASR_FILE_PARAMS } from '../values/form-values'
import { denoiseField, slidersOver, vadModeField } from './field-parts'

const { vad, vadMode, cpuThreads } = I18nKey.params
const { minSegmentDurationMs, maxSegmentDurationMs, realtimeLengthMs } = I18nKey.settings.transcription

/**
 * The sliders look their defaults up by key in a single object, and the thread count isn't part of
 * the advances, so it is merged in.
 */
const slider = slidersOver<AsrSceneDraft>({ ...defaultAsrFileAdvances, threads: DEFAULT_ASR_FILE_PARAMS.threads })
/**
 * `hiddenBy` is true when a field should go, hence the negated test. In `off` mode both groups
 * disappear.
 */
const sileroOnly = { hiddenBy: (draft: AsrSceneDraft) => draft.vadMode !== 'silero' }
const energyOnly = { hiddenBy: (draft: AsrSceneDraft) => draft.vadMode !== 'energy' }

export function createMlEngineAsrSceneAdvancedFields({
  maxThreads,
}: {
  maxThreads: number
}): FieldSchema<AsrSceneDraft>[] {
  // Sliders without a condition, such as padding and the segment limits, stay in all modes. A
  // `maxThreads` of 0 gives the thread slider the range 1 to 1 instead of 1 to 0.
  return [
    denoiseField(),
    slider('threads', cpuThreads, [1, Math.max(1, maxThreads), 1]),
    {
      ...vadModeField(VAD_MODE_VALUES),
      children: [
        slider('sileroPositiveThreshold', vad.sileroPositiveThreshold, [0.1, 0.95, 0.05], sileroOnly),
        slider('sileroMinSpeechDuration', vad.sileroMinSpeechDuration, [0.05, 2, 0.05], sileroOnly),
        slider('sileroMaxSpeechDuration', vad.sileroMaxSpeechDuration, [5, 60, 1], sileroOnly),
        slider('vadPaddingMs', vad.speechPad, [0, 800, 20]),
        slider('sileroStartBacktrackMs', vad.sileroStartBacktrack, [0, 800, 20], sileroOnly),
        slider('energyThreshold', vadMode.energyThreshold, [0.005, 0.2, 0.005], energyOnly),
        slider('energyMinSilenceMs', vadMode.energyMinSilence, [50, 2000, 50], energyOnly),
        slider('vadMinSegmentMs', minSegmentDurationMs, [200, 8000, 20]),
        slider('vadMaxSegmentMs', maxSegmentDurationMs, [2000, 60_000, 100]),
        slider('vadSplitSearchWindowMs', realtimeLengthMs, [200, 5000, 20]),
      ],
    },
  ]
}
