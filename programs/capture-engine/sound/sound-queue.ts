import { framesIn, type SoundFormat } from './sound-format'

/**
 * Sound reaches the mix this much later than it was made. A reader may come late by as much without a gap, and what a
 * device was found to have recorded wrongly can still be thrown away.
 */
export const HOLD_MS = 80
/** Beyond this the clock of a sound card is seen to run slower or faster than ours, and is followed frame by frame. */
const DRIFT_MS = 40

/** The samples of one source on their way into the mix, kept in step with the clock. */
export class SoundQueue {
  /** False while the source is silent: then nobody waits for it. */
  isFlowing = false
  /** While it is checked that these still are the samples of the right device. */
  isHeld = false
  private isOpen = false
  private chunks: Int16Array[] = []
  private waiting = 0
  private oddBytes = Buffer.alloc(0)

  constructor(private readonly format: SoundFormat) {}

  holds(samples: number): boolean {
    return this.waiting >= samples
  }

  private get frames(): number {
    return this.waiting / this.format.channels
  }

  /** Answers the samples that it took. */
  push(bytes: Buffer): Int16Array {
    const whole = this.oddBytes.length > 0 ? Buffer.concat([this.oddBytes, bytes]) : bytes
    const frameBytes = this.format.channels * 2
    const used = whole.length - (whole.length % frameBytes)
    this.oddBytes = Buffer.from(whole.subarray(used))
    const samples = new Int16Array(used / 2)
    Buffer.from(samples.buffer).set(whole.subarray(0, used))
    if (used === 0 || !this.isOpen) return samples
    this.chunks.push(samples)
    this.waiting += samples.length
    if (!this.isFlowing) this.fallIntoStep()
    return samples
  }

  open(): void {
    this.isOpen = true
  }

  /** For a pause, which may take hours: nothing of it is kept. */
  close(): void {
    this.isOpen = false
    this.chunks = []
    this.waiting = 0
    this.isFlowing = false
  }

  /** Adds as many frames as `mix` holds to it. `lagMs` is how much longer than usual the mix had to wait. */
  addTo(mix: Int32Array, lagMs: number): void {
    const { format } = this
    const wanted = mix.length / format.channels
    const isWhole = this.frames >= wanted
    const surplus = this.frames - wanted - framesIn(format, HOLD_MS + DRIFT_MS)
    if (surplus > 0 && this.frames > wanted) this.drop(1)
    const isSlow = lagMs > DRIFT_MS && isWhole
    this.take(isSlow ? mix.subarray(0, mix.length - format.channels) : mix)
    if (isSlow) this.addNextFrame(mix.subarray(mix.length - format.channels))
    this.isFlowing = isWhole
  }

  /** What has just come was recorded now, and belongs at the end of what the mix holds back. */
  private fallIntoStep(): void {
    const missing = framesIn(this.format, HOLD_MS) - this.frames
    if (missing > 0) {
      const silence = new Int16Array(missing * this.format.channels)
      this.chunks.unshift(silence)
      this.waiting += silence.length
    } else {
      this.drop(-missing)
    }
    this.isFlowing = true
  }

  /** It stays in the queue, and so is heard twice. */
  private addNextFrame(target: Int32Array): void {
    const [chunk] = this.chunks
    for (let index = 0; index < target.length; index++) target[index] = (target[index] ?? 0) + (chunk?.[index] ?? 0)
  }

  private drop(frames: number): void {
    this.take(new Int32Array(frames * this.format.channels))
  }

  private take(target: Int32Array): void {
    for (let filled = 0; filled < target.length; ) {
      const chunk = this.chunks[0]
      if (!chunk) return
      const count = Math.min(chunk.length, target.length - filled)
      for (let index = 0; index < count; index++) {
        target[filled + index] = (target[filled + index] as number) + (chunk[index] as number)
      }
      filled += count
      this.waiting -= count
      if (count === chunk.length) this.chunks.shift()
      else this.chunks[0] = chunk.subarray(count)
    }
  }
}
