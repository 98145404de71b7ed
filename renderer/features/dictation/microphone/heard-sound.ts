/** A few hundredths of a second of a microphone's sound. */
interface SoundFrame {
  /** When it was made, in microseconds of a clock that runs as the page's does. */
  timestamp: number
  numberOfFrames: number
  numberOfChannels: number
  sampleRate: number
  copyTo(samples: Float32Array, options: { planeIndex: number; format: 'f32-planar' }): void
  close(): void
}

declare const MediaStreamTrackProcessor: new (options: {
  track: MediaStreamTrack
  maxBufferSize: number
}) => { readable: ReadableStream<SoundFrame> }

/** Frames that wait while the page is busy: they come a hundred a second. */
const MOST_WAITING = 1000

export interface HeardBlock {
  samples: Float32Array
  sampleRate: number
  /** When its end was spoken, by `performance.now()`. */
  endedAt: number
}

/**
 * A track's sound in blocks of equal length, for as long as it lasts. Unlike the audio graph, which puts silence in the
 * place of sound that comes late, this loses none of it, and tells how late it is.
 */
export async function* hearTrack(track: MediaStreamTrack, blockMs: number): AsyncGenerator<HeardBlock> {
  const { readable } = new MediaStreamTrackProcessor({ track, maxBufferSize: MOST_WAITING })
  const reader = readable.getReader()
  let block = new Float32Array()
  let filled = 0
  /** Between the two clocks, by the frame that came with the least delay. */
  let clockOffset = Number.POSITIVE_INFINITY
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    const { timestamp, sampleRate } = next.value
    const samples = mixToMono(next.value)
    next.value.close()
    const startedAt = timestamp / 1000
    clockOffset = Math.min(clockOffset, performance.now() - startedAt)
    for (let used = 0; used < samples.length; ) {
      if (filled === 0) block = new Float32Array(Math.round((sampleRate * blockMs) / 1000))
      const part = samples.subarray(used, used + block.length - filled)
      block.set(part, filled)
      filled += part.length
      used += part.length
      if (filled < block.length) continue
      filled = 0
      yield { samples: block, sampleRate, endedAt: startedAt + clockOffset + (used * 1000) / sampleRate }
    }
  }
}

function mixToMono(frame: SoundFrame): Float32Array {
  const channels = Array.from({ length: frame.numberOfChannels }, (_, planeIndex) => {
    const channel = new Float32Array(frame.numberOfFrames)
    frame.copyTo(channel, { planeIndex, format: 'f32-planar' })
    return channel
  })
  const sumAt = (index: number) => channels.reduce((sum, channel) => sum + (channel[index] ?? 0), 0)
  return new Float32Array(frame.numberOfFrames).map((_, index) => sumAt(index) / channels.length)
}
