import { getDurationByMillis } from '@renderer/utils/date'

/**
 * Counts the time that is really recorded, and reports it while it runs: once a second, unless asked otherwise. Like the
 * recording, it stands still while the computer sleeps.
 */
export class RecordingClock {
  private finishedMs = 0
  private runningSince?: number
  private reportedMs = 0
  private ticker?: ReturnType<typeof setInterval>

  constructor(
    private readonly onTime?: (text: string, milliseconds: number) => void,
    private readonly tickMs = 1000,
  ) {}

  get elapsedMs(): number {
    const running = this.runningSince === undefined ? 0 : performance.now() - this.runningSince
    return Math.max(0, Math.round(this.finishedMs + running))
  }

  run(): void {
    this.runningSince ??= performance.now()
    this.ticker ??= setInterval(() => this.report(), this.tickMs)
  }

  halt(): void {
    this.finishedMs = this.elapsedMs
    this.runningSince = undefined
    clearInterval(this.ticker)
    this.ticker = undefined
    this.report()
  }

  private report(): void {
    const elapsed = this.elapsedMs
    if (elapsed === this.reportedMs) return
    this.reportedMs = elapsed
    this.onTime?.(getDurationByMillis(elapsed), elapsed)
  }
}
