// Runs on the audio thread: mixes whatever is connected down to mono, and hands it over in chunks of equal length.

export class QmRealtimePcmTapProcessor extends AudioWorkletProcessor {
  constructor({ processorOptions } = {}) {
    super()
    const rate = processorOptions?.sampleRate ?? sampleRate
    const chunkDurationMs = processorOptions?.chunkDurationMs ?? 100
    this.buffer = new Float32Array(Math.max(1, Math.round((rate * chunkDurationMs) / 1000)))
    this.bufferedFrames = 0
    this.paused = false
    this.port.onmessage = ({ data }) => this.obey(data?.type)
  }

  /** A chunk that was being filled is dropped, never sent in part. */
  obey(command) {
    if (command !== 'pause' && command !== 'resume' && command !== 'reset') return
    this.paused = command === 'pause'
    if (command !== 'resume') this.bufferedFrames = 0
  }

  process([channels = []], [output = []]) {
    for (const channel of output) channel.fill(0)
    if (!this.paused && channels[0]?.length) {
      try {
        this.append(channels)
      } catch (error) {
        this.port.postMessage({ type: 'error', message: error instanceof Error ? error.message : String(error) })
      }
    }
    // The node lives until the window disconnects it.
    return true
  }

  append(channels) {
    const { buffer } = this
    for (let frame = 0; frame < channels[0].length; frame++) {
      let sum = 0
      for (let index = 0; index < channels.length; index++) sum += channels[index][frame] ?? 0
      buffer[this.bufferedFrames++] = sum / channels.length
      if (this.bufferedFrames < buffer.length) continue
      const samples = buffer.slice().buffer
      this.bufferedFrames = 0
      this.port.postMessage({ type: 'chunk', samples }, [samples])
    }
  }
}

registerProcessor('qm-realtime-pcm-tap-processor', QmRealtimePcmTapProcessor)
