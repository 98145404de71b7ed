/*
 * Suppresses noise in a stream of audio by sliding a block of 512 samples along it, 128 at a time,
 * through two networks. `process` shifts new samples into the block, has `cleanBlock` mask its
 * spectrum and clean its waveform, and adds the answer to an overlap buffer whose oldest 128
 * samples are then finished. The networks' states pass from one block to the next, so an instance
 * serves one stream and must get its samples in order. `drain` ends a stream and leaves the
 * instance ready for another.
 */
import { joinSamples } from '../../common/samples'
import { loadModel, Tensor } from '../native/onnx-runtime'
import { Fft } from './fft'

const BLOCK = 512
const SHIFT = 128
/**
 * The spectrum of a real signal mirrors itself, so 257 bins describe all 512.
 */
const BINS = BLOCK / 2 + 1

const row = (values: Float32Array) => new Tensor('float32', values, [1, 1, values.length])
const emptyState = () => new Tensor('float32', new Float32Array(2 * 128 * 2), [1, 2, 128, 2])

/** DTLN noise suppression: one network masks the spectrum, a second cleans the waveform. Output lags by 384 samples. */
export class Dtln {
  private readonly fft = new Fft(BLOCK)
  private readonly maskSpectrum
  private readonly cleanWaveform
  private maskState = emptyState()
  private cleanState = emptyState()
  private readonly block = new Float32Array(BLOCK)
  private readonly overlap = new Float32Array(BLOCK)
  private waiting: Float32Array = new Float32Array()

  constructor(model1: string, model2: string) {
    this.maskSpectrum = loadModel(model1)
    this.cleanWaveform = loadModel(model2)
    // Models of another kind fail here, and not in the middle of a session.
    this.drain()
  }

  /** Answers whole shifts of 128 samples; the rest waits for the next call. */
  process(samples: Float32Array): Float32Array {
    const input = joinSamples(this.waiting, samples)
    // With 100 samples waiting and 300 new ones, 384 go out and 16 wait.
    const output = new Float32Array(input.length - (input.length % SHIFT))
    for (let start = 0; start < output.length; start += SHIFT) {
      this.block.copyWithin(0, SHIFT).set(input.subarray(start, start + SHIFT), BLOCK - SHIFT)
      const cleaned = this.cleanBlock()
      this.overlap.copyWithin(0, SHIFT).fill(0, BLOCK - SHIFT)
      for (let index = 0; index < BLOCK; index++) (this.overlap[index] as number) += cleaned[index] as number
      output.set(this.overlap.subarray(0, SHIFT), start)
    }
    this.waiting = input.subarray(output.length)
    return output
  }

  /** Answers what is still inside, and starts afresh. */
  drain(): Float32Array {
    // These zeros make four shifts: enough to push out the 384 samples of lag and up to 127
    // waiting ones.
    const rest = this.process(new Float32Array(BLOCK))
    this.maskState = emptyState()
    this.cleanState = emptyState()
    this.block.fill(0)
    this.overlap.fill(0)
    this.waiting = new Float32Array()
    return rest
  }

  private cleanBlock(): Float32Array {
    const real = new Float64Array(this.block)
    const imaginary = new Float64Array(BLOCK)
    this.fft.forward(real, imaginary)
    const magnitudes = new Float32Array(BINS).map((_, bin) => Math.hypot(real[bin] as number, imaginary[bin] as number))
    const [mask, maskState] = this.maskSpectrum([row(magnitudes), this.maskState]) as [Tensor, Tensor]
    // The mask ends at bin 256, so mirrored bins share a factor: bin 300 takes that of bin 212.
    // Unequal factors would leave an imaginary part in the waveform.
    const masked = (value: number, bin: number) => value * (mask.data[Math.min(bin, BLOCK - bin)] as number)
    const waveform = this.fft.inverse(real.map(masked), imaginary.map(masked))
    const [cleaned, cleanState] = this.cleanWaveform([row(waveform), this.cleanState]) as [Tensor, Tensor]
    this.maskState = maskState
    this.cleanState = cleanState
    return cleaned.data
  }
}
