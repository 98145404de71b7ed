/*
 * Compares a Whisper benchmark run that goes through the application with the runner executed
 * directly, first with the application idle and then with its benchmark dialog at work. The local
 * server must listen before the application starts, because its port goes into the application's
 * environment.
 */
import { constants, copyFileSync, mkdirSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, join } from 'node:path'
import { buildWhisperArgs } from '@main/benchmark/whisper-args'
import type { BenchmarkActionResult, BenchmarkPlanStep, WhisperRunResult } from '@shared/benchmark/runs'
import { WhisperModel } from '@shared/types/enums'
import { execa } from 'execa'
import { startApp } from '../../tests/support/app'
import { cachedWhisperModel } from '../setup/cached-models'
import { ROOT } from '../setup/folders.mjs'
import { inSeconds, millisecondsOf, report, sideBySide } from './measure'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 5)
const step: BenchmarkPlanStep = { kind: 'whisper', runKey: 'preferred', provider: 'CPU' }
const recording = join(ROOT, 'static/benchmarks/audio/audio.wav')

/** A download that never ends keeps the dialog at work, with its animation and its progress, for as long as we like. */
const server = createServer((request, response) => {
  if (!request.url?.endsWith('.zip')) return void response.writeHead(404).end()
  // The answer announces a billion bytes but sends 100,000 every 200 ms, so it would take about
  // 2,000 seconds to finish.
  response.writeHead(200, { 'content-length': 1e9 })
  const drip = setInterval(() => response.write(Buffer.alloc(100_000)), 200)
  response.on('close', () => clearInterval(drip))
})
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))

const base = await cachedWhisperModel(WhisperModel.Base)
const app = await startApp({
  env: { QM_MODEL_SERVER_URL: `http://127.0.0.1:${(server.address() as AddressInfo).port}` },
  prepare(userData) {
    const model = join(userData, 'data', 'models', 'base.bin')
    mkdirSync(dirname(model), { recursive: true })
    // Clones the model where the file system can do so and copies it elsewhere, so this works on
    // either.
    copyFileSync(base, model, constants.COPYFILE_FICLONE)
  },
})

const measured = () =>
  millisecondsOf(async () => {
    const answer = await app.action<BenchmarkActionResult<WhisperRunResult>>(
      'performance.runWhisperBenchmarkPlanStep',
      step,
    )
    // A failed run comes back as a value. Unless it is thrown here, its time would count as a
    // round.
    if (!answer.ok) throw new Error(answer.error)
  })

const runner = join(app.userData, 'data', 'scripts', 'whisper-scripts', 'quillmere-transcribe')
const bare = () => millisecondsOf(() => execa(runner, buildWhisperArgs('CPU', base, recording)))

async function compare(name: string, ratioAtMost?: number): Promise<void> {
  const times = await sideBySide(ROUNDS, measured, bare)
  report(name, { ...inSeconds(times), ratioAtMost })
  // Rounds are paired by their position: 11.5 s beside 10 s prints 1.15. A round without a partner
  // gives NaN.
  const ratios = times.rounds.ours.map((ours, round) => ours / (times.rounds.bare[round] ?? Number.NaN))
  console.log(`    by rounds: ${ratios.map((ratio) => ratio.toFixed(2)).join(' ')}`)
}

try {
  // The first run reads the model from the disk.
  await measured()
  await compare('whisper run with its checks and its sampler', 1.15)
  const { page } = app
  await page.getByRole('button', { name: 'Run the test' }).click()
  await page.getByRole('button', { name: 'Start', exact: true }).click()
  // Once this text shows, the download has begun, so the dialog is busy from the first round of
  // the second comparison.
  await page.getByText(/^Downloading/).waitFor()
  await compare('the same with the dialog on screen')
} finally {
  await app.dispose()
  // `close` takes no new connections but lets active ones finish. The endless download has to be
  // cut off as well, or it would keep the process alive.
  server.close()
  server.closeAllConnections()
}
