import type { Writable } from 'node:stream'
import { OBS_LOGGER } from '@main/core/logger'
import { encodePacket, MSG_TYPE_AUDIO } from '@shared/ml-engine/packets'

const BYTES_PER_MILLISECOND = 64
const DROP_LOG_INTERVAL_MS = 5000

/** Live audio on its way into an engine. What comes while the pipe is full is dropped: it must not fill our memory. */
export class AudioPipe {
  private droppedAudioChunks = 0
  private droppedAudioBytes = 0
  private lastDropLogTime = 0

  constructor(private readonly pipe: Writable) {}

  get backpressured(): boolean {
    return this.pipe.writableNeedDrain
  }

  /** Whoever waits for its end loses nothing: it answers whether the audio has left this process. */
  async sendAudio(payload: Uint8Array): Promise<boolean> {
    if (payload.length === 0) return true
    if (!this.pipe.writable) return false
    if (!this.backpressured) {
      return new Promise((resolve) => {
        this.pipe.write(encodePacket(MSG_TYPE_AUDIO, payload), (error) => resolve(!error))
      })
    }
    this.logDroppedAudio(payload)
    return false
  }

  logSummary(): void {
    if (this.droppedAudioChunks === 0) return
    OBS_LOGGER.info({
      event: 'ml-engine-stream-bridge.backpressure-summary',
      message: `Session dropped ${this.droppedAudioChunks} chunks in total`,
      context: this.totals(),
    })
  }

  private logDroppedAudio(payload: Uint8Array): void {
    this.droppedAudioChunks++
    this.droppedAudioBytes += payload.length
    if (Date.now() - this.lastDropLogTime < DROP_LOG_INTERVAL_MS) return
    this.lastDropLogTime = Date.now()
    const milliseconds = Math.round(this.droppedAudioBytes / BYTES_PER_MILLISECOND)
    OBS_LOGGER.warn({
      event: 'ml-engine-stream-bridge.backpressure-drop',
      message: `Dropped ${this.droppedAudioChunks} chunks under backpressure (~${milliseconds}ms audio)`,
      context: this.totals(),
    })
  }

  private totals() {
    return { droppedAudioChunks: this.droppedAudioChunks, droppedAudioBytes: this.droppedAudioBytes }
  }
}

/** Signed 16-bit little-endian samples as floats from -1 to 1. An odd last byte is left out. */
export function int16ToFloat32(pcm: Uint8Array): Float32Array {
  const view = new DataView(pcm.buffer, pcm.byteOffset, pcm.length)
  return new Float32Array(pcm.length >> 1).map((_, index) => view.getInt16(index * 2, true) / 32768)
}
