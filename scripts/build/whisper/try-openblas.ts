import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { tryGetErrorMessage } from '@shared/log/errors'
import { ROOT } from '../../setup/folders.mjs'
import { say, step } from '../../setup/steps.mjs'
import { runWithProcessorTime } from './processor-time'
import { stageVoiceDetector, stageWhisperRunner } from './runner'

const RECORDING = join(ROOT, 'static', 'benchmarks', 'audio', 'audio.wav')
const PART_MS = '10000'
/** Several would also spend time on waiting for each other. */
const THREADS = '1'
const ROUNDS = 2
/** Less could be chance, and the choice stays. */
const CLEARLY_SOONER = 0.95
/** A kernel that does not fit the processor may also hang. */
const GIVE_UP_AFTER_MS = 120_000

/**
 * OpenBLAS makes the engine up to twice as fast, but its older versions choose slow or even wrong kernels on some newer
 * processors. So both variants hear the same speech: it must give the same words, and in less of the processor's time.
 * By the clock, other work on the machine would decide.
 */
export async function isOpenBlasBetter(variants: string, model: string): Promise<boolean> {
  const seconds = await step('Trying the speech engine with OpenBLAS', () => compare(variants, model)).catch(
    (error) => {
      say(`OpenBLAS does not work as it should on this processor: ${tryGetErrorMessage(error)}`)
    },
  )
  const isBetter = Boolean(seconds && seconds.openblas < CLEARLY_SOONER * seconds.plain)
  const times = seconds ? ` (${seconds.openblas.toFixed(1)} s with it, ${seconds.plain.toFixed(1)} s without)` : ''
  say(`The speech engine ${isBetter ? 'uses' : 'goes without'} OpenBLAS${times}`)
  return isBetter
}

/** The shortest time of each variant. */
async function compare(variants: string, model: string): Promise<Record<'plain' | 'openblas', number>> {
  const folder = await mkdtemp(join(tmpdir(), 'quillmere-trial-'))
  const fastest = { plain: Number.POSITIVE_INFINITY, openblas: Number.POSITIVE_INFINITY }
  const heard = new Set<string>()
  try {
    for (const variant of ['plain', 'openblas'] as const) {
      const stage = { folder: join(folder, variant), flavour: 'release' as const }
      await stageWhisperRunner(stage, 'trial', 'programs/transcribe/main.ts', join(variants, variant))
      await stageVoiceDetector(stage)
    }
    for (let round = 0; round < ROUNDS; round++) {
      for (const variant of ['plain', 'openblas'] as const) {
        const { words, seconds } = await listen(join(folder, variant, 'trial'), model)
        fastest[variant] = Math.min(fastest[variant], seconds)
        heard.add(words)
      }
      if (heard.size > 1) throw new Error('it changes the words')
    }
    return fastest
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

async function listen(runner: string, model: string): Promise<{ words: string; seconds: number }> {
  const args = ['--model', model, '--file', RECORDING, '--duration', PART_MS, '--threads', THREADS, '--no-gpu']
  const { stdout, seconds } = await runWithProcessorTime(runner, args, {
    timeout: GIVE_UP_AFTER_MS,
    killSignal: 'SIGKILL',
  })
  const words = stdout.replace(/^\[.*?\]/gm, '').replace(/\s+/g, ' ')
  if (!words.trim()) throw new Error('nothing was heard')
  return { words, seconds }
}
