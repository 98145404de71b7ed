/*
 * Compares the wait from the end of a dictated sentence to its text with the time that the file
 * transcriber takes over the same sentence. Each dictated round borrows an engine, feeds it sound
 * at the pace of speech and starts the clock after the last batch. Both programs are staged and
 * the model is installed before the engines are initialised.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { execa } from 'execa'
import { samplesIn } from '../../programs/common/samples'
import { SENTENCES, wordErrorRate } from '../../tests/support/librivox'
import { installTinyModel } from '../../tests/support/models'
import { stageDictation } from '../build/programs/dictation'
import { stageTranscribe } from '../build/programs/transcribe'
import { millisecondsOf, report, sideBySide } from './measure'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 7)
/** As the microphone sends it. */
const BATCH_MS = 100
/** Seven seconds long. */
const SENTENCE = SENTENCES[0]

// The application's own code takes its folders from here.
const userData = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = userData
const { CONFIG } = await import('@main/core/config')
const { configStore } = await import('@main/core/config-store')
const { EngineLifecycleManager } = await import('@main/dictation/engine/engine-lifecycle-manager')
const { readSamples } = await import('../../tests/support/samples')

const engines = new EngineLifecycleManager()
/**
 * Turns the samples into 16-bit integers and views them as bytes: 0.5 becomes 16,383 and takes two
 * bytes.
 */
const pcm = new Uint8Array(Int16Array.from(readSamples(SENTENCE.path), (sample) => sample * 32_767).buffer)

/** From the end of the sentence, which is spoken at its own speed, to its text. */
async function dictate(): Promise<number> {
  const engine = await engines.lendEngine({ text() {}, log() {}, failed: (error) => console.error(error) })
  const startedAt = performance.now()
  // Counted in bytes, two for each sample.
  const batch = 2 * samplesIn(BATCH_MS)
  for (let start = 0; start < pcm.length; start += batch) {
    // A batch is due when its last sample would have been spoken: the first after 100 ms, the
    // third after 300 ms. Counting from `startedAt` keeps late timers from adding up. A last batch
    // that is not full still waits its whole 100 ms.
    await sleep(startedAt + ((start + batch) / batch) * BATCH_MS - performance.now())
    engine.write(pcm.subarray(start, start + batch))
  }
  let text = ''
  const elapsed = await millisecondsOf(async () => {
    text = await engine.pause()
  })
  // A quick answer with the wrong words must not count, so more than a quarter of errors ends the
  // benchmark.
  if (wordErrorRate([{ text }], [SENTENCE]) > 0.25) throw new Error(`Heard "${text}"`)
  // Comes after the clock has stopped, and before the next round borrows an engine.
  await engines.handleEvent('dictation_deactivated')
  return elapsed
}

try {
  const folder = dirname(CONFIG.whisperCpp.dictationAppBinPath.Vulkan)
  await stageTranscribe({ folder, flavour: 'release' })
  await stageDictation({ folder, flavour: 'release' })
  const modelPath = await installTinyModel(configStore.getModelSaveLocation())
  // At most four threads, and fewer where the machine offers fewer: two on a machine with two.
  const params = { ...defaultWhisperParams, threads: Math.min(4, availableParallelism()) }
  const args = buildWhisperFileCliArgs({ modelPath, audioPath: SENTENCE.path, params })
  const transcribe = () => millisecondsOf(() => execa(join(folder, 'quillmere-transcribe'), args))

  await engines.initialize({ engineType: 'whisper', modelLocation: 'Tiny' })
  const { ours, bare } = await sideBySide(ROUNDS, dictate, transcribe)
  report('from the end of a dictated sentence to its text', { ours, bare, unit: 'ms', ratioAtMost: 1.5 })
} finally {
  // The engines are told to stop before the folder with their data is deleted.
  await engines.handleEvent('dictation_disabled')
  rmSync(userData, { recursive: true })
}
