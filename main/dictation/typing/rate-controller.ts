/** Pieces of one answer that come closer together are one arrival. */
const CLOSEST_MS = 5
/** Leaves the estimate some air. */
const SHARE_OF_RATE = 0.9

/** Estimates how fast a text arrives, from its last pieces. */
export class RateController {
  private readonly windowSize = 10
  private aiOutputTimestamps: number[] = []

  recordAiOutput(): void {
    const now = performance.now()
    if (now - (this.aiOutputTimestamps.at(-1) ?? Number.NEGATIVE_INFINITY) < CLOSEST_MS) return
    this.aiOutputTimestamps = [...this.aiOutputTimestamps, now].slice(-this.windowSize)
  }

  /** Pieces a second, infinite until two have come. */
  getAiOutputRate(): number {
    const [first = 0, last = 0] = [this.aiOutputTimestamps[0], this.aiOutputTimestamps.at(-1)]
    return last > first ? this.aiOutputTimestamps.length / ((last - first) / 1000) : Number.POSITIVE_INFINITY
  }

  /** How many milliseconds so many characters may still gather others. */
  getSuggestedDelay(pendingCharacters: number): number {
    return (pendingCharacters / (this.getAiOutputRate() * SHARE_OF_RATE)) * 1000
  }
}
