import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { isProcessAlive } from '@main/core/processes'
import { modelUse } from '@main/models/model-use'
import type { Sender } from '@platform'
import type { BenchmarkPlanStep } from '@shared/benchmark/runs'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeEngineCalls, installFakeEngine, recordEvents } from '../../tests/support/ml-engine'
import { waitFor } from '../../tests/support/wait'
import { performanceBenchmarkAction as benchmark } from './performance-benchmark.action'

// Scripts play the engines, for what the real ones do not do on every machine. The real ones run in the journey.

const runner = CONFIG.whisperCpp.mainBinPath.Vulkan
const calls = join(dirname(runner), 'calls')
const staticFolder = CONFIG.dirs.staticResources
const onGone = vi.fn((_listener: () => void) => () => {})
const page = { onGone } as unknown as Sender
const step: BenchmarkPlanStep = { kind: 'whisper', runKey: 'preferred', provider: 'Vulkan' }
const CANCELLED = { ok: false, error: 'Benchmark cancelled' }
const WAIT = 'echo $$ > pid; exec sleep 60'
let events: ReturnType<typeof recordEvents>

const playRunner = (script: string) =>
  writeFileSync(runner, `#!/bin/sh\necho "$@" >> ${calls}\n${script}\n`, { mode: 0o755 })
const pidFile = join(dirname(runner), 'pid')
const runnerPid = () => waitFor('the runner', () => existsSync(pidFile) && Number(readFileSync(pidFile, 'utf8')))

beforeEach(() => {
  CONFIG.dirs.staticResources = staticFolder
  for (const folder of [dirname(runner), CONFIG.dirs.modelLocation]) mkdirSync(folder, { recursive: true })
  writeFileSync(join(CONFIG.dirs.modelLocation, 'base.bin'), '')
  writeFileSync(calls, '')
  rmSync(pidFile, { force: true })
  vi.spyOn(ffmpegAction, 'getMediaInfo').mockResolvedValue({ duration: 0, isVideo: false, hasSound: true })
  events = recordEvents()
})

test('a runner without a GPU back end counts as the processor, whatever was asked of it', async () => {
  playRunner(`echo 'whisper_backend_init_gpu: no GPU found' >&2
    echo '[00:00:00.000 --> 00:00:07.000]   Good'; echo '[00:00:07.000 --> 00:00:08.000] morning '`)
  const answer = await benchmark.runWhisperBenchmarkPlanStep(step, page)
  expect(answer).toMatchObject({
    ok: true,
    result: { text: 'Good morning', audioSec: 34.536, requestedProvider: 'Vulkan', actualProvider: 'CPU' },
  })
  expect(answer).toMatchObject({ result: { provider: 'CPU', didFallbackToCpu: true, tier: 'low' } })
  expect(readFileSync(calls, 'utf8').split('\n')).toHaveLength(2)
  expect(events('performance-benchmark.sample')).toContainEqual({ stage: 'whisper', sample: expect.anything() })

  await benchmark.runWhisperBenchmark('CPU', page)
  expect(readFileSync(calls, 'utf8')).toMatch(/--best-of 3 --threads 2\n.*--threads 2 --no-gpu\n$/)
})

test('only our own stop cancels: a runner that was killed has failed', async () => {
  playRunner(WAIT)
  const killed = benchmark.runWhisperBenchmarkPlanStep(step, page)
  process.kill(await runnerPid(), 'SIGKILL')
  expect(await killed).toEqual({ ok: false, error: 'Benchmark execution failed' })

  rmSync(pidFile)
  const stopped = benchmark.runWhisperBenchmarkPlanStep(step, page)
  const pid = await runnerPid()
  expect(modelUse.isInUse('Base')).toBe(true)
  expect(await benchmark.cancelRunningBenchmark()).toBe(true)
  expect([isProcessAlive(pid), modelUse.isInUse('Base')]).toEqual([false, false])
  expect([await stopped, await benchmark.cancelRunningBenchmark()]).toEqual([CANCELLED, false])
})

test('a stop counts from the first moment, and so does the end of the page', async () => {
  playRunner(WAIT)
  const early = benchmark.runWhisperBenchmarkPlanStep(step, page)
  expect([await benchmark.cancelRunningBenchmark(), await early]).toEqual([true, CANCELLED])
  const ofGonePage = benchmark.runWhisperBenchmark(undefined, page)
  onGone.mock.lastCall?.[0]()
  expect(await ofGonePage).toEqual(CANCELLED)
  expect(readFileSync(calls, 'utf8')).toBe('')
})

test('a missing model, a foreign one, a changed recording and a missing text are refused', async () => {
  installFakeEngine('')
  rmSync(join(CONFIG.dirs.modelLocation, 'base.bin'))
  mkdirSync(join(CONFIG.dirs.modelLocation, 'foreign'), { recursive: true })
  const errors = async () => {
    const answers = [benchmark.runWhisperBenchmark('CPU', page), benchmark.runMlEngineBenchmark(undefined, page)]
    return (await Promise.all(answers)).map((answer) => !answer.ok && answer.error)
  }
  expect(await errors()).toEqual(['Model not found: base.bin', 'Model not found: en-zipformer-onnx'])
  const foreign = await benchmark.runMlEngineBenchmark('foreign', page)
  expect([foreign, fakeEngineCalls()]).toEqual([{ ok: false, error: 'Model not found: foreign' }, []])

  CONFIG.dirs.staticResources = join(CONFIG.dirs.cacheDir, 'static')
  const folder = join(CONFIG.dirs.staticResources, 'benchmarks/audio')
  cpSync(join(staticFolder, 'benchmarks/audio'), folder, { recursive: true })
  expect(await benchmark.getAssetsInfo()).toMatchObject({ exists: true, isHashValid: true, sampleDurationSec: 34.536 })
  writeFileSync(join(folder, 'audio.wav'), 'changed')
  expect(await errors()).toEqual(Array(2).fill('Benchmark asset verification failed'))
  rmSync(join(folder, 'audio.txt'))
  expect(await errors()).toEqual(Array(2).fill('Benchmark assets missing'))
  expect(existsSync(join(folder, 'audio.wav'))).toBe(true)
})
