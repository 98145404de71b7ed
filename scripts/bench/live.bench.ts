/*
 * Builds the runners into a temporary folder, has the wrong words counted, and then measures how
 * promptly and how exactly live lines come. For the latter, one long recording is sent to the live
 * runner at the pace of speech, and each line is noted with its time. Where sentences begin and
 * end in it is worked out from the single recordings, so `said` and the pause between sentences
 * must be the same in both places.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { buildWhisperRealtimeCliArgs } from '@main/live/whisper/runner-args'
import { createPresetWhisperParams } from '@shared/constants/live/engine-params'
import { execa } from 'execa'
import { rmsOf, SAMPLE_RATE, samplesIn } from '../../programs/common/samples'
import { WavReader } from '../../programs/common/wav'
import { recordSpeech, SENTENCES, type Sentence } from '../../tests/support/librivox'
import { tinyModel } from '../../tests/support/models'
import { stageDictation } from '../build/programs/dictation'
import { stageLive } from '../build/programs/live'
import { stageTranscribe } from '../build/programs/transcribe'
import { findProgram } from '../setup/commands.mjs'
import { measureLiveWords } from './live-words'
import { median, report } from './measure'

/** As the application sends it. */
const BATCH_MS = 300
const PAUSE_SECONDS = 1
const WAV_HEADER_BYTES = 44

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
const inFolder = (name: string) => join(folder, name)

/** Each takes the five in another order. */
const rounds = [1, 2, 3, 4].map((step) => SENTENCES.map((_, index) => SENTENCES[(index * step) % 5] as Sentence))
/**
 * Step 2 takes the places 0, 2, 4, 1, 3. As 5 is prime, each step from 1 to 4 meets every sentence
 * once.
 */
const said = rounds.flat()

interface Line {
  /** Milliseconds after the first sound: when it came, and where it says that its words begin. */
  at: number
  begun: number
}

/** `cores` are the only ones that the program may use. */
function start(cores: string | undefined, name: string, args: string[]) {
  const command = [...(cores ? ['taskset', '-c', cores] : []), inFolder(name), ...args]
  return execa(command[0] as string, command.slice(1), { buffer: false })
}

async function hearLive(pcm: Buffer, cores?: string): Promise<Line[]> {
  const vadModelPath = inFolder('statics/silero-v6.2.0.bin')
  const params = createPresetWhisperParams('meeting')
  const args = buildWhisperRealtimeCliArgs({ modelPath: await tinyModel(), vadModelPath, params })
  const runner = start(cores, 'quillmere-realtime-app-v3', args)
  const lines: Line[] = []
  let [startedAt, begun] = [0, 0]
  const feed = async () => {
    startedAt = performance.now()
    // Two bytes to a sample.
    const batch = 2 * samplesIn(BATCH_MS)
    for (let start = 0; start < pcm.length; start += batch) {
      // A batch goes out when its last sample would have been spoken: the first after 300 ms, the
      // second after 600 ms. Each wait is counted from the start and not from the batch before, so
      // late timers don't add up.
      await sleep(startedAt + ((start + batch) / batch) * BATCH_MS - performance.now())
      runner.stdin.write(pcm.subarray(start, start + batch))
    }
    runner.stdin.end()
  }
  createInterface({ input: runner.stdout }).on('line', (line) => {
    // The sound and the clock start only now, which keeps the loading of the model out of the
    // delays.
    if (line === '[RUN_START]') void feed()
    // Given in samples: 32,000 at a rate of 16,000 would be 2,000 ms. The value is kept for the
    // commits that follow, so it has to be printed before them.
    if (line.startsWith('SPOKEN:')) begun = (1000 * Number.parseInt(line.slice(7), 10)) / SAMPLE_RATE
    if (line.startsWith('COMMIT:')) lines.push({ at: performance.now() - startedAt, begun })
  })
  await runner
  return lines
}

/** When the last word of each sentence ends, in milliseconds; the recordings go on a little longer. */
function endsOfSentences(): number[] {
  let position = 0
  return said.map(({ path }) => {
    const wav = new WavReader(path)
    const samples = wav.readMono(0, wav.frames)
    wav.close()
    let end = samples.length
    // Steps back 20 ms at a time over the quiet end. The recording must have a stretch that
    // reaches this loudness.
    while (rmsOf(samples, end - samplesIn(20), end) < 0.01) end -= samplesIn(20)
    const endsAt = position + end
    // Goes on by the whole recording and its pause, not just to the last word, or each later
    // sentence would be placed too early.
    position += samples.length + PAUSE_SECONDS * SAMPLE_RATE
    return (1000 * endsAt) / SAMPLE_RATE
  })
}

/** Whoever clicks a line is to hear its first word. */
function reportBeginnings(lines: Line[]): void {
  const distances: number[] = []
  let position = 0
  for (const { path } of said) {
    const wav = new WavReader(path)
    const samples = wav.readMono(0, wav.frames)
    wav.close()
    let start = 0
    while (rmsOf(samples, start, start + samplesIn(20)) < 0.01) start += samplesIn(20)
    const firstWord = (1000 * (position + start)) / SAMPLE_RATE
    // The nearest line counts, whether it begins too early or too late. Without any lines the
    // distance is Infinity.
    distances.push(Math.min(...lines.map(({ begun }) => Math.abs(begun - firstWord))))
    position += samples.length + PAUSE_SECONDS * SAMPLE_RATE
  }
  report('from the first word to where its line begins', { ours: median(distances) / 1000, unit: 's', atMost: 0.3 })
}

/** From the moment at which the file runner has loaded its model to the last line: the decode alone. */
async function bareDecode({ path }: Sentence, threads: number, cores?: string): Promise<number> {
  const args = ['--model', await tinyModel(), '--file', path, '--language', 'en', '--threads', `${threads}`]
  const run = start(cores, 'quillmere-transcribe', [...args, '--no-gpu', '--print-progress'])
  let [loadedAt, endedAt] = [0, 0]
  run.stderr.on('data', (text) => {
    // The pattern wants a space right before the zero, so 10% or 100% doesn't set the time anew.
    if (/progress = +0%/.test(String(text))) loadedAt = performance.now()
  })
  run.stdout.on('data', () => {
    // Each piece of output moves this on, so the last one stands.
    endedAt = performance.now()
  })
  await run
  return endedAt - loadedAt
}

async function measureDelay(pcm: Buffer, cores?: string): Promise<Line[]> {
  const count = cores?.split(',').length ?? availableParallelism()
  const lines = await hearLive(pcm, cores)
  // Both times count from the first sound. The first line to come after a sentence's end is taken
  // as its line; if none comes, the delay is NaN.
  const delays = endsOfSentences().map((end) => (lines.find(({ at }) => at > end)?.at ?? Number.NaN) - end)
  const bare: number[] = []
  // One after another, so that the runs don't compete. One core is left free where possible: 2
  // cores give 1 thread, 8 give the most, 4.
  for (const sentence of said) bare.push(await bareDecode(sentence, Math.max(1, Math.min(4, count - 1)), cores))
  // A decode of 2,000 ms allows 800 + 1,500 = 2,300 ms.
  const limits = bare.map((time) => 800 + 0.75 * time)
  report(`from a sentence's end to its line, ${count} cores`, {
    ours: median(delays) / 1000,
    bare: median(bare) / 1000,
    unit: 's',
    atMost: median(limits) / 1000,
  })
  return lines
}

const withPauses = (sentences: Sentence[]) => sentences.flatMap((sentence) => [sentence, PAUSE_SECONDS])

try {
  await stageTranscribe({ folder, flavour: 'release' })
  await stageLive({ folder, flavour: 'release' })
  await stageDictation({ folder, flavour: 'release' })
  await measureLiveWords(folder)
  const audioPath = await recordSpeech(inFolder('speech.wav'), withPauses(said), '-bitexact')
  const pcm = readFileSync(audioPath).subarray(WAV_HEADER_BYTES)
  reportBeginnings(await measureDelay(pcm))
  // Where `taskset` is found, the delay is measured again on two cores; those lines aren't used
  // for the beginnings.
  if (findProgram('taskset')) await measureDelay(pcm, '0,1')
} finally {
  rmSync(folder, { recursive: true })
}
