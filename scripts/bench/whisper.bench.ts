import { closeSync, mkdtempSync, openSync, readFileSync, rmSync, statSync, truncateSync, writeSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { availableParallelism, tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { parseSegments } from '@main/engines/whisper/runner-output'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WhisperModel } from '@shared/types/enums'
import { execa } from 'execa'
import { WavWriter } from '../../programs/common/wav'
import { startApp } from '../../tests/support/app'
import { ffmpeg, recordSpeech, SENTENCES, type Sentence, wordErrorRate } from '../../tests/support/librivox'
import { installTinyModel, tinyModel } from '../../tests/support/models'
import { enginesOf, PageRun } from '../../tests/support/transcription'
import { stageTranscribe } from '../build/programs/transcribe'
import { chosenEngine, whisperCli } from '../build/whisper/library'
import { cachedWhisperModel } from '../setup/cached-models'
import { ROOT } from '../setup/folders.mjs'
import { inSeconds, millisecondsOf, report, sideBySide } from './measure'
import { megabytesOf } from './processes'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 3)
/** How often the five minutes of speech occur in the ten hours. 120 fills them, and takes about half an hour. */
const STRETCHES = Number(process.env.QM_BENCH_STRETCHES ?? 4)
const TEN_HOURS_IN_FRAMES = 10 * 3600 * 16_000

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
const RUNNER = join(folder, 'quillmere-transcribe')
const params = { ...defaultWhisperParams, threads: Math.min(4, availableParallelism()) }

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

interface Comparison {
  minutes: number
  rounds: number
  /** "bare" is whisper-cli as it comes, "ours" the same with our build's options. */
  cli: 'ours' | 'bare'
  model?: string
  threads?: number
  ratioAtMost: number
  /** How many percentage points more word errors are allowed. */
  allowedPoints: number
}

async function compareWithCli({ minutes, rounds, cli, ratioAtMost, allowedPoints, ...more }: Comparison) {
  const said = sentencesFor(minutes)
  const audioPath = await recordSpeech(
    join(folder, `${minutes}.wav`),
    said.flatMap((one) => [one, 0.5]),
    '-ac',
    '2',
  )
  const args = buildWhisperFileCliArgs({
    modelPath: more.model ?? (await tinyModel()),
    audioPath,
    params: { ...params, threads: more.threads ?? params.threads },
    outputFile: join(folder, 'out'),
  })
  const errors = { ours: 0, bare: 0 }
  const run = (who: keyof typeof errors, program: string, ...flags: string[]) =>
    millisecondsOf(async () => {
      const { stdout } = await execa(program, [...args, ...flags])
      errors[who] = 100 * wordErrorRate(parseSegments(stdout, undefined), said)
    })
  const program = await whisperCli(cli)
  // Left alone, whisper-cli searches with five beams, which would flatter us.
  const times = await sideBySide(
    rounds,
    () => run('ours', RUNNER),
    () => run('bare', program, '--beam-size', '1'),
  )
  const name = `${minutes} min${more.model ? ` with ${basename(more.model, '.bin')}` : ''}, whisper-cli ${cli === 'bare' ? 'as it comes' : 'with our options'}`
  report(name, { ...inSeconds(times), ratioAtMost })
  report(`word errors in ${minutes} minutes`, { ...errors, unit: '%', atMost: errors.bare + allowedPoints })
  return audioPath
}

/** Small shows best what the fast matrix code is worth. */
async function compareWithBareCli(): Promise<void> {
  const model = await cachedWhisperModel(WhisperModel.Small).catch((error) => {
    console.log(`  Small cannot be fetched here, so Base takes its place: ${tryGetErrorMessage(error)}`)
    return cachedWhisperModel(WhisperModel.Base)
  })
  const ratioAtMost = (await chosenEngine()).variant === 'openblas' ? 0.5 : 0.7
  await compareWithCli({ minutes: 1, rounds: ROUNDS, cli: 'bare', model, threads: 2, ratioAtMost, allowedPoints: 1 })
}

/** How many cores each of `--processors` keeps busy. */
async function measureCores(audioPath: string): Promise<void> {
  const threads = Math.max(1, Math.floor(availableParallelism() / 4))
  for (const processors of [1, 2]) {
    const counts = ['--threads', `${threads}`, '--processors', `${processors}`]
    const args = ['--model', await tinyModel(), '--file', audioPath, '--no-gpu', ...counts]
    let printed = ''
    const elapsed = await millisecondsOf(async () => {
      printed = (await execa('sh', ['-c', '"$0" "$@" >&2; times', RUNNER, ...args])).stdout
    })
    // The second line has the children's time, for their own code and in the system: "1m2.34s 0m0.56s".
    const seconds = [...(printed.split('\n')[1] ?? '').matchAll(/(\d+)m([\d.]+)s/g)]
    const busy = seconds.reduce((sum, [, minutes, rest]) => sum + 60 * Number(minutes) + Number(rest), 0)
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
  await compareWithBareCli()
  const fiveMinutes = await compareWithCli({
    minutes: 5,
    rounds: ROUNDS,
    cli: 'ours',
    ratioAtMost: 1.05,
    allowedPoints: 1,
  })
  // Long enough to be read in pieces.
  await compareWithCli({ minutes: 12, rounds: 1, cli: 'ours', ratioAtMost: 1.05, allowedPoints: 2 })
  await measureCores(fiveMinutes)
  await measureMemory(fiveMinutes)
} finally {
  rmSync(folder, { recursive: true })
}
