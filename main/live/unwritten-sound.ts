/** What an engine may hold at most: half a minute that waits, the longest line, and what lies in the pipe before it. */
const MOST_BYTES = 32_000 * 120
const BYTES_PER_SAMPLE = 2

/** The sound that was sent to an engine and is no text yet. */
export class UnwrittenSound {
  private chunks: Uint8Array[] = []
  /** Where the first chunk begins in all that was sent, and where the last one ends. */
  private start = 0
  private end = 0

  add(chunk: Uint8Array): void {
    this.chunks.push(chunk)
    this.end += chunk.length
    // In a long silence no line is told.
    this.forgetBytes(this.end - MOST_BYTES)
  }

  /** `samples` counts from the first that was ever sent. */
  forget(samples: number): void {
    this.forgetBytes(samples * BYTES_PER_SAMPLE)
  }

  /** Where in all that was sent the rest begins, in samples. */
  get position(): number {
    return this.start / BYTES_PER_SAMPLE
  }

  isEmpty(): boolean {
    return this.chunks.length === 0
  }

  take(): Uint8Array {
    const { chunks } = this
    this.chunks = []
    return Buffer.concat(chunks)
  }

  private forgetBytes(until: number): void {
    for (let [first] = this.chunks; first && this.start < until; [first] = this.chunks) {
      const length = Math.min(until - this.start, first.length)
      this.start += length
      if (length < first.length) this.chunks[0] = first.subarray(length)
      else this.chunks.shift()
    }
  }
}
