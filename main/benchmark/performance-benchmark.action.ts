import type { Sender } from '@platform'
import type { BenchmarkProvider } from '@shared/benchmark/device-profile'
import type {
  BenchmarkActionResult,
  BenchmarkPlanStep,
  MlEngineProbeResult,
  WhisperProbeResult,
  WhisperRunResult,
} from '@shared/benchmark/runs'
import { getAssetsInfo } from './assets'
import { runMlEngineBenchmark } from './ml-engine-run'
import { runWhisperBenchmark, runWhisperBenchmarkPlanStep } from './whisper-run'

interface ActiveBenchmark {
  stop: AbortController
  ended: Promise<unknown>
}

/** Measures what this machine can do. A measurement can be stopped from its first moment, and ends with its page. */
export class PerformanceBenchmarkAction {
  private activeBenchmarkCancel?: ActiveBenchmark

  readonly getAssetsInfo = getAssetsInfo

  /** Answers once the measurement has gone with its process; false when there is none. */
  async cancelRunningBenchmark(): Promise<boolean> {
    const active = this.activeBenchmarkCancel
    if (!active) return false
    this.activeBenchmarkCancel = undefined
    active.stop.abort()
    await active.ended
    return true
  }

  runWhisperBenchmarkPlanStep(
    step: BenchmarkPlanStep,
    sender: Sender,
  ): Promise<BenchmarkActionResult<WhisperRunResult>> {
    return this.run(sender, (signal) => runWhisperBenchmarkPlanStep(step, signal))
  }

  runWhisperBenchmark(
    provider: BenchmarkProvider | undefined,
    sender: Sender,
  ): Promise<BenchmarkActionResult<WhisperProbeResult>> {
    return this.run(sender, (signal) => runWhisperBenchmark(provider, signal))
  }

  runMlEngineBenchmark(model: string | undefined, sender: Sender): Promise<BenchmarkActionResult<MlEngineProbeResult>> {
    return this.run(sender, (signal) => runMlEngineBenchmark(model, signal))
  }

  private async run<Result>(sender: Sender, measure: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    const stop = new AbortController()
    const measurement = measure(stop.signal)
    const active = { stop, ended: measurement.catch(() => {}) }
    this.activeBenchmarkCancel = active
    const stopWatchingPage = sender.onGone(() => stop.abort())
    try {
      return await measurement
    } finally {
      stopWatchingPage()
      if (this.activeBenchmarkCancel === active) this.activeBenchmarkCancel = undefined
    }
  }
}

export const performanceBenchmarkAction = new PerformanceBenchmarkAction()
