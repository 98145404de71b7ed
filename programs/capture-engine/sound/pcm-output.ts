import type { SoundFormat } from './sound-format'

const TAPS_PER_STEP = 8

/** A low-pass filter that lets through what the lower rate can hold. */
function filterFor(step: number): Float32Array {
  const length = step * TAPS_PER_STEP + 1
  const middle = (length - 1) / 2
  const taps = Float32Array.from({ length }, (_, index) => {
    const x = (index - middle) / step
    const sinc = x === 0 ? 1 : Math.sin(Math.PI * x) / (Math.PI * x)
    return sinc * (0.5 + 0.5 * Math.cos((Math.PI * (index - middle)) / (middle + 1)))
  })
  const sum = taps.reduce((total, tap) => total + tap, 0)
  return taps.map((tap) => tap / sum)
}

/** The films' sound has a multiple of the rate that was asked for, so that few sums make the one from the other. */
export function mixFormatFor(output: SoundFormat): SoundFormat {
  return { rate: output.rate * Math.ceil(44_100 / output.rate), channels: 2 }
}

/** Turns the mix into the samples that were asked for. */
export class PcmOutput {
  private readonly step: number
  private readonly taps: Float32Array
  /** The end of the previous block, for the filter's first taps. One row for each channel. */
  private readonly history: Float32Array[]

  constructor(
    mix: SoundFormat,
    private readonly output: SoundFormat,
    private readonly sampleFormat: 's16le' | 'f32le',
  ) {
    this.step = mix.rate / output.rate
    this.taps = filterFor(this.step)
    this.history = Array.from({ length: output.channels }, () => new Float32Array(this.taps.length - 1))
  }

  convert(stereo: Int16Array): Buffer {
    const { step, taps, history } = this
    const { channels } = this.output
    const kept = taps.length - 1
    const frames = stereo.length / 2
    const count = frames / step
    const result = new Float32Array(count * channels)
    for (let channel = 0; channel < channels; channel++) {
      const row = new Float32Array(kept + frames)
      row.set(history[channel] as Float32Array)
      for (let frame = 0; frame < frames; frame++) {
        const [left, right] = [stereo[frame * 2] as number, stereo[frame * 2 + 1] as number]
        row[kept + frame] = (channels === 1 ? (left + right) / 2 : channel === 0 ? left : right) / 32_768
      }
      for (let index = 0; index < count; index++) {
        let sum = 0
        for (let tap = 0; tap < taps.length; tap++) {
          sum += (taps[tap] as number) * (row[index * step + tap] as number)
        }
        result[index * channels + channel] = sum
      }
      history[channel] = row.slice(frames)
    }
    return this.encode(result)
  }

  private encode(samples: Float32Array): Buffer {
    if (this.sampleFormat === 'f32le') return Buffer.from(samples.buffer)
    const bytes = Buffer.alloc(samples.length * 2)
    samples.forEach((sample, index) => {
      bytes.writeInt16LE(Math.max(-32_768, Math.min(32_767, Math.round(sample * 32_768))), index * 2)
    })
    return bytes
  }
}
