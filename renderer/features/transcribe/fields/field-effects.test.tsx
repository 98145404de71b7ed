import { useDeviceStore } from '@renderer/store/devices.store'
import { resolveAsrFileAdvancesByPreset } from '@shared/constants/transcribe/asr-advances'
import { WhisperModel } from '@shared/types/enums'
import { expect, test } from 'vitest'
import { defaultTranscribeParamsFormValues, engineOfModel, type ParamsFormValues } from '../values/form-values'
import { gpuEffect, languageEffect, modelEffect } from './field-effects'

/**
 * `values` is what the effect reads and `after` collects what it writes, so the input stays as it
 * was. The merge is shallow, so a written `asr` block replaces the whole earlier one.
 */
function formWith(given: object) {
  const values = { ...defaultTranscribeParamsFormValues, ...given } as ParamsFormValues
  const after = { ...values }
  return { values, after, form: { setValues: (change: object) => void Object.assign(after, change) } }
}

// The form starts with the `noisy` advances, and `course` is the default handed in, so the last
// column tells whether the advances were kept. From Tiny to qwen3-asr they are replaced; from
// ru-zipformer-onnx to qwen3-asr they stay.
test.each([
  ['Tiny', 'qwen3-asr', 'it', 'auto', 'course'],
  ['Tiny', 'qwen3-asr', 'ja', 'ja', 'course'],
  ['Tiny', 'ru-zipformer-onnx', 'ja', 'ru', 'course'],
  ['qwen3-asr', 'en-zipformer-onnx', 'ja', 'en', 'course'],
  ['ru-zipformer-onnx', 'en-zipformer-onnx', 'ru', 'en', 'noisy'],
  ['ru-zipformer-onnx', 'qwen3-asr', 'ru', 'auto', 'noisy'],
  ['qwen3-asr', 'TinyEnglish', 'ja', 'en', 'noisy'],
  ['TinyEnglish', 'Tiny', 'en', 'auto', 'noisy'],
])('from %s to %s the language %s becomes %s, with the scene %s', (before, model, language, expected, vadPreset) => {
  const asr = { ...defaultTranscribeParamsFormValues.asr, advances: resolveAsrFileAdvancesByPreset('noisy') }
  // The model is already the new one while the engine is still that of the old one, which is the
  // state in which `modelEffect` expects the values.
  const { values, after, form } = formWith({ engine: engineOfModel(before), model, language, asr })
  modelEffect(values, form, resolveAsrFileAdvancesByPreset('course'), { model: before as ParamsFormValues['model'] })
  expect(after).toMatchObject({ language: expected, engine: engineOfModel(model), asr: { advances: { vadPreset } } })
})

// Looking at TinyEnglish turns `ja` into `en`, but `ja` is kept in the `asr` block and returns
// with Tiny.
test.each([
  ['TinyEnglish', 'ja', 'en'],
  ['qwen3-asr', 'it', 'auto'],
] as const)('behind %s, the chosen language %s comes back', (looked, language, meanwhile) => {
  const { values, after, form } = formWith({ model: looked, language })
  const advances = resolveAsrFileAdvancesByPreset('course')
  modelEffect(values, form, advances, { model: WhisperModel.Tiny })
  expect(after.language).toBe(meanwhile)
  // Spreading `after` carries over the language that the first call stored in `asr`.
  modelEffect({ ...after, model: WhisperModel.Tiny }, form, advances, { model: looked as ParamsFormValues['model'] })
  expect(after.language).toBe(language)
})

test('simplified output goes with the language that it needs', () => {
  const { values, after, form } = formWith({ model: 'LargeV3', language: 'en', tryOutputSimplified: true })
  languageEffect(values, form)
  expect(after.tryOutputSimplified).toBe(false)
})

test.each([
  [false, 'NVIDIA', true, 'warning.adviceToSwitchGPU'],
  [true, 'NVIDIA', true, undefined],
  [true, 'Intel', true, 'warning.adviceNoGPU'],
  [true, 'Intel', false, undefined],
])('a large model with GPU %s, a card by %s and Windows %s warns %s', (isUseGPU, vendor, isWindowsPlatform, key) => {
  // Only the GPU vendors matter here, so the rest of the system info is left out.
  useDeviceStore.setState({ systemInfo: { gpu: { vendor: [vendor] } } as never })
  const { values, after, form } = formWith({ model: 'LargeV3', isUseGPU, flashAttn: true })
  expect(gpuEffect(values, form, { isWindowsPlatform, isMacPlatform: false }).i18nKey).toBe(key)
  expect(after.flashAttn).toBe(isUseGPU)
})
