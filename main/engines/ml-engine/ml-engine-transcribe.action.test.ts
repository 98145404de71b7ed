/*
 * Runs the transcribe action against a fake engine, a script that the test supplies, so that
 * events, stops and refusals can be checked without a real model. With the usual script detection
 * finds nothing and succeeds, and the test's own part plays the recognition. A run only answers
 * that it has started, so the tests poll the recorded events for its end. Audio, voice cache and
 * recorder are renewed before each test, but the action is one shared instance, which is why the
 * run ids differ from test to test.
 */
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { WhisperLanguage } from '@shared/types/enums'
import type { TranscribeParams } from '@shared/types/whisper'
import { beforeEach, expect, test } from 'vitest'
import {
  fakeEngineCalls,
  installFakeEngine,
  isAlive,
  recordEvents,
  TEST_TRANSDUCER,
  transducerParams,
} from '../../../tests/support/ml-engine'
import { EngineFault, faultOf } from '../failure-key'
import { detectLanguage } from './file/recognize'
import { planRun, resolveThreads, resolveVadOptions } from './file/run-plan'
import { mlEngineTranscribeAction as action } from './ml-engine-transcribe.action'
import { getBinPath } from './runtime'
import { shareAsrWarmup } from './warmup-registry'

const audio = join(CONFIG.dirs.appDir, 'audio.wav')
const vadCache = join(CONFIG.dirs.cacheDir, 'vad-segments')
const ENDS = ['whisper.run.close', 'whisper.run.error']
const params = transducerParams()
const withModel = (fields: object) => ({ ...params, ...fields }) as TranscribeParams
const commands = () => fakeEngineCalls().map(({ command }) => command)
let events: ReturnType<typeof recordEvents>

function engineThat(recognizes: string) {
  // Without arguments finish writes an empty segment list. The script then exits by itself with
  // code 0, which is a success even without a "complete" line.
  installFakeEngine(`const finish = (...segments) => fs.writeFileSync(option('output'), JSON.stringify({ segments }))
    if (command === 'vad') finish(); else { ${recognizes} }`)
}

beforeEach(() => {
  events = recordEvents()
  writeFileSync(audio, 'sound')
  // A result kept from an earlier test would spare the vad call, and the tests that take call 1
  // for the recognition would miss it.
  rmSync(vadCache, { recursive: true, force: true })
  for (const model of [TEST_TRANSDUCER, 'qwen3-asr'])
    mkdirSync(join(CONFIG.dirs.modelLocation, model), { recursive: true })
})

test('segments that were not announced come together at the end, cleaned; fallback lines stay in the progress', async () => {
  engineThat(`say({ type: 'progress', value: 0, stage: 'loading-model' })
    for (const line of [3, 7, 3]) say({ type: 'notice', code: 'relaxed-language-fallback', line })
    say({ type: 'progress', value: 0.5 })
    finish({ start_ms: 1234, end_ms: 2345, text: '<|en|> one' }, { start_ms: 3000, end_ms: 4000, text: '<|end|>' })`)
  await action.run(1, params, audio)
  await expect.poll(() => events(...ENDS)).toEqual([{ runId: 1, code: 0, signal: null }])

  // Times arrive in milliseconds and leave in units of 10 ms: 1234 becomes 123.4. The second
  // segment is nothing but a marker, so no text remains and it is left out.
  expect(events('whisper.run.data')).toEqual([[{ runningId: 1, start: 123.4, stop: 234.5, text: 'one' }]])
  const progress = events('whisper.run.progress')
  expect(progress.slice(0, 3).map(({ stage }) => stage)).toEqual(['vad_analyzing', 'transcribing', 'model_loading'])
  expect(progress.slice(-2)).toMatchObject([{ progress: 55, messageParams: { line: '3,7' } }, { progress: 100 }])
  expect(action.getLog('1').runLog).toContain('completed: 1 segments')
})

test('a stop ends the run once, when the engine has gone; a second start of the same run is refused', async () => {
  engineThat('linger()')
  // Ids are turned into numbers, so 2 and '2' are the same run.
  expect([await action.run(2, params, audio), await action.run('2', params, audio)]).toEqual([true, false])
  // Without this wait the stop could land during detection. Call 0 is the detection, and call 1,
  // looked up below, is the recognition.
  await expect.poll(commands).toContain('asr')
  expect([action.stop('2'), action.stop('other')]).toEqual([true, false])
  await expect.poll(() => events(...ENDS)).toEqual([{ runId: 2, isManualStop: true }])
  expect([action.running, isAlive(fakeEngineCalls()[1]!.pid)]).toEqual([false, false])
})

test('a stop does not have to wait for a warm-up', async () => {
  engineThat('finish()')
  // The warm-up stays pending until endWarmup is called, so the stop comes while the run is still
  // waiting for it.
  let endWarmup = () => {}
  const warmup = shareAsrWarmup(TEST_TRANSDUCER, () => new Promise((resolve) => (endWarmup = resolve)))
  await action.run(3, params, audio)
  action.stop(3)
  await expect.poll(() => events(...ENDS)).toEqual([{ runId: 3, isManualStop: true }])
  expect(commands()).toEqual([])
  endWarmup()
  await warmup
})

test('the late end of a cleared run leaves a newer run of the same id alone', async () => {
  engineThat('linger()')
  await action.run(4, params, audio)
  await expect.poll(commands).toContain('asr')
  const oldEngine = fakeEngineCalls()[1]!.pid
  // The id belongs to a new task from here on, so the end of the old one no longer passes the
  // check in send.
  action.clearRunningInfo(4)
  await action.run(4, params, audio)
  // Three calls, not four: detection and recognition of the first run, then recognition alone,
  // since the detected voice is already cached.
  await expect.poll(() => [commands().length, isAlive(oldEngine)]).toEqual([3, false])

  expect([events(...ENDS), action.running]).toEqual([[], true])
  action.stop(4)
  await expect.poll(() => events(...ENDS)).toHaveLength(1)
})

test('voice is detected once for a file and its settings, and a half-written result is never kept', async () => {
  // Installed directly, since engineThat would let the detection succeed.
  installFakeEngine(`fs.writeFileSync(option('output'), '{"segm'); process.exit(1)`)
  await action.run(5, params, audio)
  const message = 'ml-engine vad exited with code 1'
  await expect.poll(() => events(...ENDS)).toEqual([{ runId: 5, isManualStop: false, message }])
  // The folder is there but holds neither the broken file nor a leftover of it.
  expect([action.getLog(5).failedLog, readdirSync(vadCache)]).toEqual([message, []])

  engineThat('finish()')
  const detections = async (...settings: object[]) => {
    await Promise.all(settings.map((advances) => action.transcribe(transducerParams({ advances }), audio)))
    // Counts all detections since the engine was installed, so the expected numbers add up from
    // call to call.
    return commands().filter((command) => command === 'vad').length
  }
  // Three requests at once, one detection: one registers it and the others wait. Padding is not
  // part of the key, so 10 ms of it changes nothing.
  expect(await detections({}, {}, { vadPaddingMs: 10 })).toBe(1)
  expect(await detections({ energyThreshold: 0.5 })).toBe(2)
  // The content grows from 5 to 11 bytes, so the key changes even if the modification time should
  // come out the same.
  writeFileSync(audio, 'other sound')
  expect(await detections({})).toBe(3)
})

// The plan is made before the task is stored, so a refusal leaves no task behind. The last case
// has a known name, but beforeEach makes no folder for it.
test.each([
  [
    { engine: 'ml-engine-asr', model: MlEngineAsrModel.CohereTranscribeMultilingual },
    'Unknown ml-engine ASR model: cohere',
  ],
  [{ model: '../elsewhere' }, 'Unknown sherpa-onnx ASR model: ../elsewhere'],
  [{ version: 0, sherpaModel: '' }, 'ml-engine ASR model not configured in params'],
  [{ model: 'ja-zipformer-onnx' }, 'ml-engine ASR not available: model=ja-zipformer-onnx'],
])('%o is refused before anything starts', async (fields, message) => {
  engineThat('')
  await expect(action.run(6, withModel(fields), audio)).rejects.toThrow(message)
  expect(action.running).toBe(false)
})

test('a missing model is told apart from a missing engine', async () => {
  engineThat('')
  const faultOfRun = () => action.transcribe(withModel({ model: 'ja-zipformer-onnx' }), audio).catch(faultOf)
  expect(await faultOfRun()).toBe(EngineFault.Model)
  // The model is still missing, so the changed answer shows that the absence of the engine is
  // reported first.
  rmSync(getBinPath())
  expect(await faultOfRun()).toBeUndefined()
})

test('parameters become engine options', () => {
  engineThat('')
  const qwen = (language: string) =>
    planRun(withModel({ engine: 'ml-engine-asr', model: 'qwen3-asr', language })).engine
  expect(qwen('de')).toMatchObject({ modelArch: 'qwen3-asr', language: 'de', maxSegmentSeconds: 25, provider: 'cpu' })
  expect([qwen('auto').language, qwen('pl').language]).toEqual([undefined, undefined])
  // Requests end up whole and within bounds: 7 falls to 4, 0.4 rises to 1, 2.5 becomes 3, and no
  // request gives 2.
  expect([7, 0.4, 2.5, undefined].map((threads) => resolveThreads(threads, 8))).toEqual([4, 1, 3, 2])
  expect(resolveThreads(0, 2)).toBe(1)

  const advances = { vadMode: 'silero', sileroRedemptionFrames: 10, energyThreshold: 0.1, vadPaddingMs: 0 } as const
  // Silero is asked for, but its model file is not there yet, so detection falls back to energy
  // and the frames are dropped.
  expect(resolveVadOptions(advances)).toEqual({ vadMode: 'energy', energyThreshold: 0.1, vadPaddingMs: 0 })
  const vadModelPath = CONFIG.libs.mlEngineModels.vadOnnx
  mkdirSync(dirname(vadModelPath))
  writeFileSync(vadModelPath, '')
  // 10 frames of 0.032 s make 0.32 s, and a padding of 0 survives instead of counting as unset.
  expect(resolveVadOptions(advances)).toEqual({ vadMode: 'silero', vadModelPath, vadMinSilence: 0.32, vadPaddingMs: 0 })
  // No settings at all mean silero; settings without a mode mean energy, although the model file
  // is there by now.
  expect([resolveVadOptions(undefined).vadMode, resolveVadOptions({}).vadMode]).toEqual(['silero', 'energy'])
})

// The commonest language wins, and a tie goes to the one heard first: two de and two en give
// German. An unknown language in the lead is not passed over for a known one behind it.
test.each([
  ['de en en', WhisperLanguage.English],
  ['de en en de', WhisperLanguage.German],
  ['xx xx en', undefined],
  ['', undefined],
])('the language of "%s" is %s', (languages, detected) => {
  expect(detectLanguage(languages.split(' ').map((lang) => ({ lang })))).toBe(detected)
})
