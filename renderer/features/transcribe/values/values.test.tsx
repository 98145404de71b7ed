/*
 * Checks the way of a file's values from the settings to the form, on to the stored run and back
 * into a form. The helpers build on each other: defaults makes the form values for one fixed file,
 * and reopen feeds a record into them as a second opening would. The last test covers checking
 * those values without a drawn form.
 */
import { FieldType } from '@renderer/components/form/field-schema'
import { defaultConfigData } from '@renderer/store/config/config-data'
import { resolveAsrFileAdvancesByPreset } from '@shared/constants/transcribe/asr-advances'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { resolveWhisperParamsByScenePreset } from '@shared/constants/transcribe/whisper-scenes'
import type { TranscribeParams } from '@shared/types/whisper'
import { describe, expect, test } from 'vitest'
import { buildDefaultFileTranscribeFormValues, type FormSettings } from './default-values'
import type { TranscribeFormValues } from './form-values'
import { resolveFileTranscribeInitialValues } from './initial-values'
import { assembleFileTranscribeRunHistoryParams } from './run-params'
import { validateFormValuesByFields } from './validate-by-fields'

const file = { filePath: '/talk.mp3', fileName: 'Talk', duration: 95 }
/**
 * The settings are laid over the default config of an English user with four device threads, so a
 * case names just what it changes.
 */
const defaults = (settings: object = {}) =>
  buildDefaultFileTranscribeFormValues(file, {
    ...defaultConfigData('en'),
    deviceThreads: 4,
    ...settings,
  } as FormSettings)
/**
 * The cast lets a case pass records of an older shape, which the current type would refuse.
 */
const reopen = (initParams: object) =>
  resolveFileTranscribeInitialValues({
    defaultFormValues: defaults(),
    file,
    initParams: initParams as TranscribeParams,
  })

describe('default values', () => {
  const zipformer = { downloadedSherpaOnnxModels: ['ru-zipformer-onnx'] }
  const qwen = { downloadedMlEngineAsrModels: ['qwen3-asr'] }
  // Each row gives settings and the expected engine, model and language. Together they fix the
  // order of choice: Small wins over Base when it is the set whisper model, and Base wins over a
  // downloaded streaming model when the wanted default is missing.
  test.each([
    ['nothing downloaded', { whisperLanguage: 'de' }, 'whisper Tiny de'],
    [
      'a missing default',
      { defaultTranscribeModel: 'en-zipformer-onnx', downloadedModels: ['Base', 'Small'], ...zipformer },
      'whisper Base auto',
    ],
    [
      'the whisper model before the others',
      { defaultTranscribeModel: 'Medium', whisperModel: 'Small', downloadedModels: ['Base', 'Small'] },
      'whisper Small auto',
    ],
    ['a model of one language', { downloadedModels: ['TinyEnglish'], whisperLanguage: 'de' }, 'whisper TinyEnglish en'],
    ['only a streaming model', zipformer, 'sherpa-onnx ru-zipformer-onnx ru'],
    ['only an ML-engine model', qwen, 'ml-engine-asr qwen3-asr auto'],
    [
      'a language that it lacks',
      { ...qwen, defaultTranscribeModel: 'qwen3-asr', downloadedModels: ['Tiny'], whisperLanguage: 'it' },
      'ml-engine-asr qwen3-asr auto',
    ],
  ])('%s', (_case, settings, expected) => {
    // Joined into one string, so that a failing row shows all three values at once.
    const { engine, model, language } = defaults(settings)
    expect(`${engine} ${model} ${language}`).toBe(expected)
  })

  test('saved defaults are merged one level deep, but never set a range or a live session', () => {
    const defaultParams = {
      strategy: { type: 'Beam Search' },
      prompts: ['Ada'],
      threads: 4,
      isOffset: true,
      offsetRange: [3, 9],
      sherpaModel: 'en-zipformer',
      realtime: {},
    }
    const values = defaults({ defaultParams, deviceThreads: 3 })
    // The saved strategy names just its type, so bestOf and beamSize must come from the defaults.
    // The four saved threads are cut to the three of the device, and the saved range from 3 to 9
    // gives way to the full 95 seconds.
    expect(values).toMatchObject({
      strategy: { type: 'Beam Search', bestOf: 3, beamSize: 5 },
      prompts: ['Ada'],
      threads: 3,
      asr: { threads: 3 },
      isOffset: false,
      offsetRange: [0, 95],
    })
    // Without saved defaults the same three device threads lead to one thread, which shows that
    // the 3 above came from the saved 4.
    expect(defaults({ deviceThreads: 3 }).threads).toBe(1)
    expect(values).not.toHaveProperty('sherpaModel')
    expect(values).not.toHaveProperty('realtime')
    // The form needs its own array, or an edit of the prompts would reach into the settings.
    expect(values.prompts).not.toBe(defaultParams.prompts)
  })
})

describe('from the form to a run and back', () => {
  // A meeting preset with one changed value, which makes it custom while meeting remains its base.
  const advances = {
    ...resolveAsrFileAdvancesByPreset('meeting'),
    vadPreset: 'custom',
    vadCustom: true,
    vadPaddingMs: 40,
  }
  // Holds options of both kinds at once, so each engine has something that it must leave behind:
  // prompts for ASR, the asr part for whisper.
  const form = (model: string) =>
    ({
      ...defaults(),
      model,
      language: 'ja',
      prompts: ['Ada'],
      fileAudioDenoise: 'strong',
      asr: { ...defaults().asr, threads: 3, advances },
    }) as TranscribeFormValues

  // The form says ja in both rows. The streaming model turns it into its own en, while the
  // ML-engine model keeps it.
  test.each([
    ['en-zipformer-onnx', 'sherpa-onnx', 'en'],
    ['qwen3-asr', 'ml-engine-asr', 'ja'],
  ])('%s takes the ASR options only', (model, engine, language) => {
    const params = assembleFileTranscribeRunHistoryParams(form(model))
    const kept = { engine, model, language, threads: 3, fileAudioDenoise: 'strong' }
    const scene = { vadPreset: 'custom', vadBasePreset: 'meeting', vadPaddingMs: 40 }
    expect(params).toMatchObject({ ...kept, advances: scene })
    expect(params).not.toHaveProperty('prompts')
    // The second half of the round trip: what was stored must give the same choices when it is
    // opened again.
    expect(reopen(params)).toMatchObject({ ...kept, asr: { threads: 3, advances: scene } })
  })

  test('whisper takes all the others', () => {
    const tuned = {
      ...form('Base'),
      ...resolveWhisperParamsByScenePreset('speech'),
      isOffset: true,
      offsetRange: [10, 20],
    }
    const params = assembleFileTranscribeRunHistoryParams(tuned as TranscribeFormValues)
    // Two threads, although asr asks for three: a whisper run takes the form's own count.
    const kept = { engine: 'whisper', model: 'Base', prompts: ['Ada'], threads: 2, offsetRange: [10, 20] }
    expect(params).toMatchObject(kept)
    expect(params).not.toHaveProperty('asr')
    // The old path and the wrong scene label are planted here. The path must yield to the present
    // file, and the scene must be found again from the options.
    expect(reopen({ ...params, file: '/old.mp3', fileScenePreset: 'noisy' })).toMatchObject({
      ...kept,
      file: '/talk.mp3',
      fileScenePreset: 'speech',
    })
  })

  test('records of the first version open too', () => {
    const { offsetRange, ...old } = defaultWhisperParams
    // The record has no range, so the whole file is taken. Its options match no scene exactly,
    // which makes it custom, and the stored course is kept as the base.
    expect(reopen({ ...old, fileSceneBasePreset: 'course' })).toMatchObject({
      offsetRange: [0, 95],
      fileScenePreset: 'custom',
      fileSceneBasePreset: 'course',
    })
    // In this old shape a sherpaModel field is enough to make it a streaming record, and the short
    // name gains its ending.
    expect(reopen({ ...old, sherpaModel: 'zh-zipformer' })).toMatchObject({
      engine: 'sherpa-onnx',
      model: 'zh-zipformer-onnx',
      language: 'zh',
      threads: 2,
    })
  })
})

test('checking without a form reaches nested and folded fields, and skips hidden ones', () => {
  const fields = [
    { key: 'asr.threads', type: FieldType.Slider, max: 1 },
    { key: 'threads', type: FieldType.Slider, max: 1, hiddenBy: () => true },
    { key: 'name', type: FieldType.Input, validate: () => ' ' },
  ] as const
  const { hasErrors, errors } = validateFormValuesByFields(
    [{ type: FieldType.Section, label: 'more', fields }],
    defaults(),
  )
  expect(hasErrors).toBe(true)
  // The thread count under asr is above the maximum of 1, the hidden field is absent although it
  // has the same limit, and the validator's single space comes out as the marker.
  expect(errors).toEqual({ 'asr.threads': expect.any(String), name: '__validation_error__' })
})
