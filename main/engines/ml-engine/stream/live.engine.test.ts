/*
 * Runs the streaming bridge, the voice enhancer and the warm-up service against an installed
 * engine, with spoken clips as input. Most tests share one bridge, which is stopped after each
 * test together with the warm one, so that no session leaks into the next. Audio goes in through
 * speak, chunk by chunk; recognition is judged by word error rate and enhancement by its
 * signal-to-noise gain. Tests that need the DTLN models are skipped when those could not be
 * installed.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { CONFIG } from '@main/core/config'
import { BUILD } from '@shared/build-settings'
import { DEFAULT_SHERPA_REALTIME_CONFIG } from '@shared/constants/live/scenes'
import { SHERPA_REALTIME_STRATEGIES } from '@shared/constants/live/strategies'
import type { SoundSpan } from '@shared/live/stream-group'
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { wordErrorRate } from '../../../../tests/support/librivox'
import {
  installLargeModel,
  installMlEngine,
  installSmallModel,
  isAlive,
  TEST_TRANSDUCER,
} from '../../../../tests/support/ml-engine'
import { noise, READING, reading, sentence } from '../../../../tests/support/samples'
import { DtlnVoiceEnhancer } from './dtln-voice-enhancer'
import { MlEngineStreamBridge } from './stream-bridge'
import {
  buildDictationStreamBridgeOptions,
  buildRealtimeStreamBridgeOptions,
  serializeStreamBridgeConfigKey,
} from './stream-options'
import { dictationWarmupService as service } from './warmup-service'

/**
 * At 16 kHz, 1600 samples are 100 ms of audio.
 */
const CHUNK = 1600
const model = { model: TEST_TRANSDUCER, modelLocation: CONFIG.dirs.modelLocation }
const bridge = new MlEngineStreamBridge()
/**
 * Undefined when the DTLN models are in place; otherwise the reason shown for the skipped tests.
 */
let withoutDtln: string | undefined

/** Much faster than anybody speaks, but never faster than the engine reads. */
async function speak(samples: Float32Array, to = bridge): Promise<void> {
  for (let start = 0; start < samples.length; start += CHUNK) {
    // Full scale 1 becomes 32767 and -1 becomes -32767, so samples within that range cannot
    // overflow. The last chunk may be shorter.
    const pcm = Int16Array.from(samples.subarray(start, start + CHUNK), (sample) => sample * 32_767)
    // Waits at least 8 ms for 100 ms of audio, and longer while the pipe is full: the bridge drops
    // chunks under backpressure, and lost words would spoil the error rates.
    do await pause(8)
    while (to.backpressured)
    to.handleChunkInt16(new Uint8Array(pcm.buffer))
  }
}

beforeAll(async () => {
  await installMlEngine()
  withoutDtln = await installLargeModel('dtln-voice-enhance')
})
// The result is discarded because Vitest would call a function returned from beforeEach as a
// clean-up.
beforeEach(() => void installSmallModel(TEST_TRANSDUCER))
afterEach(async () => {
  bridge.prepareForReuse()
  await Promise.all([bridge.stop(), service.stopWarmup()])
})

/**
 * Each strategy is paired with both model variants, which gives two tests per strategy.
 */
const sessions = Object.values(SHERPA_REALTIME_STRATEGIES).flatMap(({ offlineMode, runtimeDefaults }) =>
  (['offline', 'streaming'] as const).map((variant) => ({ offlineMode, runtimeDefaults, variant })),
)

test.each(sessions)('$offlineMode gives previews and commits every word once ($variant)', async (session) => {
  installSmallModel(TEST_TRANSDUCER, session.variant)
  const previews: string[] = []
  const commits: (SoundSpan & { text: string })[] = []
  bridge.on('preview', (text) => previews.push(text)).on('commit', (text, span) => commits.push({ text, ...span }))
  // A backlog of 60 seconds leaves room for audio that arrives much faster than it was spoken.
  const realtimeConfig = { ...DEFAULT_SHERPA_REALTIME_CONFIG, ...session.runtimeDefaults, offlineMaxBacklogSec: 60 }
  await bridge.start(buildRealtimeStreamBridgeOptions({ ...model, realtimeConfig }))

  // An engine that is behind leaves previews out, so the speaker waits for one, in the middle of the second sentence.
  const samples = reading()
  // 78 chunks of 100 ms are the first 7.8 seconds.
  await speak(samples.subarray(0, 78 * CHUNK))
  await expect.poll(() => previews.at(-1)).toContain('TO BE')
  // The first sentence must be committed by now, and nothing of the second, which so far exists as
  // a preview.
  expect(commits.map(({ text }) => text).join(' ')).toMatch(/YOUNG MAN *$/)
  await speak(samples.subarray(78 * CHUNK))
  await expect.poll(() => commits.length).toBeGreaterThanOrEqual(2)
  // The words have arrived as commit events, so the flush itself returns no text.
  expect(await bridge.flush()).toBe('')

  expect(wordErrorRate(commits, READING)).toBeLessThan(0.08)
  const times = commits.flatMap(({ startMs, endMs }) => [startMs, endMs])
  // Starts and ends in a row must already be sorted, so no span runs backwards or overlaps the one
  // before: 0, 900, 900, 2000 passes, while 0, 900, 800, 2000 fails.
  expect(times).toEqual(times.toSorted((first, second) => first - second))
  // With zero digits, the last end must lie within half a second of the clip's length.
  expect(times.at(-1)! / 1000).toBeCloseTo(samples.length / 16_000, 0)
  expect(bridge.getLastDecodeTrace()).toMatchObject({ phase: 'commit', mode: session.offlineMode })
})

test.for([false, true])('dictation answers each utterance whole (enhanced: %s)', async (voiceEnhance, { skip }) => {
  skip(voiceEnhance && withoutDtln !== undefined, withoutDtln)
  await bridge.start(buildDictationStreamBridgeOptions({ ...model, voiceEnhance }))
  // Two utterances go through one started session, so words left over from the first would show up
  // in the second answer.
  for (const index of [0, 2]) {
    await speak(sentence(index))
    // The test model knows these clips by heart, and enhancement makes them a little unfamiliar.
    const text = await bridge.flush({ emitCommitDone: true })
    expect(wordErrorRate([{ text }], [READING[index]!])).toBeLessThanOrEqual(voiceEnhance ? 0.4 : 0)
  }
})

test('the engine refuses a caller with another key', async ({ onTestFinished }) => {
  const { engineHandshake } = BUILD
  // BUILD is shared by the tests here, so the real key is put back even when the assertion fails.
  onTestFinished(() => void Object.assign(BUILD, { engineHandshake }))
  BUILD.engineHandshake = 'another key'
  await expect(bridge.start(buildDictationStreamBridgeOptions(model))).rejects.toThrow('Handshake refused')
})

test('voice enhancement makes a noisy clip cleaner', async ({ skip, onTestFinished }) => {
  skip(withoutDtln !== undefined, withoutDtln)
  const enhancer = (await DtlnVoiceEnhancer.tryCreate())!
  onTestFinished(() => enhancer.dispose())
  const clean = sentence(1)
  const noisy = noise(clean.length, 0.06).map((sample, at) => sample + clean[at]!)
  const enhanced: number[] = []
  // Answers may differ in length from their requests, so they are joined into one stream before
  // being compared.
  for (let start = 0; start < noisy.length; start += CHUNK) {
    enhanced.push(...(await enhancer.process(noisy.subarray(start, start + CHUNK))))
  }

  const energy = (samples: number[]) => samples.reduce((sum, sample) => sum + sample ** 2, 0)
  // The energy of the clean clip over that of the difference from it. Halving the amplitude of
  // what is left of the noise adds about 6 dB.
  const decibels = (heard: number[]) =>
    10 * Math.log10(energy([...clean]) / energy(heard.map((sample, at) => sample - clean[at]!)))
  expect(noisy.length - enhanced.length).toBeLessThan(128)
  // The first 384 samples are the 24 ms by which the answer lags. Without cutting them, the clips
  // would be out of step and the shift itself would count as noise.
  expect(decibels(enhanced.slice(384)) - decibels([...noisy])).toBeGreaterThan(5)
})

describe('the warm bridge', () => {
  const loan = { ...model, configKey: serializeStreamBridgeConfigKey(buildDictationStreamBridgeOptions(model)) }

  test('is lent, and comes back without the listeners and the words of its last user', async () => {
    expect(await service.startWarmup(model)).toMatchObject({ status: 'ready', memoryBytes: expect.any(Number) })
    const lent = (await service.acquireBridge(loan))!
    expect([(await service.getState()).status, await service.acquireBridge(loan)]).toEqual(['in_use', undefined])
    lent.on('commit', () => {})
    await speak(sentence(0), lent)
    await service.releaseBridge(lent, loan)
    // A second release of the same loan must change nothing: the next loan still gets this very
    // bridge.
    await service.releaseBridge(lent, loan)
    await service.startWarmup(model)

    expect(await service.acquireBridge(loan)).toBe(lent)
    expect([lent.listenerCount('commit'), await lent.flush({ emitCommitDone: true })]).toEqual([0, ''])
    const pid = lent.getPid()!
    // Stopping the warm-up while the bridge is on loan leaves its process running; the release
    // then ends it.
    await service.stopWarmup()
    expect(isAlive(pid)).toBe(true)
    await service.releaseBridge(lent, loan)
    expect([isAlive(pid), (await service.getState()).status]).toEqual([false, 'idle'])
  })

  test('is not lent for other options, nor after its process has died', async () => {
    await service.startWarmup(model)
    const other = { ...loan, configKey: 'other' }
    // A request with another key gets nothing and also ends the warm bridge, hence the idle state.
    expect([await service.acquireBridge(other), (await service.getState()).status]).toEqual([undefined, 'idle'])

    await bridge.start(buildDictationStreamBridgeOptions(model))
    // A bridge started outside the service can be handed in too, and is then kept under the key
    // given with it.
    await service.releaseBridge(bridge, other)
    expect((await service.getState()).status).toBe('ready')
    process.kill(bridge.getPid()!, 'SIGKILL')
    await expect.poll(() => bridge.isReady()).toBe(false)
    expect(await service.acquireBridge(other)).toBeUndefined()
  })

  test('shows why it could not start', async () => {
    expect(await service.startWarmup({ ...model, model: 'ko-zipformer-onnx' })).toMatchObject({
      status: 'error',
      error: expect.stringContaining('Model file not found'),
      memoryBytes: null,
    })
  })
})
