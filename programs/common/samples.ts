/** The rate of every model but the vocal separator, in Hz. */
export const SAMPLE_RATE = 16_000

/** A stretch of audio, in samples; the end is not part of it. */
export interface Span {
  start: number
  end: number
}

export const lengthOf = ({ start, end }: Span) => end - start
export const samplesIn = (milliseconds: number) => Math.round((milliseconds * SAMPLE_RATE) / 1000)
export const millisecondsOf = (samples: number) => Math.round((samples * 1000) / SAMPLE_RATE)

export function joinSamples(first: Float32Array, second: Float32Array): Float32Array {
  const joined = new Float32Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}

/** The loudness of the samples, or of a stretch of them, as their root mean square. */
export function rmsOf(samples: Float32Array, start = 0, end = samples.length): number {
  let sum = 0
  for (let index = start; index < end; index++) sum += (samples[index] as number) ** 2
  return Math.sqrt(sum / (end - start || 1))
}

/** The middle of the quietest `stretch`, where a cut is least likely to split a word. Ties go to the latest. */
export function quietestPoint(samples: Float32Array, stretch: number): number {
  let quietest = { point: samples.length, level: Number.POSITIVE_INFINITY }
  for (let start = 0; start + stretch <= samples.length; start += samplesIn(10)) {
    const level = rmsOf(samples, start, start + stretch)
    if (level <= quietest.level) quietest = { point: start + (stretch >> 1), level }
  }
  return quietest.point
}
