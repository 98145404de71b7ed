import type { DownloadProgress } from '@shared/types/download'

const PROGRESS_EMIT_INTERVAL_MS = 250
const SILENCE_MS = 3000

/** Counts the bytes of one attempt. It reports when the whole percentage changes, else at most four times a second. */
export class ProgressMeter {
  /** Bytes of this attempt; resumed bytes do not count towards the speed. */
  received = 0
  private readonly startedAt = performance.now()
  private lastReport = { at: 0, percentage: -1 }
  private receivedAt = this.startedAt

  constructor(
    private readonly resumedBytes: number,
    private readonly totalBytes: number | undefined,
    private readonly onProgress?: (progress: DownloadProgress) => void,
  ) {}

  /** As far as the size is known. */
  get missingBytes(): number {
    return Math.max(0, (this.totalBytes ?? 0) - this.resumedBytes - this.received)
  }

  get elapsedSeconds(): number {
    return Math.max(0.001, (performance.now() - this.startedAt) / 1000)
  }

  add(bytes: number): void {
    this.received += bytes
    this.receivedAt = performance.now()
    const isDue = performance.now() - this.lastReport.at >= PROGRESS_EMIT_INTERVAL_MS
    if (isDue || this.percentage() !== this.lastReport.percentage) this.report()
  }

  /** A source that has fallen silent has no speed, whatever it had before. */
  reportSilence(): void {
    if (performance.now() - this.receivedAt >= SILENCE_MS) this.report(0)
  }

  report(speed = this.averageSpeed()): void {
    const { totalBytes, received, elapsedSeconds: elapsedTime } = this
    const percentage = this.percentage()
    const downloadedBytes = this.resumedBytes + received
    const estimatedTime = estimateSeconds(downloadedBytes, totalBytes, speed)
    this.lastReport = { at: performance.now(), percentage }
    this.onProgress?.({ percentage, downloadedBytes, totalBytes, speed, elapsedTime, estimatedTime })
  }

  private averageSpeed(): number | undefined {
    return this.received > 0 ? Math.round(this.received / this.elapsedSeconds) : undefined
  }

  /** Rounded down: at 100 the screens say that the file is being processed, and half a percent of a model can take minutes. */
  private percentage(): number {
    const share = this.totalBytes ? (this.resumedBytes + this.received) / this.totalBytes : 0
    return Math.min(100, Math.floor(share * 100))
  }
}

export function estimateSeconds(downloaded: number, total?: number, speed?: number): number | undefined {
  return speed && total ? Math.max(0, Math.round((total - downloaded) / speed)) : undefined
}
