/*
 * Runs the dictation engines for real, with built programs, installed models and recorded
 * sentences, through one lifecycle manager. Each test sets the manager up, sends it the events of
 * a dictation, borrows the engine and compares the text with what was said. The tests also look at
 * the child processes, to see whether an engine was kept, replaced or ended. The manager is
 * shared, so each test has to leave it without an engine.
 */
import { cpSync, readdirSync, renameSync, rmSync, statSync, truncateSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { modelUse } from '@main/models/model-use'
import type { DictationSystemConfig } from '@shared/dictation/system'
import type { RealtimeData } from '@shared/live/stream-group'
import { WhisperModelData } from '@shared/models/whisper-models'
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import { stageDictation } from '../../../scripts/build/programs/dictation'
import { stageTranscribe } from '../../../scripts/build/programs/transcribe'
import { wordErrorRate } from '../../../tests/support/librivox'
import { installMlEngine, installSmallModel, TEST_TRANSDUCER } from '../../../tests/support/ml-engine'
import { installTinyModel } from '../../../tests/support/models'
import { descendantsOf } from '../../../tests/support/processes'
import { noise, READING, sentence } from '../../../tests/support/samples'
import { EngineLifecycleManager } from './engine-lifecycle-manager'

const manager = new EngineLifecycleManager()
const engines = {
  whisper: {
    config: { engineType: 'whisper', modelLocation: 'Tiny', engineParams: { language: 'en' } },
    process: 'quillmere-dictation-app-v4',
  },
  sherpa: { config: { engineType: 'sherpa', modelLocation: TEST_TRANSDUCER }, process: 'asr-dictation' },
} satisfies Record<string, { config: DictationSystemConfig; process: string }>

/**
 * Scales samples between -1 and 1 to 16 bits and views them as bytes: 0.5 becomes 16,383, as the
 * fraction is cut off.
 */
const pcmOf = (samples: Float32Array) => new Uint8Array(Int16Array.from(samples, (sample) => sample * 32_767).buffer)

/**
 * Stands in for a dictation: it borrows the engine and keeps what it is told, so that a test can
 * also check that no failure was reported.
 */
async function borrow() {
  const heard = { texts: [] as RealtimeData[], failures: [] as string[] }
  const engine = await manager.lendEngine({
    text: (data) => heard.texts.push(data),
    log: () => {},
    failed: (error) => heard.failures.push(error.message),
  })
  return { engine, heard }
}

/**
 * Looks only below the test's own process, so an engine that runs elsewhere on the machine doesn't
 * count.
 */
const runnersOf = (name: string) => descendantsOf(process.pid).filter(({ command }) => command.includes(name))
const errorRate = (text: string, ...said: number[]) =>
  wordErrorRate(
    [{ text }],
    said.map((index) => READING[index]!),
  )
/**
 * Leaves out previews, whose words come again in the finished text.
 */
const toldText = ({ texts }: { texts: RealtimeData[] }) =>
  texts.flatMap(({ text, isNew }) => (isNew ? [text] : [])).join(' ')

beforeAll(async () => {
  const stage = { folder: dirname(CONFIG.whisperCpp.dictationAppBinPath.Vulkan), flavour: 'release' } as const
  await stageTranscribe(stage)
  await stageDictation(stage)
  await installMlEngine()
  await installTinyModel(configStore.getModelSaveLocation())
  installSmallModel(TEST_TRANSDUCER)
})
// This event ends the engine and whatever was loaded ahead, in either memory mode, also after a
// test that failed halfway.
afterEach(() => manager.handleEvent('dictation_disabled'))

describe.each(['whisper', 'sherpa'] as const)('the %s engine', (type) => {
  const { config, process: name } = engines[type]

  test('types every word of a burst once, nothing for silence, and leaves no process', async () => {
    // Without a memory mode it is "on_demand", so the engine loads only when it is borrowed.
    await manager.initialize(config)
    const { engine, heard } = await borrow()
    expect(modelUse.isInUse(config.modelLocation)).toBe(true)
    for (const index of [0, 1]) engine.write(pcmOf(sentence(index)))
    const text = await engine.pause()
    // A few misheard words are allowed. The answer of `pause` and the texts told on the way are
    // checked apart, as they are gathered in different places.
    expect(errorRate(text, 0, 1)).toBeLessThan(0.2)
    expect(errorRate(toldText(heard), 0, 1)).toBeLessThan(0.2)

    await engine.resume()
    engine.write(pcmOf(noise(32_000, 0.0005)))
    // The earlier words were handed out by the first pause, so an empty answer shows both that
    // they are gone and that faint noise adds none.
    expect(await engine.pause()).toBe('')
    // On demand, this event waits for the engine to end, so the processes can be counted right
    // after it.
    await manager.handleEvent('dictation_deactivated')
    expect([runnersOf(name), modelUse.isInUse(), heard.failures]).toEqual([[], false, []])
  })

  test('stays loaded when asked to; a cancelled dictation leaves no word, and a dead process is replaced', async () => {
    await manager.initialize(config, 'resident')
    // A resident engine is awaited here, so its state and its process can be read at once.
    await manager.handleEvent('dictation_enabled')
    expect(manager.getEngineState()).toMatchObject({ isLoaded: true, isLoading: false })
    const [resident] = runnersOf(name)
    const first = await borrow()
    first.engine.write(pcmOf(sentence(1)))
    expect(errorRate(await first.engine.pause(), 1)).toBeLessThan(0.2)
    await manager.handleEvent('dictation_deactivated')
    const cancelled = await borrow()
    // The same process id proves that the second dictation got the resident engine and not a new
    // one.
    expect(runnersOf(name).map(({ pid }) => pid)).toEqual([resident!.pid])
    cancelled.engine.write(pcmOf(sentence(0)))
    // Nobody paused this dictation. The manager does so itself and drops the text before it lends
    // the engine again.
    await manager.handleEvent('dictation_deactivated')

    const { engine, heard } = await borrow()
    engine.write(pcmOf(sentence(2)))
    expect(errorRate(await engine.pause(), 2)).toBeLessThan(0.2)
    expect(errorRate(toldText(heard), 2)).toBeLessThan(0.2)

    // The engine dies while it is still lent, and the next dictation must get a working one
    // without any further set-up.
    for (const { pid } of runnersOf(name)) process.kill(pid, 'SIGKILL')
    await manager.handleEvent('dictation_deactivated')
    const next = await borrow()
    next.engine.write(pcmOf(sentence(2)))
    expect(errorRate(await next.engine.pause(), 2)).toBeLessThan(0.2)
  })

  test('that is killed costs no word, while somebody speaks or waits for the text', async () => {
    await manager.initialize(config, 'resident')
    await manager.handleEvent('dictation_enabled')
    const findPid = () => runnersOf(name)[0]?.pid
    const first = findPid()!
    const { engine, heard } = await borrow()
    engine.write(pcmOf(sentence(0)))
    // The kill falls between two sentences: what the dead process had not turned into text must
    // reach its successor.
    process.kill(first, 'SIGKILL')
    engine.write(pcmOf(sentence(1)))
    await expect.poll(() => heard.texts).not.toEqual([])
    // Its words may have come before it ended.
    await expect.poll(findPid).not.toSatisfy((pid) => !pid || pid === first)
    const pausing = engine.pause()
    // The pause has begun but is not awaited yet, so this kill hits the engine while it completes
    // the text.
    process.kill(findPid()!, 'SIGKILL')
    expect(errorRate(await pausing, 0, 1)).toBeLessThan(0.2)
    expect(heard.failures).toEqual([])
  })
})

test('an engine that was loaded ahead is the one that the dictation gets, whatever its settings', async () => {
  // The models for the voice are missing, and nothing enhances it.
  const engineParams = { language: 'en', realtime: { stepMs: 800 }, advances: { voiceEnhance: true } }
  // On demand, enabling only starts the warmup and doesn't wait for it, hence the poll for one
  // process below.
  await manager.initialize({ ...engines.sherpa.config, engineParams })
  await manager.handleEvent('dictation_enabled')
  const pids = () => runnersOf(engines.sherpa.process).map(({ pid }) => pid)
  await expect.poll(pids).toHaveLength(1)
  const ahead = pids()
  for (const index of [0, 1]) {
    const { engine } = await borrow()
    // Still the same single process: the dictation borrowed the one that was loaded ahead. The
    // second round shows that it was also given back.
    expect(pids()).toEqual(ahead)
    engine.write(pcmOf(sentence(index)))
    expect(errorRate(await engine.pause(), index)).toBeLessThan(0.2)
    await manager.handleEvent('dictation_deactivated')
  }
})

test('whisper decodes a whole dictation anew when asked to', async () => {
  // `isWaitDictationDone` becomes `--keep-sound` on the command line of the runner.
  const engineParams = { language: 'en', advances: { isWaitDictationDone: true } }
  await manager.initialize({ ...engines.whisper.config, engineParams })
  const { engine } = await borrow()
  // Faint noise after each sentence sets it apart from the next one.
  for (const index of [0, 1, 2]) engine.write(pcmOf(Float32Array.from([...sentence(index), ...noise(16_000, 0.0005)])))
  // The bound is tighter than the 0.2 of the other tests, as the engine has the whole dictation at
  // hand.
  expect(errorRate(await engine.pause(true), 0, 1, 2)).toBeLessThan(0.15)
})

test('a dictation that ends while its engine loads gets none, and leaves none', async () => {
  await manager.initialize(engines.whisper.config)
  // The expectation is attached before the event is sent, so the rejection finds a handler
  // whenever it comes.
  const loan = expect(borrow()).rejects.toThrow()
  await manager.handleEvent('dictation_deactivated')
  await loan
  await expect.poll(() => runnersOf(engines.whisper.process)).toEqual([])
})

describe.each(['whisper', 'sherpa'] as const)('a %s model', (type) => {
  const { config } = engines[type]
  const folder = configStore.getModelSaveLocation()
  const path = join(folder, type === 'whisper' ? WhisperModelData.Tiny.fileName : config.modelLocation)
  // A whisper model is a single file, the other one a folder whose files are all damaged.
  const files = () => (type === 'whisper' ? [path] : readdirSync(path).map((name) => join(path, name)))

  test('that is damaged or missing is named as the reason, and the next dictation has the mended one', async () => {
    await manager.initialize(config)
    const kept = `${path}.kept`
    cpSync(path, kept, { recursive: true })
    // Half of each file is left, so the model is found but can't be loaded.
    for (const file of files()) truncateSync(file, Math.floor(statSync(file).size / 2))
    await expect(borrow()).rejects.toThrow('error.invalidModel')
    rmSync(path, { recursive: true })
    await expect(borrow()).rejects.toThrow('error.invalidModel')
    // A failed load must also let go of the model, or it would count as in use with no engine
    // there.
    expect(modelUse.isInUse()).toBe(false)

    // The settings are not sent again: the failed engine was discarded, so the next loan loads
    // from the mended files.
    renameSync(kept, path)
    const { engine } = await borrow()
    engine.write(pcmOf(sentence(2)))
    expect(errorRate(await engine.pause(), 2)).toBeLessThan(0.2)
  })
})
