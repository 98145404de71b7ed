/*
 * Describes the transcription form as a list of fields, from the file name to the prompts, for
 * whisper and speech models alike. Options such as models, languages and thread count are closed
 * over when the list is built, while conditions read the current values to hide, lock or check a
 * field. Changes of model, language and GPU switch go to the effects, which correct the other
 * values. A second step then splits the finished list at the scene field and folds the rest into a
 * section.
 */
import { type FieldSchema, FieldType, type FormEntry } from '@renderer/components/form/field-schema'
import type { ComboboxData } from '@renderer/components/picker/combobox-data'
import { i18nT } from '@renderer/components/text/use-i18n'
import {
  isAsrModel,
  isEnabledTryOutputSimplified,
  isLanguageSelectableForModel,
  shouldDisabledLanguage,
  WHISPER_PARALLEL_DECODING_VALUES,
} from '@renderer/config/model-rules'
import {
  buildWhisperComputeRecommendationTrailing,
  decorateModelLibraryOptionsWithRecommendation,
} from '@renderer/features/downloads/recommendation/badges'
import type { RecommendationProfile } from '@renderer/features/downloads/recommendation/hints'
import { normalizeDefaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import { I18nKey } from '@shared/i18n/keys'
import type { AsrFileAdvances } from '@shared/types/whisper'
import { Box, Languages, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { VocalSeparationControl } from '../audio/model-switches'
import { filterLanguageOptionsForModel, modelAcceptsLanguage } from '../options/language-options'
import { TranscribeParamsFormKeyPath as Key, type ParamsFormValues } from '../values/form-values'
import { gpuEffect, languageEffect, modelEffect } from './field-effects'
import { labelled } from './field-parts'
import { sceneField } from './scene-field'
import { describeStretch } from './time-range'

export type ParamsField = FieldSchema<ParamsFormValues>

/**
 * What the fields need but the form's values don't hold. The optional members can be left out: the
 * file and name then show, and the recommendation profile counts as `null`.
 */
export interface FormFieldOptions {
  modelOptions: ComboboxData
  modelGroupHintBy?: (group: string) => ReactNode
  langOptions: ComboboxData
  /**
   * May be 0 or less; the list builder raises it to at least 1.
   */
  maxThreads: number
  defaultAsrFileAdvances?: AsrFileAdvances
  isVocalSeparationModelDownloaded?: boolean
  hideFile?: boolean
  hideName?: boolean
  /** Seconds. */
  fileDuration?: number
  /** For media of unknown length, of which no part can be pointed at. */
  hideTimeRange?: boolean
  disableGPU?: boolean
  recommendationProfile?: RecommendationProfile | null
}

/**
 * Shared by the input's limit, the check and its message, so the three can't drift apart.
 */
const MAX_PROMPTS = 50

const { params } = I18nKey
const texts = I18nKey.settings.transcription
/**
 * The test that hides whisper's own fields. It reads the model instead of the engine, because the
 * engine is updated later, by the model's effect.
 */
const isAsr = ({ model }: ParamsFormValues) => isAsrModel(model)

/**
 * The default advances are normalized once, when the field is made, and the effect uses that same
 * object until the list is rebuilt.
 */
function modelField(options: FormFieldOptions): ParamsField {
  const { modelOptions, recommendationProfile = null } = options
  const defaultAdvances = normalizeDefaultAsrFileAdvances({ advances: options.defaultAsrFileAdvances })
  return {
    key: Key.model,
    type: FieldType.Select,
    ...labelled(params.model),
    isMultiline: true,
    leftSection: Box,
    required: true,
    validateOnChange: true,
    data: decorateModelLibraryOptionsWithRecommendation({ options: modelOptions, recommendationProfile, t: i18nT }),
    renderGroupHint: options.modelGroupHintBy,
    // `before` has to be passed on: by now `values` names the new model, and the effect must know
    // which one it replaced.
    effectBy: (values, form, before) => modelEffect(values, form, defaultAdvances, before),
  }
}

const languageField = ({ langOptions }: FormFieldOptions): ParamsField => ({
  key: Key.language,
  type: FieldType.AutoComplete,
  label: params.language,
  isMultiline: true,
  leftSection: Languages,
  // These are the same two tests by which `modelEffect` decides whether the language was the
  // user's own choice. If they differ, a forced language could be remembered as a chosen one.
  disabledBy: ({ model }) => shouldDisabledLanguage(model) || !isLanguageSelectableForModel(model),
  // The choices follow the model, so a change of model narrows or widens the list without
  // rebuilding the fields.
  syncDataBy: ({ model }) => filterLanguageOptionsForModel(langOptions, model),
  // An empty language passes. Any other has to be one that the current model accepts, which
  // matters because the text can be typed freely.
  validate: (_, { model, language }) =>
    !language?.trim() || modelAcceptsLanguage(model, language) ? undefined : I18nKey.options.form.pleaseSelectOption,
  effectBy: languageEffect,
  // The choice itself is folded away, and may be an earlier run's.
  warningBy(values) {
    // The pair is a start and a length in seconds: `[90, 30]` is shown as the stretch from 90 to
    // 120 seconds. A missing range or a length of 0 gives no warning, nor does a speech model.
    const [start = 0, length = 0] = values.offsetRange ?? []
    if (!values.isOffset || !length || isAsr(values)) return undefined
    return `${i18nT(params.IsOffset)}: ${describeStretch([start, length])}`
  },
  children: [
    {
      key: Key.tryOutputSimplified,
      type: FieldType.Switch,
      ...labelled(params.tryOutputSimplified),
      // The language and model effects switch the value off by this same test, so the switch isn't
      // hidden while still on.
      hiddenBy: ({ model, language }) => !isEnabledTryOutputSimplified(model, language),
    },
  ],
})

/**
 * The children form two sets that never show together: flash attention and parallel decoding with
 * the GPU on, the thread slider with it off. For speech models the switch and all its children are
 * hidden.
 */
function gpuField({ disableGPU, maxThreads, recommendationProfile = null }: FormFieldOptions): ParamsField {
  const withGpu = { hiddenBy: (values: ParamsFormValues) => isAsr(values) || !values.isUseGPU }
  return {
    key: Key.isUseGPU,
    type: FieldType.Switch,
    ...labelled(params.useGPU),
    hiddenBy: isAsr,
    disabled: disableGPU,
    // Takes the current switch state, so the recommendation beside the switch changes along with
    // it.
    trailingBy: ({ isUseGPU: useGpu }) =>
      buildWhisperComputeRecommendationTrailing({ useGpu, recommendationProfile, t: i18nT }),
    // The wrapper drops the third argument. `gpuEffect` takes a platform in that place, and passed
    // directly it would receive the values before the change instead.
    effectBy: (values, form) => gpuEffect(values, form),
    children: [
      { key: Key.flashAttn, type: FieldType.Switch, ...labelled(params.flashAttn), ...withGpu },
      {
        key: Key.parallelDecoding,
        type: FieldType.Switcher,
        ...labelled(params.parallelDecoding),
        ...withGpu,
        data: WHISPER_PARALLEL_DECODING_VALUES.map((value) =>
          value === 'auto' ? { value, ...labelled(params.parallelDecodingAuto) } : value,
        ),
      },
      {
        key: Key.threads,
        type: FieldType.Slider,
        ...labelled(params.cpuThreads),
        // The opposite of `withGpu`, apart from speech models, which hide both.
        hiddenBy: (values) => isAsr(values) || values.isUseGPU,
        min: 1,
        max: maxThreads,
        step: 1,
      },
    ],
  }
}

/** One list for all engines: the fields that only whisper knows hide for the other models. */
export function createWhisperFormFields(given: FormFieldOptions): ParamsField[] {
  // Given 0 threads, the slider would run from 1 to 0; raised to 1, it has a valid range of one
  // value. The scene field gets the same raised number.
  const options = { ...given, maxThreads: Math.max(1, given.maxThreads) }
  const { hideFile = false, hideName = false, isVocalSeparationModelDownloaded, maxThreads } = options
  const { fileDuration, hideTimeRange } = options
  // The order counts: whatever stands before the scene field stays in sight, and the rest is
  // folded away. A hidden file or name stays in the list, marked as hidden, so the positions don't
  // shift.
  return [
    { key: Key.file, type: FieldType.Input, label: params.file, isMultiline: true, disabled: true, hidden: hideFile },
    {
      key: Key.name,
      type: FieldType.Input,
      label: params.title,
      isMultiline: true,
      startIcon: <Pencil size={14} />,
      hidden: hideName,
      required: true,
      validateOnChange: true,
      validateOnBlur: true,
    },
    modelField(options),
    languageField(options),
    sceneField({ maxThreads, fileDuration, hideTimeRange }),
    gpuField(options),
    { key: Key.isTranslateToEnglish, type: FieldType.Switch, ...labelled(params.translateToEnglish), hiddenBy: isAsr },
    {
      key: Key.vocalSeparation,
      type: FieldType.Component,
      ...labelled(texts.vocalSeparation),
      ui: { tag: texts.realtimeWarmup.experimental },
      // `Boolean` turns a value that isn't set yet into an off switch.
      render: ({ value, onChange, disabled }) => (
        <VocalSeparationControl
          {...{ onChange, disabled }}
          value={Boolean(value)}
          isModelDownloaded={isVocalSeparationModelDownloaded}
        />
      ),
    },
    {
      key: Key.prompts,
      type: FieldType.TagInput,
      label: params.prompts,
      desc: params.promptsDesc,
      placeholder: params.promptsPlaceholder,
      isMultiline: true,
      hiddenBy: isAsr,
      max: MAX_PROMPTS,
      // The form's own check would count characters.
      validate: (_, { prompts }) =>
        prompts.length > MAX_PROMPTS ? i18nT(params.tooManyPrompts, { max: MAX_PROMPTS }) : undefined,
    },
  ]
}

/** Leaves in sight what every transcription needs, and folds the rest away. */
export function foldAdvancedFields(fields: ParamsField[]): FormEntry<ParamsFormValues>[] {
  // With the list above the index is 4, so file, name, model and language stay outside and the
  // other five go into the section. The scene field must be present: an index of -1 would fold
  // away just the last field.
  const firstAdvanced = fields.findIndex(({ key }) => key === Key.fileScenePreset)
  return [
    ...fields.slice(0, firstAdvanced),
    { type: FieldType.Section, label: params.moreOptions, fields: fields.slice(firstAdvanced) },
  ]
}
