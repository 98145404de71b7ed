/*
 * Connects the recommendation functions to React. Each hook reads the benchmark profile, adds the
 * translator where a text is needed, and passes both on with the caller's value. Nothing is
 * memoised here, so the hint is worked out again on each render.
 */
import type { ComboboxData } from '@renderer/components/picker/combobox-data'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecommendationProfile } from '@renderer/store/benchmark.store'
import type { WhisperGPUEngine } from '@shared/types/enums'
import {
  buildWhisperComputeRecommendationTrailing,
  decorateDefaultModelOptionsWithRecommendation,
  decorateModelLibraryOptionsWithRecommendation,
} from './badges'
import { resolveModelLibraryRecommendation, resolveWhisperGpuEngineRecommendation } from './hints'

/** Models to choose from, with what the latest benchmark says of each. */
export function useModelOptionHints(options: ComboboxData): ComboboxData {
  // Both hooks run unconditionally while the object is built, which keeps their order the same on
  // each render, as React requires.
  const question = { options, recommendationProfile: useRecommendationProfile(), t: useI18n() }
  return decorateModelLibraryOptionsWithRecommendation(question)
}

export function useDefaultModelOptionHints(options: ComboboxData): ComboboxData {
  const question = { options, recommendationProfile: useRecommendationProfile(), t: useI18n() }
  return decorateDefaultModelOptionsWithRecommendation(question)
}

/**
 * Takes no translator: the caller gets the bare hint and has to word it itself.
 */
export const useModelHint = (model: string) =>
  resolveModelLibraryRecommendation({ model, recommendationProfile: useRecommendationProfile() })

export const useGpuEngineHint = (engine: WhisperGPUEngine) =>
  resolveWhisperGpuEngineRecommendation({ engine, recommendationProfile: useRecommendationProfile() })

/**
 * An undefined choice is passed on as it is. The result is undefined when the choice agrees with
 * the benchmark.
 */
export function useComputeHint(useGpu: boolean | undefined) {
  const question = { useGpu, recommendationProfile: useRecommendationProfile(), t: useI18n() }
  return buildWhisperComputeRecommendationTrailing(question)
}
