import type { FormEntry } from '@renderer/components/form/field-schema'
import { useRecommendationProfile } from '@renderer/store/benchmark.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useWhisperLanguageOptions } from '../options/language-options'
import { useModelOptions } from '../options/model-options'
import type { TranscribeFormValues } from '../values/form-values'
import { createWhisperFormFields, type FormFieldOptions, foldAdvancedFields, type ParamsField } from './form-fields'

type Overrides = Partial<FormFieldOptions>

function useFields(includeSherpaModel: boolean, given: Overrides = {}): ParamsField[] {
  // Callers may write their overrides in place; the list stays the same while their members do.
  const overrides = useShallow((latest: Overrides) => latest)(given)
  const models = useModelOptions(includeSherpaModel)
  const langOptions = useWhisperLanguageOptions()
  const maxThreads = useDeviceStore((store) => store.threads)
  const defaultAsrFileAdvances = useConfigStore((store) => store.defaultAsrFileAdvances)
  const recommendationProfile = useRecommendationProfile()
  const isVocalSeparationModelDownloaded = useConfigStore((store) => store.isVocalSeparationModelDownloaded)

  return useMemo(
    () =>
      createWhisperFormFields({
        modelOptions: models.availableModelOptions,
        modelGroupHintBy: (group) =>
          models.availableModelHintGroups.includes(group) && (
            <p className="py-1.5 pr-2 pl-4 text-muted-foreground text-xs">{models.emptyModelGroupHintLabel}</p>
          ),
        ...{ langOptions, maxThreads, defaultAsrFileAdvances, isVocalSeparationModelDownloaded, recommendationProfile },
        ...overrides,
      }),
    [
      models,
      langOptions,
      maxThreads,
      defaultAsrFileAdvances,
      isVocalSeparationModelDownloaded,
      recommendationProfile,
      overrides,
    ],
  )
}

/** The form of one file, with the downloaded models of every engine. */
export function useTranscribeFormFields(overrides?: Overrides): FormEntry<TranscribeFormValues>[] {
  const fields = useFields(true, overrides)
  // No field takes the `asr` block away, so values that have one keep it.
  return useMemo(() => foldAdvancedFields(fields) as unknown as FormEntry<TranscribeFormValues>[], [fields])
}

/** The same fields as a plain list to choose from, with whisper models only. */
export const useWhisperFormFields = (overrides?: Overrides) => useFields(false, overrides)
