import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { WavReader, WavWriter } from '../../programs/common/wav'
import { SENTENCES } from './librivox'

// Sound as arrays of floats, 16 kHz mono unless said otherwise.

/** The three short sentences, in the capitals that the test transducer writes. */
export const READING = [SENTENCES[1], SENTENCES[2], SENTENCES[4]].map(({ path, text }) => ({
  path,
  text: text.toUpperCase(),
}))

export function readSamples(path: string): Float32Array {
  const wav = new WavReader(path)
  const samples = wav.readMono(0, wav.frames)
  wav.close()
  return samples
}

/** Writes a WAV file into the test's data folder, and answers its path. */
export function writeSamples(name: string, samples: Float32Array, sampleRate = 16_000): string {
  const path = join(CONFIG.dirs.appDir, name)
  const wav = new WavWriter(path, { sampleRate, channels: 1, frames: samples.length })
  wav.write([samples])
  wav.close()
  return path
}

export const sentence = (index: number) => readSamples(READING[index]!.path)

/** The same on every call. */
export function noise(length: number, amplitude: number): Float32Array {
  let state = 1
  return new Float32Array(length).map(() => {
    state = (state * 48_271) % 0x7fffffff
    return (state / 0x40000000 - 1) * amplitude
  })
}

/** The three sentences, each after a pause of a second and a half. Nothing follows the last. */
export function reading(): Float32Array {
  return Float32Array.from(READING.flatMap((_, index) => [...noise(24_000, 0.001), ...sentence(index)]))
}
