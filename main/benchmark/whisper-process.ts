import { Command } from '@main/core/command'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { followKills } from '@main/engines/memory-kills'
import { readLines } from '@main/engines/whisper/read-lines'
import type { BenchmarkProvider } from '@shared/benchmark/device-profile'
import { IpcMainSendType } from '@shared/types/ipc'
import {
  BENCHMARK_RESOURCE_INTERVAL_MS,
  type SamplerResult,
  startBenchmarkResourceSampler,
  stopSamplerSafely,
} from './resource-sampler'

const BENCHMARK_TIMEOUT_MS = 5 * 60_000
const BENCHMARK_SLOW_START_WARN_MS = 15_000
const STDERR_EXCERPT_LENGTH = 1200
const TIME = /\d\d:\d\d:\d\d\.\d{3}/.source
const BENCHMARK_TRANSCRIPT_REGEX = new RegExp(`\\[${TIME} --> ${TIME}\\]\\s*(.+)`)

const GPU_NAMES: [BenchmarkProvider, RegExp][] = [
  ['CUDA', /cuda/i],
  ['Vulkan', /vulkan/i],
  ['Metal', /metal|mtl/i],
]

/** What the run had shown by a moment: milliseconds since its start, or null. */
interface Signs {
  firstSampleMs: number | null
  firstOutputMs: number | null
  firstTranscriptMs: number | null
}

export interface MeasuredRun extends SamplerResult {
  outcome: 'completed' | 'cancelled' | 'timeout' | 'failed'
  exitCode: number | null
  endedBy: string | null
  /** The end of what the runner said about itself. */
  stderr: string
  transcript: string
  signs: Signs
  /** When the runner had gone, before the last measurement. */
  endedAt: number
  /** Undefined when the runner does not tell. */
  computedOn?: BenchmarkProvider
}

interface RunnerPlan {
  /** By the clock that stands still while the computer sleeps. */
  startedAt: number
  program: string
  args: string[]
  cwd: string
  signal: AbortSignal
  onSpawn(pid: number | undefined): void
  onSlowStart(signs: Signs & { sampleCount: number; elapsedMs: number }): void
}

/** A runner that was built without a GPU back end takes a run for the GPU all the same, and computes on the processor. */
export function readComputedOn(diagnostics: string): BenchmarkProvider | undefined {
  const said = diagnostics.match(/whisper_backend_init_gpu: .*/g)?.join('\n') ?? ''
  if (/no GPU found|failed to initialize/.test(said)) return 'CPU'
  const device = /using (.+) backend/.exec(said)?.[1] ?? ''
  return GPU_NAMES.find(([, name]) => name.test(device))?.[0]
}

function transcriptOf(lines: string): string[] {
  return lines.split(/\r?\n/).flatMap((line) => BENCHMARK_TRANSCRIPT_REGEX.exec(line.trim())?.[1]?.trim() || [])
}

/** Runs the runner and watches what it costs. Answers when it has gone, whatever the outcome. */
export async function runMeasured(plan: RunnerPlan): Promise<MeasuredRun> {
  const { startedAt, program, args, cwd, signal } = plan
  const run = await Command.shared.getProcessRunner('WHISPER-BENCHMARK', { ignoreOutput: true })
  const signs: Signs = { firstSampleMs: null, firstOutputMs: null, firstTranscriptMs: null }
  const note = (sign: keyof Signs) => {
    signs[sign] ??= performance.now() - startedAt
  }
  const texts: string[] = []
  let diagnostics = ''
  let sampleCount = 0

  const nameSignal = followKills()
  const child = run(program, args, {
    cwd,
    stdin: 'ignore',
    buffer: false,
    reject: false,
    timeout: BENCHMARK_TIMEOUT_MS,
  })
  const stop = () => child.kill('SIGTERM')
  signal.addEventListener('abort', stop, { once: true })
  if (signal.aborted) stop()
  plan.onSpawn(child.pid)
  const sampler = startBenchmarkResourceSampler({
    stage: 'whisper',
    intervalMs: BENCHMARK_RESOURCE_INTERVAL_MS,
    trackedPidGetters: [() => child.pid],
    onSample(event) {
      note('firstSampleMs')
      sampleCount += 1
      syncDispatchAction.dispatch(IpcMainSendType.PerformanceBenchmarkSample, event)
    },
  })
  const slowStart = setTimeout(
    () => plan.onSlowStart({ ...signs, sampleCount, elapsedMs: performance.now() - startedAt }),
    BENCHMARK_SLOW_START_WARN_MS,
  )
  const flushes = [
    readLines(child.stdout, (lines) => {
      note('firstOutputMs')
      const heard = transcriptOf(lines)
      if (heard.length > 0) note('firstTranscriptMs')
      texts.push(...heard)
    }),
    readLines(child.stderr, (lines) => {
      note('firstOutputMs')
      diagnostics += lines
    }),
  ]

  const end = await child
  const endedAt = performance.now()
  signal.removeEventListener('abort', stop)
  clearTimeout(slowStart)
  for (const flush of flushes) flush()
  const measured = await stopSamplerSafely(sampler)
  return {
    ...measured,
    outcome: signal.aborted ? 'cancelled' : end.timedOut ? 'timeout' : end.exitCode === 0 ? 'completed' : 'failed',
    exitCode: end.exitCode ?? null,
    endedBy: end.signal ? nameSignal(end.signal) : null,
    stderr: diagnostics.slice(-STDERR_EXCERPT_LENGTH),
    transcript: texts.join(' '),
    signs,
    endedAt,
    computedOn: readComputedOn(diagnostics),
  }
}
