import { closeSync, mkdtempSync, openSync, rmSync, statSync, truncateSync, writeSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { execa } from 'execa'
import { WavWriter } from '../../programs/common/wav'
import { startApp } from '../../tests/support/app'
import { ffmpeg, recordSpeech, SENTENCES, type Sentence, wordErrorRate } from '../../tests/support/librivox'
import { installTinyModel, tinyModel } from '../../tests/support/models'
import { enginesOf, PageRun } from '../../tests/support/transcription'
import { stageTranscribe } from '../build/programs/transcribe'
import { whisperCli } from '../build/whisper-library'
import { millisecondsOf, report, sideBySide } from './measure'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 3)
/** How often the five minutes of speech occur in the ten hours. 120 fills them, and takes about half an hour. */
const STRETCHES = Number(process.env.QM_BENCH_STRETCHES ?? 4)
const TEN_HOURS_IN_FRAMES = 10 * 3600 * 16_000

const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
const params = { ...defaultWhisperParams, threads: Math.min(4, availableParallelism()) }

/** Each round takes the sentences in another order: whisper treats plain repetition as a fault of its own. */
function sentencesFor(minutes: number): Sentence[] {
  const rounds = Array.from({ length: Math.round(minutes * 2.2) }, (_, round) => round)
  return rounds.flatMap((round) =>
    SENTENCES.map((_, index) => SENTENCES[(index * (1 + (round % 4)) + round) % 5] as Sentence),
  )
}

async function compareWithCli(minutes: number, rounds: number, allowedPoints: number): Promise<string> {
  const said = sentencesFor(minutes)
  const audioPath = await recordSpeech(
    join(folder, `${minutes}.wav`),
    said.flatMap((one) => [one, 0.5]),
    '-ac',
    '2',
  )
  const args = buildWhisperFileCliArgs({
    modelPath: await tinyModel(),
    audioPath,
    params,
    outputFile: join(folder, 'out'),
  })
  const errors = { ours: 0, bare: 0 }
  const run = (who: keyof typeof errors, program: string, ...more: string[]) =>
    millisecondsOf(async () => {
      const { stdout } = await execa(program, [...args, ...more])
      errors[who] = 100 * wordErrorRate([{ text: stdout }], said)
    })
  const cli = await whisperCli()
  // Left alone, whisper-cli searches with five beams, which would flatter us.
  const times = await sideBySide(
    rounds,
    () => run('ours', join(folder, 'quillmere-transcribe')),
    () => run('bare', cli, '--beam-size', '1'),
  )
  report(`transcribe ${minutes} minutes`, {
    ours: times.ours / 1000,
    bare: times.bare / 1000,
    unit: 's',
    ratioAtMost: 1.05,
  })
  report(`word errors in ${minutes} minutes`, { ...errors, unit: '%', atMost: errors.bare + allowedPoints })
  return audioPath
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

async function megabytesOf(pid: number | undefined): Promise<number> {
  const { stdout } = await execa('ps', ['-o', 'rss=', '-p', String(pid)], { reject: false })
  return (Number(stdout) * 1024) / 1e6
}

async function measureMemory(speechPath: string): Promise<void> {
  const app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  try {
    const path = join(app.userData, 'data', 'ten-hours.wav')
    await recordTenHours(path, speechPath)
    const idle = await megabytesOf(app.process.pid)
    const peak = { main: idle, runner: 0 }
    const run = await (await PageRun.add(app, path, params)).start()
    const stored = run.finish()
    do {
      peak.runner = Math.max(peak.runner, await megabytesOf(enginesOf(app)[0]?.pid))
      peak.main = Math.max(peak.main, await megabytesOf(app.process.pid))
    } while (!(await Promise.race([stored, sleep(200)])))
    if (!(await stored).isFinished) throw new Error(`The run failed: ${(await stored).failedLog}`)
    peak.main = Math.max(peak.main, await megabytesOf(app.process.pid))
    report('ten hours: the runner', { ours: peak.runner, unit: 'MB', atMost: 450 })
    report('ten hours: the main process above idle', { ours: peak.main - idle, unit: 'MB', atMost: 150 })
  } finally {
    await app.dispose()
  }
}

try {
  await stageTranscribe({ folder, flavour: 'release' })
  const fiveMinutes = await compareWithCli(5, ROUNDS, 1)
  // Long enough to be read in pieces.
  await compareWithCli(12, 1, 2)
  await measureMemory(fiveMinutes)
} finally {
  rmSync(folder, { recursive: true })
}
