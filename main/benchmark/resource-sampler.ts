/*
 * Samples CPU, memory and GPU load on a timer while a benchmark runs, and hands over one
 * consistent series at the end. Each measurement prefers the figures of the tracked processes and
 * falls back to those of the whole machine, noting which scope it used. Stopping clears the timer,
 * takes a final measurement and then closes the list. The CPU reading in progress is shared by the
 * whole module, whereas snapshots and the remembered graphics answer belong to one sampler. Series
 * from several runs can afterwards be laid end to end.
 */
import { cpus } from 'node:os'
import { OBS_LOGGER } from '@main/core/logger'
import type {
  BenchmarkResourceSample,
  BenchmarkSampleEvent,
  ResourceMetricsMeta,
  WhisperRunResult,
} from '@shared/benchmark/runs'
import { tryGetErrorMessage } from '@shared/log/errors'
import { getMemoryUsagePercent, roundMetric, roundToHundredths } from './load'
import { collectScopedProcessMetrics, readNvidiaSmiGpuUsage } from './process-usage'

export const BENCHMARK_RESOURCE_INTERVAL_MS = 1000
const WHISPER_SAMPLE_MERGE_GAP_MS = 1000

const DEFAULT_RESOURCE_META: ResourceMetricsMeta = {
  cpuScope: 'system',
  memoryScope: 'system',
  gpuTelemetryAvailable: false,
}

export interface SamplerResult {
  samples: BenchmarkResourceSample[]
  metricsMeta: ResourceMetricsMeta
}

interface ResourceSampler {
  /** Takes one last sample. Every call answers the same result. */
  stop(): Promise<SamplerResult>
}

interface Graphics {
  controllers: { vendor?: string; model?: string; utilizationGpu?: number }[]
}

type Pid = number | undefined

interface SamplerOptions {
  stage: BenchmarkSampleEvent['stage']
  intervalMs: number
  trackedPidGetters?: (() => Pid)[]
  onSample?: (event: BenchmarkSampleEvent) => void
  platform?: string
  logicalCpuCount?: number
}

interface SnapshotInput {
  startedAt: number
  now?: number
  platform: string
  logicalCpuCount: number
  trackedPids: Pid[]
  readGraphics?: () => Promise<Graphics>
}

const hasNvidiaController = ({ controllers }: Graphics) =>
  controllers.some(({ vendor, model }) => `${vendor} ${model}`.toLowerCase().includes('nvidia'))

/** Looking for the cards starts programs, which is dear. Where none will ever tell its load, once is enough. */
const canTellLoad = (graphics: Graphics) =>
  hasNvidiaController(graphics) || graphics.controllers.some(({ utilizationGpu }) => Number.isFinite(utilizationGpu))

export async function getGraphicsUsage(graphics: Graphics, platform: string): Promise<number | null> {
  // Takes the first controller that reports a finite load, not the highest. A load of 0 counts as
  // an answer, which is why the next line compares with undefined.
  const load = graphics.controllers.map(({ utilizationGpu }) => utilizationGpu).find(Number.isFinite)
  if (load !== undefined) return roundMetric(load)
  return platform === 'win32' && hasNvidiaController(graphics) ? readNvidiaSmiGpuUsage() : null
}

let loadReading: Promise<number> | undefined

/** The library fails when it is asked for the load a second time before it has answered the first. */
function readLoad(): Promise<number> {
  // Callers that arrive while a reading is pending get the same promise. It is cleared on failure
  // as well as on success, so one failed reading does not block later ones.
  loadReading ??= import('systeminformation')
    .then(({ default: reader }) => reader.currentLoad())
    .then(({ currentLoad }) => currentLoad)
    .finally(() => {
      loadReading = undefined
    })
  return loadReading
}

interface Snapshot {
  sample: BenchmarkResourceSample
  metricsMeta: ResourceMetricsMeta
}

/** The load of the whole machine, measured while the tracked processes were not there, says nothing about theirs. */
export function chooseComparableSamples(snapshots: Snapshot[]): SamplerResult {
  // With two system snapshots followed by three of the processes, only the three are kept. System
  // snapshots are used only when there are no others.
  const ofProcesses = snapshots.filter(({ metricsMeta }) => metricsMeta.cpuScope === 'benchmark_process')
  const chosen = ofProcesses.length > 0 ? ofProcesses : snapshots
  return {
    samples: chosen.map(({ sample }) => sample),
    metricsMeta: chosen.at(-1)?.metricsMeta ?? DEFAULT_RESOURCE_META,
  }
}

export async function collectBenchmarkResourceSnapshot(input: SnapshotInput): Promise<Snapshot> {
  // The default for now is taken before any await, so the timestamp marks the start of the
  // measurement, however long the readings take.
  const { startedAt, now = performance.now(), platform, logicalCpuCount, trackedPids } = input
  const { default: reader } = await import('systeminformation')
  const readGraphics = input.readGraphics ?? (() => reader.graphics())
  const [load, memory, graphics] = await Promise.all([readLoad(), reader.mem(), readGraphics()])
  const gpuUsage = await getGraphicsUsage(graphics, platform)
  const ofProcesses = await collectScopedProcessMetrics({
    platform,
    trackedPids,
    totalMemoryBytes: memory.total,
    logicalCpuCount,
  })
  // CPU and memory come from the same ps reading, so both scopes change together. A mixed sample
  // cannot arise.
  const scope = ofProcesses ? 'benchmark_process' : 'system'
  return {
    sample: {
      timestampMs: now - startedAt,
      cpuUsage: ofProcesses?.cpuUsage ?? roundToHundredths(load),
      gpuUsage,
      memoryUsage: ofProcesses?.memoryUsage ?? getMemoryUsagePercent(memory),
    },
    metricsMeta: { cpuScope: scope, memoryScope: scope, gpuTelemetryAvailable: gpuUsage !== null },
  }
}

/** Measures at once, and then at each interval. */
export function startBenchmarkResourceSampler(options: SamplerOptions): ResourceSampler {
  const { stage, intervalMs, trackedPidGetters = [], onSample } = options
  const { platform = process.platform, logicalCpuCount = cpus().length } = options
  const startedAt = performance.now()
  const snapshots: Snapshot[] = []
  let result: Promise<SamplerResult> | undefined
  let isHandedOver = false
  // Set once the graphics answer shows no NVIDIA controller and no finite load. Later measurements
  // then reuse it and skip the costly query.
  let silentGraphics: Graphics | undefined
  let isMeasuring = false

  async function readGraphics(): Promise<Graphics> {
    if (silentGraphics) return silentGraphics
    const { default: reader } = await import('systeminformation')
    const graphics = await reader.graphics()
    if (!canTellLoad(graphics)) silentGraphics = graphics
    return graphics
  }

  async function measure(): Promise<void> {
    // The getters are called anew for each measurement, so a pid that becomes known or changes
    // later is picked up.
    const trackedPids = trackedPidGetters.map((getPid) => getPid())
    const snapshot = await collectBenchmarkResourceSnapshot({
      startedAt,
      platform,
      logicalCpuCount,
      trackedPids,
      readGraphics,
    })
    // A timer measurement may still be pending when the result is handed over. Dropping it here
    // keeps onSample from firing after stop has resolved.
    if (isHandedOver) return
    snapshots.push(snapshot)
    onSample?.({ stage, sample: snapshot.sample })
  }

  const measureOrLog = () =>
    measure().catch((error) =>
      OBS_LOGGER.warn({
        event: 'performance_benchmark.sample_failed',
        message: 'The load could not be measured',
        extra: { error: tryGetErrorMessage(error) },
      }),
    )

  /** On a computer that is too busy to measure in time, one measurement at once is enough. */
  function measureInTurn(): void {
    // Ticks that fall within a running measurement are skipped, not queued. The flag is cleared
    // after failures too, since measureOrLog catches them.
    if (isMeasuring) return
    isMeasuring = true
    void measureOrLog().finally(() => {
      isMeasuring = false
    })
  }

  async function finish(): Promise<SamplerResult> {
    // finish calls measureOrLog directly, past the isMeasuring check, so the last sample is
    // attempted even while a timer measurement runs. The two may overlap, which readLoad allows
    // for by sharing its promise.
    clearInterval(timer)
    // One that fails costs none of the others.
    await measureOrLog()
    isHandedOver = true
    return chooseComparableSamples(snapshots)
  }

  const timer = setInterval(measureInTurn, intervalMs)
  measureInTurn()
  return {
    stop() {
      // Storing the promise, not the finished value, lets a second call made during the final
      // measurement join it instead of starting another.
      result ??= finish()
      return result
    },
  }
}

/** Never fails: a run that went well is not lost for a missing sample. */
export async function stopSamplerSafely(sampler: ResourceSampler): Promise<SamplerResult> {
  try {
    return await sampler.stop()
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'performance_benchmark.resource_sampler_stop_failed',
      message: '[PerformanceBenchmarkAction] Failed to stop benchmark resource sampler cleanly',
      context: { error: tryGetErrorMessage(error) },
    })
    return { samples: [], metricsMeta: DEFAULT_RESOURCE_META }
  }
}

/** Joins the attempts' samples into one line of time. */
export function mergeWhisperResourceSamples(
  runs: Pick<WhisperRunResult, 'resourceSamples'>[],
): BenchmarkResourceSample[] {
  let offset = 0
  return runs.flatMap(({ resourceSamples }) => {
    if (resourceSamples.length === 0) return []
    const shifted = resourceSamples.map((sample) => ({ ...sample, timestampMs: sample.timestampMs + offset }))
    // If the first run's latest stamp is 2100, the offset becomes 3100, and a sample at 5 in the
    // next run lands at 3105. Empty runs return earlier, because Math.max of nothing is -Infinity
    // and would spoil the offset.
    offset += Math.max(...resourceSamples.map(({ timestampMs }) => timestampMs)) + WHISPER_SAMPLE_MERGE_GAP_MS
    return shifted
  })
}
