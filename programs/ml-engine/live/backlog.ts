import { SAMPLE_RATE } from '../../common/samples'
import type { Message } from '../output'

const WARN_EVERY_MS = 1000
/** What may come during a single decode, at most: one that never ends must not fill the memory. */
const LONGEST_DECODE_SECONDS = 120

export type Command = Record<string, unknown>
/** A number stands for that many samples which were dropped at this place. */
export type Work = Float32Array | Command | number

export interface BacklogLimits {
  /** 0 means no limit and no warning. */
  maxSeconds: number
  warningSeconds: number
}

/**
 * What has arrived and is not yet recognised. When the model can't keep up, the oldest audio goes; commands never do.
 * That shows when one decode after another begins too late, and no sooner. What came during a long sentence, or while
 * the computer was busy, is caught up with.
 */
export class Backlog {
  private readonly queue: Work[] = []
  private waitingSamples = 0
  /** In seconds, when the last decode began. */
  private lastDelay = 0
  /** Since the last decode began. */
  private hasLostSound = false
  private lastWarning = { at: Number.NEGATIVE_INFINITY, dropped: false }
  private isClosed = false
  private wake = () => {}

  constructor(
    private readonly limits: BacklogLimits,
    private readonly send: (message: Message) => void,
  ) {}

  get samples(): number {
    return this.waitingSamples
  }

  add(work: Float32Array | Command): void {
    this.queue.push(work)
    if (work instanceof Float32Array) {
      this.waitingSamples += work.length
      if (this.dropAbove(LONGEST_DECODE_SECONDS)) this.hasLostSound = true
    }
    this.wake()
  }

  /** Call it when a decode begins. */
  keepWithinLimits(): void {
    const { maxSeconds, warningSeconds } = this.limits
    const seconds = this.waitingSamples / SAMPLE_RATE
    const isTooLate = maxSeconds > 0 && seconds > maxSeconds
    const fallsBehind = isTooLate && this.lastDelay >= maxSeconds && seconds >= this.lastDelay
    const dropped = fallsBehind || this.hasLostSound
    this.hasLostSound = false
    this.lastDelay = fallsBehind ? maxSeconds : seconds
    if (fallsBehind) this.dropAbove(maxSeconds)
    if (!dropped && (warningSeconds <= 0 || seconds <= warningSeconds)) return

    const at = performance.now()
    if (at - this.lastWarning.at < WARN_EVERY_MS && (this.lastWarning.dropped || !dropped)) return
    this.lastWarning = { at, dropped }
    this.send({
      type: 'overload_warning',
      backlog_sec: seconds,
      threshold_sec: warningSeconds || maxSeconds,
      max_backlog_sec: maxSeconds,
      dropped_audio: dropped,
    })
  }

  close(): void {
    this.isClosed = true
    this.wake()
  }

  /** The next piece of work; nothing once the backlog is closed and empty. */
  async next(): Promise<Work | undefined> {
    while (this.queue.length === 0 && !this.isClosed) await new Promise<void>((resolve) => (this.wake = resolve))
    const work = this.queue.shift()
    if (work instanceof Float32Array) this.waitingSamples -= work.length
    return work
  }

  /** Answers whether anything had to go. */
  private dropAbove(seconds: number): boolean {
    const excess = this.waitingSamples - Math.floor(seconds * SAMPLE_RATE)
    if (excess > 0) this.dropOldest(excess)
    return excess > 0
  }

  private dropOldest(count: number): void {
    this.waitingSamples -= count
    for (let index = 0; count > 0; index++) {
      const work = this.queue[index]
      if (!(work instanceof Float32Array)) continue
      const dropped = Math.min(count, work.length)
      this.queue.splice(index, 1, dropped, ...(dropped < work.length ? [work.subarray(dropped)] : []))
      count -= dropped
    }
  }
}
