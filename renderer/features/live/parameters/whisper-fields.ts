/*
 * Describes the settings form of a live whisper scene as a list of field schemas. Rows that suit
 * only some choices carry a `hiddenBy` predicate over the current form values, so one form serves
 * every `vadMode`. The segmentation part is built once, when the module loads; the exported
 * function puts it among the rows that depend on the caller's options.
 */
import { type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { labelled, slidersOver, VAD_MODE_OPTIONS } from '@renderer/features/transcribe/fields/field-parts'
import { defaultWhisperStreamParams } from '@shared/constants/live/defaults'
import {
  WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE,
  WHISPER_REALTIME_RMS_ADVANCE_BASE,
} from '@shared/constants/live/scenes'
import { I18nKey } from '@shared/i18n/keys'
import { createRealtimeVoiceEnhanceField, numbersOver, type SceneFieldOptions } from './field-parts'
import type { RealtimeWhisperSceneValues } from './scene-values'

type Field = FieldSchema<RealtimeWhisperSceneValues>

const { params } = I18nKey
const { vad, vadMode } = params
const texts = I18nKey.settings.transcription

/**
 * Later spreads win: where keys coincide, the stream defaults replace those of both scenes.
 */
const defaults = {
  ...WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE,
  ...WHISPER_REALTIME_RMS_ADVANCE_BASE,
  ...defaultWhisperStreamParams.advances,
}
const slider = slidersOver<RealtimeWhisperSceneValues>(defaults)
const number = numbersOver<RealtimeWhisperSceneValues>(defaults)

/**
 * Turns "shown in" into the schema's "hidden by". With `shownIn('rms', 'silero')`, the mode 'off'
 * is not in the list, so the row is hidden.
 */
const shownIn = (...modes: RealtimeWhisperSceneValues['vadMode'][]): Pick<Field, 'hiddenBy'> => ({
  hiddenBy: (values) => !modes.includes(values.vadMode),
})
/**
 * Names and entries are paired by position, so keep both in the same order.
 */
const [windowOnly, energyOnly, sileroOnly, pauses] = [
  shownIn('off'),
  shownIn('rms'),
  shownIn('silero'),
  shownIn('rms', 'silero'),
]

/**
 * The energy option is copied with the value 'rms', because the predicates above compare with
 * exactly that. The two rows labelled `vad.frameMs` have different keys and never show together.
 */
const segmentation: Field = {
  key: 'vadMode',
  type: FieldType.Switcher,
  ...labelled(vadMode.vadMode),
  data: [VAD_MODE_OPTIONS.off, { ...VAD_MODE_OPTIONS.energy, value: 'rms' }, VAD_MODE_OPTIONS.silero],
  children: [
    slider('vadThreshold', vad.threshold, [0.01, 0.99, 0.01], sileroOnly),
    slider('vadMinSpeechDurationMs', vad.minSpeech, [0, 1000, 50], sileroOnly),
    slider('vadMinSilenceDurationMs', vad.minSilence, [0, 1000, 50], pauses),
    slider('vadMaxSpeechDurationS', vad.maxSpeech, [5, 120, 1], sileroOnly),
    slider('vadSpeechPadMs', vad.speechPad, [0, 500, 10], sileroOnly),
    slider('vadSamplesOverlap', vad.samplesOverlap, [0, 0.5, 0.05], sileroOnly),
    slider('vadFrameMs', vad.frameMs, [50, 1000, 50], sileroOnly),
    number('keep', texts.whisperKeepContextMs, [0, 5000, 100], windowOnly),
    number('ingressLookahead', texts.whisperIngressLookaheadMs, [0, 2000, 100], windowOnly),
    number('startupWarmup', texts.whisperStartupWarmupMs, [0, 5000, 100], windowOnly),
    number('resetSilence', texts.whisperResetSilenceMs, [0, 5000, 100], windowOnly),
    number('rmsFrameMs', vad.frameMs, [10, 500, 10], energyOnly),
    number('vadEnergyThreshold', vadMode.energyThreshold, [0.001, 0.1, 0.001], energyOnly),
    number('minDecodeSeconds', texts.minDecodeSeconds, [0.1, 5, 0.1], pauses),
  ],
}

/**
 * `maxThreads` below 1 still gives a valid range: 0 becomes 1 to 1.
 */
export function createRealtimeWhisperSceneFields(options: SceneFieldOptions & { maxThreads: number }): Field[] {
  return [
    createRealtimeVoiceEnhanceField(options),
    {
      key: 'useGPU',
      type: FieldType.Switch,
      ...labelled(params.useGPU),
      // The child switch disappears without the GPU, so its value is cleared here; otherwise a
      // hidden `true` would stay in the form.
      effectBy({ useGPU }, form) {
        if (!useGPU) form.setFieldValue('flashAttn', false)
      },
      children: [
        {
          key: 'flashAttn',
          type: FieldType.Switch,
          ...labelled(params.flashAttn),
          hiddenBy: ({ useGPU }) => !useGPU,
        },
        number('threads', params.cpuThreads, [1, Math.max(1, options.maxThreads), 1], {
          hiddenBy: ({ useGPU }) => useGPU,
        }),
      ],
    },
    segmentation,
    number('step', texts.realtimeStepMs, [200, 5000, 100]),
    number('length', texts.realtimeLengthMs, [2000, 60_000, 1000]),
    { key: 'autoPunct', type: FieldType.Switch, ...labelled(params.autoPunct) },
  ]
}
