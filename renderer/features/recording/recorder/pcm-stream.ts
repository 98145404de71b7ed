import { REALTIME_BROWSER_PCM_CHUNK_DURATION_MS, REALTIME_BROWSER_PCM_SAMPLE_RATE } from '@renderer/config/recording'
import { RealtimePcmEncoder } from './pcm-encoder'
import { RealtimePcmTap } from './pcm-tap'
import { toError } from './recorder-events'

export interface RealtimePcmOptions {
  /** Gets 16-bit samples at 16 kHz, 100 ms at a time. The next chunk waits for a promise that it answers. */
  onChunk(chunk: ArrayBuffer): unknown
  onError?(error: Error): void
  targetSampleRate?: number
  chunkDurationMs?: number
}

/** Sends what the recorder hears to a live engine, one chunk after the other. */
export class RealtimePcmStream {
  readonly tap: RealtimePcmTap
  /** The last of the sends that are under way or waiting. It never fails. */
  private queue: Promise<void> = Promise.resolve()

  constructor(audioContext: AudioContext, sourceNode: AudioNode, options: RealtimePcmOptions) {
    const { onChunk, onError, targetSampleRate = REALTIME_BROWSER_PCM_SAMPLE_RATE } = options
    const chunkDurationMs = options.chunkDurationMs ?? REALTIME_BROWSER_PCM_CHUNK_DURATION_MS
    const encoder = new RealtimePcmEncoder({
      sourceSampleRate: audioContext.sampleRate,
      targetSampleRate,
      chunkDurationMs,
    })
    const report = (cause: unknown) => onError?.(toError(cause))
    const send = (samples: Float32Array) => {
      try {
        const chunk = encoder.encode(samples)
        this.queue = this.queue.then(() => onChunk(chunk)).then(() => {}, report)
      } catch (error) {
        report(error)
      }
    }
    this.tap = new RealtimePcmTap({ audioContext, sourceNode, chunkDurationMs, onChunk: send, onError })
  }

  /** Resolves when every chunk that came so far has been sent, those that come meanwhile included. */
  async idle(): Promise<void> {
    let last: Promise<void>
    do {
      last = this.queue
      await last
    } while (last !== this.queue)
  }
}
