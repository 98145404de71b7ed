import { closeSync, mkdtempSync, openSync, readFileSync, rmSync, statSync, truncateSync, writeSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { parseSegments } from '@main/engines/whisper/runner-output'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperModel } from '@shared/types/enums'
import { execa } from 'execa'
import { WavWriter } from '../../programs/common/wav'
import { startApp } from '../../tests/support/app'
import { ffmpeg, recordSpeech, SENTENCES, type Sentence, wordErrorRate } from '../../tests/support/librivox'
import { installTinyModel } from '../../tests/support/models'
import { enginesOf, PageRun } from '../../tests/support/transcription'
import { stageTranscribe } from '../build/programs/transcribe'
import { whisperCli } from '../build/whisper/library'
import { runWithProcessorTime } from '../build/whisper/processor-time'
import { cachedWhisperModel } from '../setup/cached-models'
import { ROOT } from '../setup/folders.mjs'
import { inSeconds, millisecondsOf, report, sideBySide } from './measure'
import { megabytesOf } from './processes'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 3)
/** How often the five minutes of speech occur in the ten hours. 120 fills them, and takes about half an hour. */
const STRETCHES = Number(process.env.QM_BENCH_STRETCHES ?? 2)
const TEN_HOURS_IN_FRAMES = 10 * 3600 * 16_000

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
const RUNNER = join(folder, 'quillmere-transcribe')
const model = await cachedWhisperModel(WhisperModel.Base)
/** With the two threads that the application takes when nothing else is chosen. */
const params = defaultWhisperParams
/** What it was while the threads judged the load once, before a run. */
const RATIO_ON_FULL_MACHINE = 0.32

const RECORDING = join(ROOT, 'static', 'benchmarks', 'audio')
const READING: Sentence = {
  path: join(RECORDING, 'audio.wav'),
  text: readFileSync(join(RECORDING, 'audio.txt'), 'utf8'),
}

/** A minute each: the sentences, always in another order, and a reading. Whisper takes plain repetition for a fault. */
function sentencesFor(minutes: number): Sentence[] {
  const rounds = Array.from({ length: minutes }, (_, round) => round)
  return rounds.flatMap((round) => [
    ...SENTENCES.map((_, index) => SENTENCES[(index * (1 + (round % 4)) + round) % 5] as Sentence),
    READING,
  ])
}

/** What the application asks of its runner, and then of whisper-cli. */
const argsFor = (audioPath: string, changes: Partial<typeof params> = {}, outputFile?: string) =>
  buildWhisperFileCliArgs({ modelPath: model, audioPath, params: { ...params, ...changes }, outputFile })

/** Left alone, whisper-cli searches with five beams, which would flatter us. */
const AS_GREEDY_AS_OURS = ['--beam-size', '1']

interface Recording {
  path: string
  said: Sentence[]
}

async function record(minutes: number): Promise<Recording> {
  const said = sentencesFor(minutes)
  const parts = said.flatMap((one) => [one, 0.5])
  return { path: await recordSpeech(join(folder, `${minutes}.wav`), parts, '-ac', '2'), said }
}

/** Answers the percentage of wrong words. */
async function transcribe({ path, said }: Recording, program: string, ...flags: string[]): Promise<number> {
  const { stdout } = await execa(program, [...argsFor(path, {}, join(folder, 'out')), ...flags])
  return 100 * wordErrorRate(parseSegments(stdout, undefined), said)
}

async function compareWithCli(minutes: number, rounds: number, ratioAtMost: number): Promise<Recording> {
  const recording = await record(minutes)
  const program = await whisperCli()
  const errors = { ours: 0, bare: 0 }
  const times = await sideBySide(
    rounds,
    () => millisecondsOf(async () => (errors.ours = await transcribe(recording, RUNNER))),
    () => millisecondsOf(async () => (errors.bare = await transcribe(recording, program, ...AS_GREEDY_AS_OURS))),
  )
  // Other work can only lengthen a run.
  const fastest = { ours: Math.min(...times.rounds.ours), bare: Math.min(...times.rounds.bare) }
  report(`${minutes} min, whisper-cli as it comes`, { ...inSeconds(fastest), ratioAtMost })
  report(`word errors in ${minutes} min`, { ...errors, unit: '%', atMost: errors.bare })
  return recording
}

/** As many runs at once as there are cores, so that no thread has one to itself. */
async function compareOnFullMachine({ path }: Recording): Promise<void> {
  const runs = availableParallelism()
  const args = argsFor(path, { isOffset: true, offsetRange: [0, 10] })
  const runAll = (program: string, flags: string[], options = {}) =>
    millisecondsOf(() => Promise.all(Array.from({ length: runs }, () => execa(program, [...args, ...flags], options))))
  const ours = await runAll(RUNNER, [])
  // Its threads may keep each other from working for minutes. It is then said to be faster than it is.
  const bare = await runAll(await whisperCli(), AS_GREEDY_AS_OURS, { timeout: 90_000, reject: false })
  report(`${runs} runs at once, whisper-cli as it comes`, {
    ...inSeconds({ ours, bare }),
    ratioAtMost: RATIO_ON_FULL_MACHINE,
  })
}

/** How many cores each of `--processors` keeps busy. */
async function measureCores(audioPath: string): Promise<void> {
  const threads = Math.max(1, Math.floor(availableParallelism() / 4))
  for (const processors of [1, 2]) {
    const counts = ['--threads', `${threads}`, '--processors', `${processors}`]
    const args = ['--model', model, '--file', audioPath, '--no-gpu', ...counts]
    let busy = 0
    const elapsed = await millisecondsOf(async () => {
      busy = (await runWithProcessorTime(RUNNER, args)).seconds
    })
    report(`cores of each of ${processors} × ${threads} threads`, {
      ours: (1000 * busy) / elapsed / processors,
      unit: 'cores',
      atMost: threads,
    })
  }
}

/** What is not speech stays a hole in the file, which reads as silence and takes no room on the disk. */
async function recordTenHours(path: string, speechPath: string): Promise<void> {
  await ffmpeg('-i', speechPath, '-f', 's16le', join(folder, 'speech.raw'))
  const speech = await readFile(join(folder, 'speech.raw'))
  new WavWriter(path, { sampleRate: 16_000, channels: 2, frames: TEN_HOURS_IN_FRAMES }).close()
  const header = statSync(path).size
  const file = openSync(path, 'r+')
  for (let stretch = 0; stretch < STRETCHES; stretch++) {
    writeSync(file, speech, 0, speech.length, header + 4 * Math.floor((TEN_HOURS_IN_FRAMES * stretch) / STRETCHES))
  }
  closeSync(file)
  truncateSync(path, header + 4 * TEN_HOURS_IN_FRAMES)
}

async function measureMemory(speechPath: string): Promise<void> {
  const app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  try {
    const path = join(app.userData, 'data', 'ten-hours.wav')
    await recordTenHours(path, speechPath)
    const idle = megabytesOf(app.process.pid)
    const peak = { main: idle, runner: 0 }
    const run = await (await PageRun.add(app, path, params)).start()
    const stored = run.finish()
    do {
      peak.runner = Math.max(peak.runner, megabytesOf(enginesOf(app)[0]?.pid))
      peak.main = Math.max(peak.main, megabytesOf(app.process.pid))
    } while (!(await Promise.race([stored, sleep(200)])))
    if (!(await stored).isFinished) throw new Error(`The run failed: ${(await stored).failedLog}`)
    peak.main = Math.max(peak.main, megabytesOf(app.process.pid))
    report('ten hours: the runner', { ours: peak.runner, unit: 'MB', atMost: 550 })
    report('ten hours: the main process above idle', { ours: peak.main - idle, unit: 'MB', atMost: 150 })
  } finally {
    await app.dispose()
  }
}

try {
  await stageTranscribe({ folder, flavour: 'release' })
  const oneMinute = await compareWithCli(1, ROUNDS, 0.5)
  const fiveMinutes = await compareWithCli(5, 2, 0.6)
  await compareOnFullMachine(oneMinute)
  const inPieces = await transcribe(await record(6), RUNNER)
  report('word errors in 6 min, which are read in pieces', { ours: inPieces, unit: '%', atMost: 3 })
  await measureCores(oneMinute.path)
  await measureMemory(fiveMinutes.path)
} finally {
  rmSync(folder, { recursive: true })
}
