import type { SoundSpan } from '@shared/live/stream-group'

const BYTES_PER_MS = 32

/**
 * Tells where in a recording something was said. An engine counts the sound that it got, which is less than the recording
 * has: each piece that it never heard puts all later words further on.
 */
export class HeardSound {
  private bytes = 0
  private readonly gaps: { at: number; length: number }[] = []

  hear(bytes: number): void {
    this.bytes += bytes
  }

  miss(bytes: number): void {
    const last = this.gaps.at(-1)
    if (last?.at === this.bytes) last.length += bytes
    else this.gaps.push({ at: this.bytes, length: bytes })
  }

  inRecording({ startMs, endMs }: SoundSpan): SoundSpan {
    const [start, end] = [startMs * BYTES_PER_MS, endMs * BYTES_PER_MS]
    // At the very place of a gap, words begin after it and end before it.
    const beforeStart = this.missed((at) => at <= start)
    const beforeEnd = this.missed((at) => at < end)
    return { startMs: startMs + beforeStart, endMs: endMs + Math.max(beforeStart, beforeEnd) }
  }

  private missed(isBefore: (at: number) => boolean): number {
    return this.gaps.reduce((sum, { at, length }) => (isBefore(at) ? sum + length : sum), 0) / BYTES_PER_MS
  }
}
