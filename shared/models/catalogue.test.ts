/*
 * Checks the model catalogue's tables against each other and against the small rules built on
 * them. The first tests walk whole tables, so a new model is covered as soon as it has a row. The
 * later ones feed single cases to the functions that choose by platform, language, weight, size or
 * path. Nothing is downloaded and no disk is read.
 */
import { en } from '@shared/i18n/en'
import { platformFlagsOf, resolveRuntimePlatform } from '@shared/runtime-platform'
import { expect, test } from 'vitest'
import { resolveVocalSeparationModelConfig } from './auxiliary-models'
import { formatFileSize, MODEL_BADGE_LABEL_KEYS } from './manifest'
import {
  ML_ENGINE_ASR_MODEL_CONFIGS,
  ML_ENGINE_ASR_MODEL_FILES,
  MlEngineAsrModelData,
  resolveAvailableMlEngineAsrModels,
  resolveMlEngineAsrModelLanguage,
} from './ml-engine-models'
import { validateModelMoveDestination } from './move-destination'
import { findPublishedModel, isDownloadable } from './publishers'
import { SHERPA_ONNX_REQUIRED_FILES } from './required-files'
import { SherpaOnnxModelData } from './streaming-models'
import { isHeavierThanRecommendedWhisperModel, WhisperFileNameMapToModel, WhisperModelData } from './whisper-models'

test('every key that the catalogue names has an English text', () => {
  const translated = [...Object.values(SherpaOnnxModelData), ...Object.values(MlEngineAsrModelData)]
  const keys = [
    ...Object.values(WhisperModelData).map(({ desc }) => desc),
    ...translated.flatMap(({ title, desc }) => [title, desc!]),
    ...Object.values(MODEL_BADGE_LABEL_KEYS),
  ]
  // Object() turns a missing step into an empty object, so a wrong key ends as undefined and is
  // listed instead of throwing halfway.
  const textOf = (key: string) => key.split('.').reduce<unknown>((texts, name) => Object(texts)[name], en)
  expect(keys.filter((key) => typeof textOf(key) !== 'string')).toEqual([])
})

test("the publishers' files make a complete folder of every recogniser", () => {
  const wanted = [
    ...Object.values(SherpaOnnxModelData).map(({ url }) => ({ url, sets: [SHERPA_ONNX_REQUIRED_FILES] })),
    ...Object.values(MlEngineAsrModelData).map(({ url, model }) => ({
      url,
      sets: ML_ENGINE_ASR_MODEL_FILES[ML_ENGINE_ASR_MODEL_CONFIGS[model].arch],
    })),
  ]
  // Six streaming models and three of the ML engine. The count keeps the loop from passing on an
  // empty list.
  expect(wanted).toHaveLength(9)
  for (const { url, sets } of wanted) {
    // The lookup answers for publisher addresses only, so this test needs a build without a model
    // server.
    const names = findPublishedModel(url)!.files.map(({ name }) => name)
    // An entry lists alternative names and one of them is enough, but a single set must have all
    // its entries met.
    const isComplete = sets.some((set) => set.every((entry) => entry.some((name) => names.includes(name))))
    expect(isComplete, url).toBe(true)
  }
})

test('whisper models have files of their own, and only the community Chinese ones lack a public source', () => {
  expect(Object.keys(WhisperFileNameMapToModel)).toHaveLength(24)
  const unavailable = Object.values(WhisperModelData).filter(({ url }) => !isDownloadable(url))
  // Comparing with six times true checks the number of such models and the badge of each in one
  // go.
  expect(unavailable.map(({ badges }) => badges?.includes('unverified'))).toEqual(Array(6).fill(true))
  expect(WhisperModelData.TinyEnglish.coreml).toEqual({
    url: expect.stringMatching(/\/ggml-tiny\.en-encoder\.mlmodelc\.zip$/),
    fileName: 'tiny.en-encoder.mlmodelc',
  })
})

test.each([
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', ['qwen3-asr', 'parakeet'], 'mlpackage'],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64)', ['qwen3-asr', 'parakeet'], 'onnx'],
  ['Mozilla/5.0 (X11; Linux x86_64)', ['qwen3-asr'], 'onnx'],
])('what is offered on %s', (userAgent, recognisers, separationFormat) => {
  const flags = platformFlagsOf(resolveRuntimePlatform({ navigator: { userAgent } }))
  expect(resolveAvailableMlEngineAsrModels(flags)).toEqual(recognisers)
  // The format column holds with a model server. Without one, the next line expects ONNX on every
  // platform.
  expect(resolveVocalSeparationModelConfig(flags, true).sources[0]).toMatch(`fp16.${separationFormat}.zip`)
  expect(resolveVocalSeparationModelConfig(flags, false).modelFileName).toMatch(/\.onnx$/)
})

// "constructor" stands for names that every object inherits: they must not pass for a model.
test.each([
  ['parakeet', 'no', 'nb'],
  ['parakeet', 'zh', 'auto'],
  ['qwen3-asr', 'no', 'auto'],
  ['qwen3-asr', 'yue', 'yue'],
  ['qwen3-asr', '', 'auto'],
  ['constructor', 'fr', 'auto'],
])('%s runs "%s" as "%s"', (model, language, expected) => {
  expect(resolveMlEngineAsrModelLanguage(model, language)).toBe(expected)
})

test.each([
  ['LargeV3TurboQ5', 'Medium', true],
  ['BaseChinese', 'Base', false],
  ['LargeV3', 'qwen3-asr', false],
])('%s is heavier than %s: %s', (model, recommendedModel, expected) => {
  expect(isHeavierThanRecommendedWhisperModel({ model, recommendedModel })).toBe(expected)
})

test('sizes turn to gigabytes at 1024 MB', () => {
  // The unit is chosen before rounding, so one byte less than a gigabyte still shows as "1024.0
  // MB".
  expect([121_966_179, 2 ** 30 - 1, 2 ** 30].map(formatFileSize)).toEqual(['116.3 MB', '1024.0 MB', '1.0 GB'])
})

// "/data/models-2" begins with the same letters but is a sibling, so it is allowed.
test.each([
  ['/data/models', '/data', undefined],
  ['/data/models', '/data/models-2', undefined],
  ['/data/models', '/data/x/.././models/sub', 'same-or-nested'],
  ['C:\\Models\\', 'C:/Models', 'same-or-nested'],
  ['/', '/data', 'same-or-nested'],
  ['/data', ' ', 'missing-path'],
])('moving %s to %s is refused as %s', (from, to, reason) => {
  // toEqual ignores keys that are undefined, so an allowed move matches although it carries no
  // reason.
  expect(validateModelMoveDestination(from, to)).toEqual({ valid: !reason, reason })
})
