import { MOST_BACKLOG_SECONDS } from '@shared/ml-engine/packets'

const BYTES_PER_MS = 32
const BYTES_PER_SAMPLE = 2
/** What an engine may hold at most: all that it reads ahead, the longest line, and what lies in the pipe before it. */
const MOST_HELD_BYTES = (MOST_BACKLOG_SECONDS + 120) * 1000 * BYTES_PER_MS

/**
 * The sound that is no text yet, in its order: what an engine holds, and what still waits for one. Places are
 * milliseconds from its beginning.
 */
export class UnwrittenSound {
  private readonly chunks: Uint8Array[] = []
  /** How many of the chunks an engine holds. */
  private heldChunks = 0
  /**
   * In bytes: where the first chunk begins, up to where the engine holds it, how far any engine has come, and where the
   * last one ends.
   */
  private start = 0
  private held = 0
  private taken = 0
  private end = 0

  add(pcm: Uint8Array): void {
    this.chunks.push(pcm)
    this.end += pcm.length
  }

  /** The next piece for the engine. */
  next(): Uint8Array | undefined {
    const pcm = this.chunks[this.heldChunks]
    if (!pcm) return undefined
    this.heldChunks++
    this.held += pcm.length
    this.taken = Math.max(this.taken, this.held)
    // In a long silence no line is told.
    this.forgetBytes(this.held - MOST_HELD_BYTES)
    return pcm
  }

  /** All of it up to this place is text now. */
  forget(place: number): void {
    this.forgetBytes(Math.min(this.held, BYTES_PER_SAMPLE * Math.round((place * BYTES_PER_MS) / BYTES_PER_SAMPLE)))
  }

  /** Another engine hears all that is no text yet. Answers where that begins. */
  startAgain(): number {
    this.heldChunks = 0
    this.held = this.start
    return this.start / BYTES_PER_MS
  }

  get endMs(): number {
    return this.end / BYTES_PER_MS
  }

  /** What another engine hears again does not count: minutes of it can be silence. */
  get waitingMs(): number {
    return (this.end - this.taken) / BYTES_PER_MS
  }

  private forgetBytes(until: number): void {
    for (let [first] = this.chunks; first && this.start < until; [first] = this.chunks) {
      const length = Math.min(until - this.start, first.length)
      this.start += length
      if (length < first.length) this.chunks[0] = first.subarray(length)
      else {
        this.chunks.shift()
        this.heldChunks--
      }
    }
  }
}
