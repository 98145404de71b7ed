import { MOST_BACKLOG_SECONDS } from '@shared/ml-engine/packets'
import { SAMPLE_RATE } from '../../common/samples'
import type { Message } from '../output'

const WARN_EVERY_MS = 1000
/** A model that has fallen behind so far can't keep up. */
const TOO_FAR_SECONDS = 20
/** What one decode counts for at most. A longer one tells only that the computer stood still. */
const MOST_AT_ONCE_SECONDS = 10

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
 * That shows when it falls behind again and again. What came during a long sentence, or while the computer stood still,
 * is caught up with.
 */
export class Backlog {
  private readonly queue: Work[] = []
  private waitingSamples = 0
  private arrivedSamples = 0
  /** When the last decode began: the time, how much sound had arrived, and how much of it waited. */
  private last = { at: 0, arrived: 0, waiting: 0 }
  /** By how many seconds the model has fallen behind since it last kept within the limit. */
  private secondsBehind = 0
  private lastWarning = { at: Number.NEGATIVE_INFINITY, dropped: false }
  private isClosed = false
  private wake = () => {}
  private onRoom = () => {}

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
      this.arrivedSamples += work.length
    }
    this.wake()
  }

  /** Resolves when more sound can come. */
  async hasRoom(): Promise<void> {
    while (this.waitingSamples > MOST_BACKLOG_SECONDS * SAMPLE_RATE) {
      await new Promise<void>((resolve) => (this.onRoom = resolve))
    }
  }

  /** For a session that nobody wants any more. */
  dropSound(): void {
    this.dropOldest(this.waitingSamples)
  }

  /** Call it when a decode begins. */
  keepWithinLimits(): void {
    const { maxSeconds, warningSeconds } = this.limits
    const seconds = this.waitingSamples / SAMPLE_RATE
    const at = performance.now()
    const isLate = maxSeconds > 0 && Math.min(seconds, this.last.waiting / SAMPLE_RATE) > maxSeconds
    this.secondsBehind = isLate ? Math.max(0, this.secondsBehind + this.lostSince(at)) : 0
    const dropped = this.secondsBehind >= TOO_FAR_SECONDS
    if (dropped) {
      this.dropOldest(this.waitingSamples - Math.floor(maxSeconds * SAMPLE_RATE))
      this.secondsBehind = 0
    }
    this.last = { at, arrived: this.arrivedSamples, waiting: this.waitingSamples }
    if (!dropped && (warningSeconds <= 0 || seconds <= warningSeconds)) return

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
    this.onRoom()
    return work
  }

  /** By how many seconds the model fell behind with the last decode. When it caught up, they are less than none. */
  private lostSince(now: number): number {
    const arrived = (this.arrivedSamples - this.last.arrived) / SAMPLE_RATE
    const heard = arrived - (this.waitingSamples - this.last.waiting) / SAMPLE_RATE
    // Nobody speaks faster than time passes: more than that was held back, and comes all at once.
    return Math.min(arrived, (now - this.last.at) / 1000, heard + MOST_AT_ONCE_SECONDS) - heard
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
