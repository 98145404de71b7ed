/*
 * Runs real engine programs behind a `Recognizer`, kills or freezes them with signals, and
 * measures how many words still come out right. `start` wires the recognizer to one of the engine
 * factories, gathers finished lines and failures, and holds on to the newest engine so that a test
 * can reach its process. Sound is written at once, not at the pace of speech, so a test waits for
 * `pause` before it judges the text.
 */
import { dirname } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { realtimeWarmupService } from '@main/engines/ml-engine/stream/warmup-service'
import { createPresetWhisperParams } from '@shared/constants/live/engine-params'
import type { RealtimeData } from '@shared/live/stream-group'
import { beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { stageLive } from '../../scripts/build/programs/live'
import { stageTranscribe } from '../../scripts/build/programs/transcribe'
import { wordErrorRate } from '../../tests/support/librivox'
import { installLargeModel, installMlEngine, installSmallModel, TEST_TRANSDUCER } from '../../tests/support/ml-engine'
import { installTinyModel } from '../../tests/support/models'
import { descendantsOf } from '../../tests/support/processes'
import { noise, READING, reading, sentence } from '../../tests/support/samples'
import { Recognizer } from './recognizer'
import type { CreateSpeechEngine, SpeechEngine } from './speech-engine'
import { StreamingEngine } from './streaming/streaming-engine'
import { buildRealtimeArgs } from './whisper/runner-args'
import { WhisperEngine } from './whisper/whisper-engine'

function whisper(voiceEnhance: boolean): CreateSpeechEngine {
  const program = CONFIG.whisperCpp.realtimeAppBinPath.Vulkan
  const args = buildRealtimeArgs(createPresetWhisperParams('meeting'))
  return (events) => new WhisperEngine({ logName: 'Test', program, args, voiceEnhance }, events)
}

const engines: Record<'whisper' | 'enhanced whisper' | 'streaming', CreateSpeechEngine> = {
  whisper: whisper(false),
  'enhanced whisper': whisper(true),
  // `isLate` is true for an engine that replaces a broken one. The factory above takes no notice
  // of it.
  streaming(events, isLate) {
    const realtimeConfig = { offlineMaxBacklogSec: 60 }
    const request = { model: TEST_TRANSDUCER, modelLocation: configStore.getModelSaveLocation(), realtimeConfig }
    return new StreamingEngine(request, realtimeWarmupService, events, isLate)
  },
}

/**
 * Samples are expected between -1 and 1: 0.5 becomes 16383. Anything beyond that range would wrap
 * around to the other sign, not be clipped.
 */
const pcmOf = (samples: Float32Array) => new Uint8Array(Int16Array.from(samples, (sample) => sample * 32_767).buffer)

beforeAll(async () => {
  // The same setting gives `whisper` its program, so what is staged here is what runs.
  const stage = { folder: dirname(CONFIG.whisperCpp.realtimeAppBinPath.Vulkan), flavour: 'release' } as const
  await stageTranscribe(stage)
  await stageLive(stage)
  await installMlEngine()
  await installTinyModel(configStore.getModelSaveLocation())
  installSmallModel(TEST_TRANSDUCER)
})

async function start(name: keyof typeof engines, limits?: ConstructorParameters<typeof Recognizer>[2]) {
  const lines: RealtimeData[] = []
  const failures: string[] = []
  let engine: SpeechEngine | undefined
  const recognizer = new Recognizer(
    (...given) => {
      // Runs again for each replacement, so `findPid` follows the engine in use.
      engine = engines[name](...given)
      return engine
    },
    {
      text: (data) => data.isNew && lines.push(data),
      failed: ({ message }) => failures.push(message),
      log() {},
      stage() {},
      overload() {},
    },
    limits,
  )
  await recognizer.start()
  onTestFinished(() => recognizer.dispose())
  const findPid = () => engine!.pid!
  const write = (samples: Float32Array) => recognizer.write(pcmOf(samples))
  return { recognizer, lines, failures, findPid, write }
}

describe.each(['whisper', 'streaming'] as const)('with the %s engine', (name) => {
  test('an engine that is killed, twice in a row, or stands still costs no word: another one goes on', async () => {
    const { recognizer, lines, failures, findPid, write } = await start(name, { patienceMs: 3000 })
    write(reading())
    await expect.poll(() => lines.length).toBeGreaterThan(0)
    // Two failures in a row stay one below the three that end it all. The sentence after them has
    // to become text and set the count back to 0, or the standstill further down would be the
    // third.
    for (const _time of [1, 2]) {
      const pid = findPid()
      process.kill(pid, 'SIGKILL')
      await expect.poll(findPid).toSatisfy((newer) => newer && newer !== pid)
    }
    write(sentence(0))
    await recognizer.pause()
    recognizer.resume()
    // A stopped process does not exit, so `ended` stays silent. The `pause` below has to run out
    // of patience, after 3 seconds here, and hand the sound to another engine.
    process.kill(findPid(), 'SIGSTOP')
    write(sentence(2))
    await recognizer.pause()
    expect(wordErrorRate(lines, [...READING, READING[0]!, READING[2]!])).toBeLessThan(0.25)
    expect(failures).toEqual([])
  })

  test('after a long standstill, words lie where they were said', async () => {
    // With at most 20 seconds waiting, the backlog stays below the 30 at which a standstill is
    // watched for, so the stopped engine is kept and not replaced.
    const { recognizer, lines, findPid, write } = await start(name, { mostWaitingSec: 20 })
    process.kill(findPid(), 'SIGSTOP')
    const second = noise(16_000, 0.0005)
    let taken = 0
    while (write(second)) taken++
    expect(taken).toBeGreaterThanOrEqual(20)
    process.kill(findPid(), 'SIGCONT')
    // Refused tries add nothing to the recognizer's time, and the first accepted one adds a
    // second. With 20 taken, the sentence begins at 21 s, and a line that starts at 21.4 s is off
    // by 0.4.
    await expect.poll(() => write(second)).toBe(true)
    write(sentence(0))
    await recognizer.pause()
    expect(wordErrorRate(lines, READING.slice(0, 1))).toBeLessThan(0.25)
    expect(Math.abs(lines[0]!.span!.startMs / 1000 - taken - 1)).toBeLessThan(1)
  })
})

test('a voice enhancer that dies is missed by nobody', async ({ skip }) => {
  const missing = await installLargeModel('dtln-voice-enhance')
  skip(missing !== undefined, missing)
  const { recognizer, lines, write } = await start('enhanced whisper')
  write(sentence(0))
  // Only the helper dies, not the recognizer's engine. If no such process runs, the lookup throws,
  // so the test can't pass without an enhancer.
  process.kill(descendantsOf(process.pid).find(({ command }) => command.includes('dtln-daemon'))!.pid, 'SIGKILL')
  write(sentence(2))
  await recognizer.pause()
  expect(wordErrorRate(lines, [READING[0]!, READING[2]!])).toBeLessThan(0.3)
})
