/*
 * Checks that scenes are recognised by their values and that stored parameters of several shapes
 * end in one stable form. The first group feeds scene values, altered in one place or incomplete,
 * through the whisper and sherpa-onnx functions. The second sends old and mixed records through
 * normalisation, then sends the result through again to prove that nothing moves. Most
 * expectations name a few fields, so fields they leave out may change without failing a test.
 */
import { SherpaOnnxModel, WhisperLanguage } from '@shared/types/enums'
import { resolveFileTranscribeEngine, type TranscribeParams, type WhisperOptions } from '@shared/types/whisper'
import { describe, expect, test } from 'vitest'
import {
  type AsrAdvancesInput,
  asrFileVadPresetValues,
  normalizeAsrFileAdvances,
  pickAsrVadAdvances,
} from './asr-advances'
import { NAMED_SCENE_PRESETS, resolveFileScenePresetFromRealtimePreset } from './scenes'
import { mapRealtimeParamsToFileParams, normalizeFileEngineParamsForStorage } from './stored-params'
import { defaultWhisperParams, normalizeWhisperParamsToV1 } from './whisper-params'
import { resolveWhisperParamsByScenePreset, resolveWhisperScenePresetStrict } from './whisper-scenes'

/** Stored records are often less than their type promises. */
const stored = (fields: object) => ({ file: '/a.wav', name: 'a', ...fields }) as TranscribeParams
/**
 * Scene values are laid over the full defaults, so a test can alter one field of an otherwise
 * complete record.
 */
const withScene = (scene: (typeof NAMED_SCENE_PRESETS)[number]) => ({
  ...defaultWhisperParams,
  ...resolveWhisperParamsByScenePreset(scene),
})

describe('scenes', () => {
  test.each(NAMED_SCENE_PRESETS)('"%s" is recognised by its values alone, for both engines', (scene) => {
    // The record is labelled general whatever scene its values come from, so the test passes only
    // if values outweigh the label.
    expect(resolveWhisperScenePresetStrict({ ...withScene(scene), fileScenePreset: 'general' })).toBe(scene)
    // The preset values carry no vadMode, and without a name a scene must match on that field too,
    // so it is added by hand.
    const advances = { vadMode: 'silero', ...asrFileVadPresetValues[scene] }
    expect(normalizeAsrFileAdvances({ advances })).toMatchObject({ vadPreset: scene, vadCustom: false })
  })

  // Each row alters the general scene and gives the expected answer. One step in maxContext is
  // enough for custom, while the denoise level and fields that older records lack do not count.
  test.each<[string, Partial<WhisperOptions>, string]>([
    ['one tuned value', { maxContext: 161 }, 'custom'],
    ['voice detection off', { vadMode: 'off' }, 'custom'],
    ['the custom mark', { fileSceneCustom: true }, 'custom'],
    ['no segment record', { segment: undefined }, 'custom'],
    ['another denoise level', { fileAudioDenoise: 'strong' }, 'general'],
    ['the fields of an older version', { vadMode: undefined, vadMergeGapMs: undefined }, 'general'],
  ])('whisper\'s "general" with %s', (_, change, scene) => {
    expect(resolveWhisperScenePresetStrict({ ...withScene('general'), ...change })).toBe(scene)
  })

  // The rows cover a scene taken from the input, from the advances, or from neither. In the noisy
  // row the stored 'strong' gives way to 'light', since the level follows the scene. In the speech
  // row the changed 400 makes the values those of course.
  test.each<[AsrAdvancesInput, object]>([
    [{}, { vadPreset: 'custom', vadCustom: true, vadBasePreset: 'general', vadMaxSegmentMs: 6000 }],
    [{ unmatchedAsCustom: false }, { vadPreset: 'general', vadCustom: false }],
    [{ preset: 'accurate' }, { vadPreset: 'speech', vadBasePreset: 'speech', sileroRedemptionFrames: 4 }],
    [
      { preset: 'noisy', advances: { fileAudioDenoise: 'strong' } },
      { vadPreset: 'noisy', fileAudioDenoise: 'light' },
    ],
    [
      { advances: { vadPreset: 'media', vadPaddingMs: 400 } },
      { vadPreset: 'custom', vadBasePreset: 'media', vadPaddingMs: 400, energyThreshold: 0.035 },
    ],
    [{ advances: { vadPreset: 'general', vadMode: 'energy' } }, { vadPreset: 'custom', vadMode: 'energy' }],
    [{ advances: { vadPreset: 'speech', energyMinSilenceMs: 400 } }, { vadPreset: 'course' }],
    [{ advances: { vadPreset: 'course', vadCustom: true } }, { vadPreset: 'custom', vadBasePreset: 'course' }],
  ])('advances from %j', (input, expected) => {
    expect(normalizeAsrFileAdvances(input)).toMatchObject(expected)
  })

  test('invalid advances are dropped, and only some live scenes have a file scene', () => {
    // Each field fails for its own reason: a mode that is not listed, a number that is not finite,
    // a number as text, custom as a base, and a key that is not a tuning field.
    const advances = {
      vadMode: 'off',
      vadPaddingMs: Infinity,
      energyThreshold: '1',
      vadBasePreset: 'custom',
      threads: 3,
    }
    expect(pickAsrVadAdvances(advances)).toEqual({})
    // 'dialogue' is a file scene without a live counterpart, and 'toString' guards against finding
    // names that plain objects inherit.
    const scenes = ['meeting', 'dialogue', 'toString'].map(resolveFileScenePresetFromRealtimePreset)
    expect(scenes).toEqual(['meeting', undefined, undefined])
  })
})

describe('stored parameters', () => {
  // Has no language of its own, so the 'en' expected further down must come from the model.
  const session = {
    engine: 'sherpa-onnx',
    sherpaOnnxModel: 'en-zipformer-onnx',
    advances: { threads: 6, useGPU: true },
  }

  // Each row holds the stored fields, the engine that should run them, and part of the normalised
  // record. The two engine names may differ: streaming records are stored as 'sherpa-onnx' but
  // resolve to 'ml-engine-asr'.
  test.each<[string, object, string, object]>([
    [
      'an old whisper record is completed',
      { useVad: true, sherpaModel: '' },
      'whisper',
      { version: 1, engine: 'whisper', model: 'Tiny', vadMode: 'silero', maxContext: 160 },
    ],
    ['an engine without a version means nothing', { engine: 'ml-engine-asr' }, 'whisper', { engine: 'whisper' }],
    [
      'an old streaming model gets its new id and its language',
      { version: 0, model: 'Tiny', sherpaModel: 'zh-en-zipformer' },
      'ml-engine-asr',
      { engine: 'sherpa-onnx', model: 'zh-en-zipformer-onnx', language: 'zh', useGPU: false },
    ],
    [
      'threads move out of the advances',
      { version: 1, engine: 'sherpa-onnx', model: 'ja-zipformer-onnx', language: 'en', advances: { threads: 3 } },
      'ml-engine-asr',
      { language: 'ja', threads: 3, advances: expect.not.objectContaining({ threads: 3 }) },
    ],
    [
      'a live session decides over the record around it',
      { version: 1, engine: 'whisper', model: 'Tiny', realtime: session },
      'ml-engine-asr',
      { model: 'en-zipformer-onnx', threads: 6, useGPU: true, realtime: { language: 'en' } },
    ],
    [
      'a language that the model lacks is left to it',
      { version: 1, engine: 'ml-engine-asr', model: 'qwen3-asr', language: 'pt' },
      'ml-engine-asr',
      { engine: 'ml-engine-asr', language: 'auto' },
    ],
  ])('%s', (_, fields, engine, expected) => {
    const normal = normalizeFileEngineParamsForStorage(stored(fields))
    // The engine is resolved from the raw record, so the resolver has to cope with old shapes
    // before any normalisation.
    expect(resolveFileTranscribeEngine(stored(fields))).toBe(engine)
    expect(normal).toMatchObject(expected)
    expect(normal).not.toHaveProperty('sherpaModel')
    // Normalising twice must equal normalising once; otherwise a record would change each time it
    // is loaded and saved.
    expect(normalizeFileEngineParamsForStorage(normal)).toEqual(normal)
  })

  test('a model that is not offered is left alone, and never becomes a whisper record', () => {
    const cohere = stored({ version: 1, engine: 'ml-engine-asr', model: 'cohere-transcribe-multilingual' })
    // toBe asks for the very same object, so even an equal copy would fail.
    expect(normalizeFileEngineParamsForStorage(cohere)).toBe(cohere)
    expect(() => normalizeWhisperParamsToV1(cohere)).toThrow('cannot be normalized')
  })

  test('a live session is described as file parameters', () => {
    const language = WhisperLanguage.German
    // The threads of a whisper session move from its advances to the top level, and version 0
    // marks the result as not yet normalised.
    const whisper = mapRealtimeParamsToFileParams({ engine: 'whisper-realtime', language, advances: { threads: 5 } })
    expect(whisper).toMatchObject({ version: 0, language: 'de', threads: 5 })
    const sherpaOnnxModel = SherpaOnnxModel.ChineseZipformer
    const streaming = { engine: 'sherpa-onnx', sherpaOnnxModel, sherpaModel: 'zh-zipformer', language } as const
    // German is passed in, yet 'zh' is expected, because the language of the old streaming model
    // wins. Model and threads stay at the whisper defaults.
    expect(mapRealtimeParamsToFileParams(streaming)).toMatchObject({ model: 'Tiny', language: 'zh', threads: 2 })
  })
})
