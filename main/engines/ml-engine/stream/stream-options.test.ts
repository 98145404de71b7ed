/*
 * Pins what the option builders produce: the exact command line of a live session, the exact key
 * of a dictation engine, and how language, strategy and scene change them. Two small helpers build
 * the arguments or the key from the few values a test varies. The last tests check the derived
 * limits and the reading of process memory with plain tables of input and result. One test writes
 * model files into the configured folder and leaves them there, so the order of its checks
 * matters.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { DEFAULT_SHERPA_REALTIME_CONFIG, REALTIME_SCENE_PRESETS } from '@shared/constants/live/scenes'
import type { SherpaRealtimeConfig } from '@shared/constants/live/strategies'
import { expect, test } from 'vitest'
import { toArguments } from '../engine-process'
import { parseTasklistMemory } from './process-memory'
import { resolveRealtimeOfflineKeepMs, resolveRealtimeOverloadWarningSec } from './recognizer-config'
import {
  buildDictationStreamBridgeOptions,
  buildRealtimeStreamBridgeOptions,
  serializeStreamBridgeConfigKey,
} from './stream-options'

/**
 * The changes lie over the default configuration, so a test names just the fields it is about.
 */
const realtimeArgs = (changes: Partial<SherpaRealtimeConfig>, model = 'zh-zipformer-onnx') =>
  buildRealtimeStreamBridgeOptions({
    model,
    modelLocation: '/models',
    realtimeConfig: { ...DEFAULT_SHERPA_REALTIME_CONFIG, ...changes },
    sileroVadModelPath: 'silero.onnx',
  }).extraArgs!

const dictationKey = (voiceEnhance?: boolean, model = 'parakeet') =>
  serializeStreamBridgeConfigKey(buildDictationStreamBridgeOptions({ model, modelLocation: '/models', voiceEnhance }))

// A changed default, or arguments in another order, breaks this test. The warning limit is
// derived: 0.7 of the 2.5 s backlog is 1.75.
test('the default live session has this command line', () => {
  expect(toArguments(realtimeArgs({})).join(' ')).toBe(
    '--mode silero-vad-two-line --step-ms 1000 --length-ms 5000 --keep-ms 200 --boundary-keep-ms 200 ' +
      '--max-backlog-sec 2.5 --overload-warning-sec 1.75 --min-commit-chars 2 --preview-min-chars 0 ' +
      '--silence-threshold-ms 800 --rms-frame-ms 200 --rms-silence-factor 1.8 --min-decode-seconds 1 ' +
      '--silero-threshold 0.5 --silero-min-silence-duration 0.5 --silero-min-speech-duration 0.25 ' +
      '--silero-max-speech-duration 15 --silero-vad-model-path silero.onnx',
  )
})

test('dictation has this key, which enhancement changes only when its models are there', () => {
  const plain =
    'asr-dictation|parakeet|/models/parakeet-tdt-0.6b-v3-int8-onnx|cpu||boundary-keep-ms=800&commit-done-mode=segments&' +
    'enable-commit-done=true&enable-dynamic-window=true&keep-ms=200&length-ms=5000&max-backlog-sec=0&min-commit-chars=2&' +
    'mode=silero-vad-two-line&preview-min-chars=3&rms-frame-ms=200&rms-silence-factor=1.8&silence-threshold-ms=800&step-ms=1000'
  // Has to run before the files below exist: the wish for enhancement then has no effect, and both
  // keys are equal.
  expect([dictationKey(), dictationKey(true)]).toEqual([plain, plain])

  const folder = join(CONFIG.dirs.modelLocation, 'dtln-voice-enhance')
  mkdirSync(folder, { recursive: true })
  // Empty files are enough, because the builder checks only that they exist.
  for (const name of ['model_1.onnx', 'model_2.onnx']) writeFileSync(join(folder, name), '')
  expect(dictationKey(true)).toMatch(/dtln-model1=.*model_1.onnx&dtln-model2=.*model_2.onnx&.*&voice-enhance=true$/)
  expect(() => dictationKey(false, 'Tiny')).toThrow('Unsupported model for ml-engine stream: Tiny')
})

test('the chosen language reaches a model that knows it, and no engine that was loaded for another', () => {
  const optionsFor = (model: string, language?: string) =>
    buildDictationStreamBridgeOptions({ model, modelLocation: '/models', language })
  expect(optionsFor('cohere-transcribe-multilingual', 'de').language).toBe('de')
  // Both cases end without a language: `auto` stands for no choice, and the second model does not
  // take the wish.
  expect([
    optionsFor('cohere-transcribe-multilingual', 'auto').language,
    optionsFor('zh-zipformer-onnx', 'de').language,
  ]).toEqual([undefined, undefined])
  const [german, plain] = [
    optionsFor('cohere-transcribe-multilingual', 'de'),
    optionsFor('cohere-transcribe-multilingual'),
  ]
  expect(serializeStreamBridgeConfigKey(german)).not.toBe(serializeStreamBridgeConfigKey(plain))
})

test('each strategy sends its own fields, and an unknown one counts as the default', () => {
  // Both values are too small on purpose, and each comes out as 200.
  const fixed = { sherpaStrategyId: 'offline.fixed-window.v1', stepMs: 100, lengthMs: 50 }
  expect(realtimeArgs(fixed)).toMatchObject({ mode: 'fixed-window', 'step-ms': 200, 'length-ms': 200 })
  expect(Object.keys(realtimeArgs(fixed)).join()).not.toMatch(/silero|min-decode|skip-leading/)
  expect(realtimeArgs(fixed, 'en-zipformer-onnx')['skip-leading-silence']).toBe(false)
  const energy = realtimeArgs({ sherpaStrategyId: 'offline.energy-vad-two-line.v1', vadEnergyThreshold: 0 })
  // Takes the last two entries, so it depends on the order in which the fields are added. It also
  // shows that a threshold of 0 is sent and not mistaken for a missing one.
  expect(Object.entries(energy).slice(-2).flat()).toEqual(['vad-energy-threshold', 0, 'min-decode-seconds', 1])
  // Every plain object inherits a `constructor`, so a careless lookup by this id would find
  // something instead of falling back to the default.
  expect(realtimeArgs({ sherpaStrategyId: 'constructor' }).mode).toBe('silero-vad-two-line')
})

test("Parakeet's own values apply to the untouched general scene only", () => {
  const { general, meeting } = REALTIME_SCENE_PRESETS.mlEngine
  expect(realtimeArgs(general, 'parakeet')).toMatchObject({ 'length-ms': 10_000, 'silero-min-silence-duration': 0.4 })
  // Each case breaks one condition: a changed step, another model, another scene. The first two
  // keep the general scene's 8000 ms, and the third has the 5000 ms of its own scene.
  const others = [
    realtimeArgs({ ...general, stepMs: 900 }, 'parakeet'),
    realtimeArgs(general),
    realtimeArgs(meeting, 'parakeet'),
  ]
  expect(others.map((args) => args['length-ms'])).toEqual([8000, 8000, 5000])
})

test('derived limits', () => {
  // The warning comes at 0.7 of the backlog limit but not below 1 s: 20 gives 14, while 1.2 would
  // give 0.84 and is raised to 1. At 0.25 and 0 there is no warning at all.
  const warnings = [3, 3.5, 20, 1.2, 0.3, 0.25, 0].map(resolveRealtimeOverloadWarningSec)
  expect(warnings).toEqual([2.1, 2.45, 14, 1, 1, undefined, undefined])
  // The results fit a quarter of the input, held between 200 and 400, with 0 left as it is: 400
  // would give 100 and becomes 200, 2000 would give 500 and becomes 400.
  expect([0, 400, 1000, 2000].map(resolveRealtimeOfflineKeepMs)).toEqual([0, 200, 250, 400])
})

// The thousands separator may be a comma or a dot, and 123,456 K times 1024 is 126,418,944 bytes.
// Output without a process row gives undefined, not 0.
test.each([
  ['\r\n"engine.exe","42","Console","1","123,456 K"\r\n', 126_418_944],
  ['"engine.exe","42","Console","1","123.456 K"', 126_418_944],
  ['INFO: No tasks are running which match the specified criteria.', undefined],
])('the memory in %j is %s', (output, bytes) => {
  expect(parseTasklistMemory(output)).toBe(bytes)
})
