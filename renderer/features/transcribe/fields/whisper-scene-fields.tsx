/*
 * Lists the advanced fields of whisper's scene dialog: noise reduction, ways of splitting the
 * audio, an optional time range and the decoding settings. Most of the list is fixed and built
 * once when the module loads; the time range depends on the file and is made per call. Small
 * conditions on the form's values decide which child fields show, and the splitting field also
 * keeps the voice detection flag in line with the chosen mode.
 */
import { type FieldSchema, FieldType } from '@renderer/components/form/field-schema'
import { WHISPER_VAD_MODE_VALUES } from '@renderer/config/model-rules'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import { WhisperStrategy } from '@shared/types/whisper'
import { TranscribeParamsFormKeyPath as Key, type ParamsFormValues } from '../values/form-values'
import { denoiseField, labelled, slidersOver, vadModeField } from './field-parts'
import { TimeRange } from './time-range'

type Field = FieldSchema<ParamsFormValues>

/** For the saved defaults, which belong to no file. */
const ASSUMED_DURATION_S = 30

const { params } = I18nKey
const { vad, vadMode, limitSegment, strategy, fallback } = params
/**
 * Slider keys such as those under `fallback` or `strategy` are nested paths, looked up in
 * whisper's default parameters.
 */
const slider = slidersOver<ParamsFormValues>(defaultWhisperParams)

/**
 * Turns a "show when" test into the "hide when" test that a field expects, so the conditions below
 * can be written positively.
 */
const shownIf = (test: (values: ParamsFormValues) => boolean): Pick<Field, 'hiddenBy'> => ({
  hiddenBy: (values) => !test(values),
})
/**
 * A missing mode counts as `off`, so values without one show the text splitting fields.
 */
const splitsByText = (values: ParamsFormValues) => (values.vadMode ?? 'off') === 'off'
const sileroOnly = shownIf((values) => values.vadMode === 'silero')
const energyOnly = shownIf((values) => values.vadMode === 'energy')
/**
 * Needs both the mode and the switch: the switch may still be on while another mode hides it, and
 * its children then have to stay hidden too.
 */
const limitOnly = shownIf((values) => splitsByText(values) && values.isLimitSegment)
const temperatureOnly = shownIf((values) => values.fallback.isUseTemperature)

/**
 * Carries three sets of sliders, for silero, energy and text splitting, of which one set shows at
 * a time.
 */
const splitting: Field = {
  ...vadModeField(WHISPER_VAD_MODE_VALUES),
  // `useVad` is derived from the mode and has no field of its own here: `energy` and `silero` make
  // it true, `off` makes it false. Choosing `off` also resets the length limit, so text splitting
  // starts without one.
  effectBy(values, form) {
    form.setFieldValue(Key.useVad, !splitsByText(values))
    if (splitsByText(values)) form.setFieldValue(Key.isLimitSegment, false)
  },
  children: [
    slider(Key.vadThreshold, vad.threshold, [0, 1, 0.05], sileroOnly),
    slider(Key.vadMinSpeechDurationMs, vad.minSpeech, [0, 1000, 50], sileroOnly),
    slider(Key.vadMinSilenceDurationMs, vad.minSilence, [0, 1000, 50], sileroOnly),
    slider(Key.vadMaxSpeechDurationS, vad.maxSpeech, [5, 120, 1], sileroOnly),
    slider(Key.vadSpeechPadMs, vad.speechPad, [0, 500, 10], sileroOnly),
    slider(Key.vadMergeGapMs, vad.mergeGap, [0, 500, 10], sileroOnly),
    slider(Key.energyThreshold, vadMode.energyThreshold, [0, 0.2, 0.005], energyOnly),
    slider(Key.energyMinSilenceMs, vadMode.energyMinSilence, [50, 2000, 50], energyOnly),
    slider(Key.noSpeechThreshold, params.noSpeechThreshold, [0, 1, 0.1], shownIf(splitsByText)),
    {
      key: Key.isLimitSegment,
      type: FieldType.Switch,
      label: limitSegment.title,
      tooltip: limitSegment.tip,
      ...shownIf(splitsByText),
      children: [
        slider(Key.segment.maxLen, limitSegment.maxLen, [1, 1000, 1], limitOnly),
        { key: Key.segment.splitOnWord, type: FieldType.Switch, ...labelled(limitSegment.splitOnWord), ...limitOnly },
      ],
    },
  ],
}

/**
 * A function, because the slider's end is the file's duration. Switching `isOffset` off hides the
 * range, but nothing here clears the stored stretch, so the flag tells whether it counts.
 */
const timeRange = (fileDuration: number): Field => ({
  key: Key.isOffset,
  type: FieldType.Switch,
  label: params.IsOffset,
  tooltip: params.offsetRangeTip,
  children: [
    {
      key: Key.offsetRange,
      type: FieldType.Component,
      ...labelled(params.offsetRange),
      ...shownIf((values) => values.isOffset),
      isMultiline: true,
      // Reads the range from `formValue`, where it has its proper type.
      render: ({ formValue, onChange, disabled }) => (
        <TimeRange {...{ fileDuration, onChange, disabled }} value={formValue.offsetRange} />
      ),
    },
  ],
})

/**
 * Nothing here depends on the file, so the same list serves all calls.
 */
const decoding: Field[] = [
  {
    key: Key.strategy.type,
    type: FieldType.Switcher,
    label: strategy.title,
    tooltip: strategy.tip,
    data: [
      { value: WhisperStrategy.Greedy, label: strategy.greedy, tooltip: strategy.greedyTip },
      { value: WhisperStrategy.BeamSearch, label: strategy.beamSearch, tooltip: strategy.beamSearchTip },
    ],
    children: [
      slider(Key.strategy.bestOf, strategy.bestOf, [0, 8, 1], {
        // Each strategy hides the other's slider: greedy shows `bestOf` and beam search shows
        // `beamSize`. Hiding changes no value, so both numbers remain in the form.
        hiddenBy: (values) => values.strategy.type === WhisperStrategy.BeamSearch,
      }),
      slider(Key.strategy.beamSize, strategy.beamSize, [0, 8, 1], {
        hiddenBy: (values) => values.strategy.type === WhisperStrategy.Greedy,
      }),
    ],
  },
  slider(Key.maxContext, params.maxContext, [0, 1000, 1], { desc: params.maxContextDesc }),
  slider(Key.fallback.entropyThreshold, fallback.entropyThreshold, [0, 10, 0.1], {
    desc: fallback.entropyThresholdDesc,
  }),
  slider(Key.fallback.logProbabilityThreshold, fallback.logProbabilityThreshold, [-10, 0, 0.1], {
    desc: fallback.logProbabilityThresholdDesc,
  }),
  {
    key: Key.fallback.isUseTemperature,
    type: FieldType.Switch,
    ...labelled(fallback.useTemperature),
    children: [
      slider(Key.fallback.temperature, fallback.temperature, [0, 1, 0.1], temperatureOnly),
      slider(Key.fallback.temperatureIncrements, fallback.temperatureIncrements, [0, 1, 0.1], temperatureOnly),
    ],
  },
]

/** The fields of the whisper scene dialog. */
export function createWhisperSceneAdvancedFields(
  file: { fileDuration?: number; hideTimeRange?: boolean } = {},
): Field[] {
  // A missing duration becomes 0, and anything not above 0 is replaced by 30 seconds, since the
  // range slider needs a positive end. A file of 95.4 seconds keeps its own length.
  // `hideTimeRange` leaves the field out altogether, whatever the duration.
  const { fileDuration = 0, hideTimeRange } = file
  return [
    denoiseField((values) => values.vocalSeparation),
    splitting,
    {
      key: Key.suppressNonSpeechTokens,
      type: FieldType.Switch,
      ...labelled(params.suppressNonSpeechTokens),
      // Only a warning: both settings keep their values, and the user decides whether to combine
      // them.
      warningBy: (values) =>
        values.suppressNonSpeechTokens && values.vadMode !== 'off' ? params.suppressNstVadWarning : undefined,
    },
    ...(hideTimeRange ? [] : [timeRange(fileDuration > 0 ? fileDuration : ASSUMED_DURATION_S)]),
    ...decoding,
  ]
}
