/*
 * Checks which hints a benchmark profile leads to: on the options of a model list, on the compute
 * mode and on the GPU engine. A fixed profile runs through the real decorators with the real
 * texts, so the expected tooltips cover both the choice of a hint and its wording.
 */
import '@renderer/testing/texts'
import { flattenComboboxData } from '@renderer/components/picker/combobox-data'
import { i18nT as t } from '@renderer/components/text/use-i18n'
import { WhisperGPUEngine, WhisperModel } from '@shared/types/enums'
import { expect, test } from 'vitest'
import {
  buildWhisperComputeRecommendationTrailing,
  decorateDefaultModelOptionsWithRecommendation as decorateDefault,
  decorateModelLibraryOptionsWithRecommendation as decorateLibrary,
} from './badges'
import {
  type RecommendationProfile,
  resolveRecommendedSherpaModel,
  resolveWhisperGpuEngineRecommendation,
} from './hints'

/**
 * The spread is shallow: a section given in `change` replaces the whole section, so a test that
 * alters one field has to copy the others itself.
 */
const profileWith = (change: Partial<RecommendationProfile['recommendedConfig']> = {}): RecommendationProfile => ({
  recommendedConfig: {
    fileTranscribe: {
      preferredEngine: 'whisper',
      whisperPreferredModel: WhisperModel.Base,
      whisperPreferredProvider: 'CUDA',
      whisperUseGpu: true,
    },
    homeRealtime: {
      preferredEngine: 'sherpa-onnx',
      sherpaPreferredModel: 'en-zipformer-onnx',
      whisperUseGpu: false,
      whisperPreset: 'general',
    },
    globalRealtime: { preferredEngine: 'sherpa-onnx', preferredModel: 'en-zipformer-onnx' },
    gpuEngine: { preferredProvider: 'CUDA' },
    ...change,
  },
})
const recommendationProfile = profileWith()
const HEAVY = 'Above the recommended tier. Base or smaller is safer.'

// After the model come the tooltip in the library and the one as default model. A recommended
// model gets its title in front only in the second; a warning reads the same in both.
// `ko-zipformer-onnx` counts as recommended although the profile names `en-zipformer-onnx`.
test.each([
  ['Base', 'Recommended Whisper model.', 'Base · Recommended Whisper model.'],
  ['BaseEnglish', undefined, undefined],
  ['Small', HEAVY, HEAVY],
  ['ko-zipformer-onnx', 'Recommended realtime model.', 'Korean · Recommended realtime model.'],
  ['qwen3-asr', undefined, undefined],
])('the hint for %s, in a library and as the default model', (value, ...tooltips) => {
  const options = [{ group: 'Models', items: [{ value, label: value }] }]
  const decorated = [decorateLibrary, decorateDefault].map((decorate) =>
    decorate({ options, recommendationProfile, t }),
  )
  // Both lists hold one option, so the first flattened entry is the one under test. An option
  // without a hint gives undefined.
  expect(decorated.map((list) => flattenComboboxData(list)[0]?.trailing?.tooltip)).toEqual(tooltips)
  expect(decorated[0]).toMatchObject([{ group: 'Models' }])
  // Without a profile the very same array has to come back, not an equal copy.
  expect(decorateLibrary({ options, t })).toBe(options)
})

test('a home screen on the streaming engine that names no model recommends none', () => {
  // The other fields are copied so that only the model name goes missing.
  const homeRealtime = { ...recommendationProfile.recommendedConfig.homeRealtime, sherpaPreferredModel: '' }
  expect(resolveRecommendedSherpaModel(profileWith({ homeRealtime }))).toBeUndefined()
})

test('compute and GPU engine are flagged when they differ from the recommendation', () => {
  const trailing = (useGpu: boolean) => buildWhisperComputeRecommendationTrailing({ useGpu, recommendationProfile, t })
  expect(trailing(true)).toBeUndefined()
  expect(trailing(false)?.tooltip).toMatch(/differs from the benchmark recommendation of GPU/)

  const onVulkan = (profile: RecommendationProfile) =>
    resolveWhisperGpuEngineRecommendation({ engine: WhisperGPUEngine.Vulkan, recommendationProfile: profile })
  expect(onVulkan(recommendationProfile)).toMatchObject({ tone: 'warning', recommendedEngine: 'CUDA' })
  // Vulkan differs from Metal too, yet no hint is expected, so a mismatch alone does not lead to a
  // warning.
  expect(onVulkan(profileWith({ gpuEngine: { preferredProvider: 'Metal' } }))).toBeUndefined()
})
