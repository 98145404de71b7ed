/** An in-place Fourier transform for one length, a power of two. */
export class Fft {
  private readonly cosines: Float64Array
  private readonly sines: Float64Array

  constructor(private readonly length: number) {
    // Half a turn is enough: the other half has the same values negated, which `forward` gets by
    // subtracting.
    const angles = Float64Array.from({ length: length / 2 }, (_, index) => (-2 * Math.PI * index) / length)
    this.cosines = angles.map(Math.cos)
    this.sines = angles.map(Math.sin)
  }

  /**
   * Sorts the values into bit-reversed order, then merges neighbouring transforms of length 1, 2,
   * 4 and so on until one spans the whole length. Both arrays are overwritten.
   */
  forward(real: Float64Array, imaginary: Float64Array): void {
    this.reverseBits(real)
    this.reverseBits(imaginary)
    for (let half = 1; half < this.length; half *= 2) {
      // Shorter passes skip through the one table: for length 512 and `half` 4 the stride is 64,
      // which picks entries 0, 64, 128 and 192.
      const stride = this.length / (2 * half)
      for (let start = 0; start < this.length; start += 2 * half) {
        for (let offset = 0; offset < half; offset++) {
          const low = start + offset
          const high = low + half
          const cosine = this.cosines[offset * stride] as number
          const sine = this.sines[offset * stride] as number
          const turnedReal = (real[high] as number) * cosine - (imaginary[high] as number) * sine
          const turnedImaginary = (real[high] as number) * sine + (imaginary[high] as number) * cosine
          // The high half is written first, because both halves need the old low value.
          real[high] = (real[low] as number) - turnedReal
          imaginary[high] = (imaginary[low] as number) - turnedImaginary
          real[low] = (real[low] as number) + turnedReal
          imaginary[low] = (imaginary[low] as number) + turnedImaginary
        }
      }
    }
  }

  /** The real signal behind a spectrum, which is used up. Swapping the two parts turns the transform around. */
  inverse(real: Float64Array, imaginary: Float64Array): Float32Array {
    this.forward(imaginary, real)
    return new Float32Array(real.map((value) => value / this.length))
  }

  /**
   * `reversed` counts up with its bits mirrored, carrying from the top bit down: for length 8 it
   * runs 4, 2, 6, 1, 5, 3, 7.
   */
  private reverseBits(values: Float64Array): void {
    for (let index = 1, reversed = 0; index < this.length; index++) {
      let bit = this.length >> 1
      for (; reversed & bit; bit >>= 1) reversed ^= bit
      reversed ^= bit
      // Each pair comes by twice, and a second swap would undo the first.
      if (index >= reversed) continue
      const value = values[index] as number
      values[index] = values[reversed] as number
      values[reversed] = value
    }
  }
}
