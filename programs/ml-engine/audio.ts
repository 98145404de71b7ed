/*
 * Lets callers address a WAV file in samples at the models' rate, whatever its own: each read maps
 * the span to the file's frames and resamples just those.
 */
import { SAMPLE_RATE, type Span } from '../common/samples'
import { WavReader } from '../common/wav'
import type { Sherpa } from './native/sherpa'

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
      // Resampling may yield too many samples or too few; the result is cut or ends in zeros, so
      // its length is the span's.
      const samples = new Float32Array(end - start)
      const resampled = sherpa.resampleLinear(sherpa.createLinearResampler(wav.sampleRate, SAMPLE_RATE), source, 1)
      samples.set(resampled.subarray(0, samples.length))
      return samples
    },
  }
}
