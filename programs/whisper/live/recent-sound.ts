import { SAMPLE_RATE, type Span } from '../../common/samples'

/** The newest part of a stream, as far as it may have to be heard again. Positions count from the stream's beginning. */
export class RecentSound {
  private samples = new Float32Array(40 * SAMPLE_RATE)
  private length = 0
  private start = 0

  get end(): number {
    return this.start + this.length
  }

  append(added: Float32Array): void {
    if (this.length + added.length > this.samples.length) {
      const larger = new Float32Array(2 * (this.length + added.length))
      larger.set(this.samples.subarray(0, this.length))
      this.samples = larger
    }
    this.samples.set(added, this.length)
    this.length += added.length
  }

  read({ start, end }: Span): Float32Array {
    return this.samples.slice(Math.max(0, start - this.start), Math.max(0, end - this.start))
  }

  /** Everything from `start` on, in whole blocks. */
  readBlocks(start: number, blockLength: number): Float32Array {
    return this.read({ start, end: start + Math.floor((this.end - start) / blockLength) * blockLength })
  }

  forget(before: number): void {
    const count = Math.min(Math.max(0, before - this.start), this.length)
    this.samples.copyWithin(0, count, this.length)
    this.start += count
    this.length -= count
  }
}
