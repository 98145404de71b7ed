import type { Writable } from 'node:stream'
import { OBS_LOGGER } from '@main/core/logger'
import { encodePacket, MSG_TYPE_AUDIO } from '@shared/ml-engine/packets'

const BYTES_PER_MILLISECOND = 64
/** What may wait for an engine that reads nothing for a moment, as on a busy computer: ten seconds. */
const MOST_WAITING_BYTES = 10_000 * BYTES_PER_MILLISECOND
const DROP_LOG_INTERVAL_MS = 5000

/** Live audio on its way into an engine. What an engine does not read is dropped in the end: it must not fill our memory. */
export class AudioPipe {
  private droppedAudioChunks = 0
  private droppedAudioBytes = 0
  private lastDropLogTime = 0

  constructor(private readonly pipe: Writable) {}

  get backpressured(): boolean {
    return this.pipe.writableLength > MOST_WAITING_BYTES
  }

  sendAudio(payload: Uint8Array): void {
    if (payload.length === 0 || !this.pipe.writable) return
    if (this.backpressured) this.logDroppedAudio(payload)
    else this.pipe.write(encodePacket(MSG_TYPE_AUDIO, payload))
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
