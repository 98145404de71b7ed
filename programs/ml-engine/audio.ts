import { WavReader } from '../common/wav'
import type { Sherpa } from './native/sherpa'

/** Every model but the vocal separator listens at this rate. */
export const SAMPLE_RATE = 16_000

/** A stretch of audio, in samples; the end is not part of it. */
export interface Span {
  start: number
  end: number
}

export const samplesIn = (milliseconds: number) => Math.round((milliseconds * SAMPLE_RATE) / 1000)
export const millisecondsOf = (samples: number) => Math.round((samples * 1000) / SAMPLE_RATE)

export function joinSamples(first: Float32Array, second: Float32Array): Float32Array {
  const joined = new Float32Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}

export function rmsOf(samples: Float32Array): number {
  let sum = 0
  for (const sample of samples) sum += sample * sample
  return Math.sqrt(sum / (samples.length || 1))
}

/** The middle of the quietest stretch, which is where a cut is least likely to split a word. Ties go to the latest. */
export function quietestPoint(samples: Float32Array, stretch = samplesIn(60)): number {
  let quietest = { point: samples.length, level: Number.POSITIVE_INFINITY }
  for (let start = 0; start + stretch <= samples.length; start += samplesIn(10)) {
    const level = rmsOf(samples.subarray(start, start + stretch))
    if (level <= quietest.level) quietest = { point: start + (stretch >> 1), level }
  }
  return quietest.point
}

export interface Audio {
  readonly length: number
  read(span: Span): Float32Array
}

/** Any WAV file as one channel at the models' rate, read on demand. */
export function openAudio(sherpa: Sherpa, path: string): Audio {
  const wav = new WavReader(path)
  const ratio = wav.sampleRate / SAMPLE_RATE
  return {
    length: Math.floor(wav.frames / ratio),
    read({ start, end }) {
      const source = wav.readMono(Math.floor(start * ratio), Math.ceil((end - start) * ratio))
      if (ratio === 1) return source
      const samples = new Float32Array(end - start)
      const resampled = sherpa.resampleLinear(sherpa.createLinearResampler(wav.sampleRate, SAMPLE_RATE), source, 1)
      samples.set(resampled.subarray(0, samples.length))
      return samples
    },
  }
}
