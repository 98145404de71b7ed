import { REALTIME_BROWSER_PCM_CHUNK_DURATION_MS, REALTIME_BROWSER_PCM_SAMPLE_RATE } from '@renderer/config/recording'

interface PcmFormat {
  sourceSampleRate: number
  targetSampleRate?: number
  chunkDurationMs?: number
}

/** Turns blocks of sound, each by itself, into what the live engines read: 16-bit little-endian samples at 16 kHz. */
export class RealtimePcmEncoder {
  readonly sourceSampleRate: number
  readonly targetSampleRate: number
  readonly targetFrameCount: number

  constructor(format: PcmFormat) {
    this.sourceSampleRate = format.sourceSampleRate
    this.targetSampleRate = format.targetSampleRate ?? REALTIME_BROWSER_PCM_SAMPLE_RATE
    const chunkDurationMs = format.chunkDurationMs ?? REALTIME_BROWSER_PCM_CHUNK_DURATION_MS
    this.targetFrameCount = Math.max(1, Math.round((this.targetSampleRate * chunkDurationMs) / 1000))
  }

  encode(block: Float32Array): ArrayBuffer {
    const samples = this.resample(block)
    const bytes = new DataView(new ArrayBuffer(samples.length * 2))
    samples.forEach((sample, index) => {
      const clamped = Math.min(1, Math.max(-1, sample))
      bytes.setInt16(index * 2, Math.round(clamped * (clamped < 0 ? 32_768 : 32_767)), true)
    })
    return bytes.buffer
  }

  /** Draws straight lines between the samples; the block's first and last one stay what they are. */
  resample(block: Float32Array): Float32Array {
    const { targetFrameCount: count } = this
    if (this.sourceSampleRate === this.targetSampleRate && block.length === count) return block
    const step = count > 1 ? Math.max(0, block.length - 1) / (count - 1) : 0
    return Float32Array.from({ length: count }, (_, index) => {
      const position = index * step
      const left = Math.floor(position)
      const from = block[left] ?? 0
      return from + ((block[left + 1] ?? from) - from) * (position - left)
    })
  }
}
