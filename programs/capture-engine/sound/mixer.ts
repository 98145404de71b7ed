import { BLOCK_MS, framesIn, type SoundFormat } from './sound-format'
import { HOLD_MS, type SoundQueue } from './sound-queue'

const TICK_MS = 10
/** A source that is this late has nothing to say, and is filled up with silence. */
const PATIENCE_MS = 300
/** After a standstill, which the sources may have shared, they need up to this much longer to wake. */
const WAKING_MS = 3000

/** `ageMs` is how long ago the end of the block was recorded. */
export type BlockListener = (samples: Int16Array, ageMs: number) => void

/**
 * Mixes all sources into one stream that keeps time, and flows on in silence when there are none. Films take their
 * time from it, so that picture and sound end together.
 */
export class Mixer {
  private readonly queues = new Set<SoundQueue>()
  private readonly mix: Int32Array
  private timer?: NodeJS.Timeout
  private startedAt = 0
  private mixedBlocks = 0
  private lookedAt = 0
  /** Until then, what was recorded while this program stood still may be on its way. */
  private isPatientUntil = 0
  /** How late the mix was when its sources were last seen to catch up. */
  private leastAge = 0

  constructor(
    readonly format: SoundFormat,
    private readonly onBlock: BlockListener,
  ) {
    this.mix = new Int32Array(framesIn(format, BLOCK_MS) * format.channels)
  }

  add(queue: SoundQueue): void {
    this.queues.add(queue)
    if (this.timer) queue.open()
  }

  remove(queue: SoundQueue): void {
    this.queues.delete(queue)
  }

  /** Also after a pause, of which nothing is kept. */
  start(): void {
    if (this.timer) return
    for (const queue of this.queues) queue.open()
    this.lookedAt = performance.now()
    // As if it had always run: the first sound then has its right distance from the clock, too.
    this.startedAt = this.lookedAt - HOLD_MS
    this.mixedBlocks = 0
    // After a standstill, news of a source that has gone is read first: its samples may be those of another.
    this.timer = setInterval(() => setImmediate(() => this.timer && this.look()), TICK_MS)
  }

  /** Brings out what is held back, too. */
  pause(): void {
    // At the end of what is paused already, nothing is held back: the whole pause would come out, as silence.
    if (!this.timer) return
    clearInterval(this.timer)
    this.timer = undefined
    while (this.holdsMore()) this.mixBlock()
    for (const queue of this.queues) queue.close()
  }

  /** A busy computer may give this program no time for a while. The sources have gone on, and are heard first. */
  private look(): void {
    const now = performance.now()
    const stillMs = now - this.lookedAt
    const hasStoodStill = stillMs > HOLD_MS
    if (hasStoodStill) this.isPatientUntil = now + PATIENCE_MS + Math.min(stillMs, WAKING_MS)
    this.lookedAt = now
    this.mixDue()
    const age = this.nextAge()
    const isCatchingUp = !hasStoodStill && this.leastAge - age >= 2 * BLOCK_MS
    if (isCatchingUp) this.isPatientUntil = now + PATIENCE_MS
    if (hasStoodStill || isCatchingUp) this.leastAge = age
  }

  private mixDue(): void {
    for (;;) {
      const lagMs = this.nextAge() - HOLD_MS
      const isAwaited = [...this.queues].some((queue) => {
        return queue.isFlowing && (queue.isHeld || !queue.holds(this.mix.length))
      })
      const isPatient = lagMs < PATIENCE_MS || this.lookedAt < this.isPatientUntil
      if (lagMs < 0 || (isAwaited && isPatient)) return
      this.mixBlock()
    }
  }

  private holdsMore(): boolean {
    const flowing = [...this.queues].filter(({ isFlowing }) => isFlowing)
    return flowing.length > 0 ? flowing.some((queue) => queue.holds(this.mix.length)) : this.nextAge() >= 0
  }

  private nextAge(): number {
    return performance.now() - this.startedAt - (this.mixedBlocks + 1) * BLOCK_MS
  }

  private mixBlock(): void {
    const { mix } = this
    const ageMs = this.nextAge()
    mix.fill(0)
    for (const queue of this.queues) {
      if (queue.isHeld) queue.isFlowing = false
      if (queue.isFlowing) queue.addTo(mix, ageMs - HOLD_MS)
    }
    this.mixedBlocks++
    this.onBlock(
      Int16Array.from(mix, (sample) => Math.max(-32_768, Math.min(32_767, sample))),
      ageMs,
    )
  }
}
