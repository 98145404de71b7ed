import { closeSync, fstatSync, openSync, readSync, writeSync } from 'node:fs'

const PCM = 1
const FLOAT = 3
const EXTENSIBLE = 0xfffe
const HEADER_BYTES = 44
/** Holds a frame of the most channels that the format allows. */
const BLOCK_BYTES = 2 ** 18
const UNKNOWN_SIZE = 0xffffffff
/** In frames: a quarter of a second, as the engines get their sound. */
const MIXED_TOGETHER = 4000
/** Two channels that differ by so much more than they agree, in power, say the same upside down. */
const CANCELLED = 50

type SampleReader = (view: DataView, offset: number) => number

const SAMPLE_READERS: Record<string, SampleReader> = {
  [`${PCM}/8`]: (view, offset) => (view.getUint8(offset) - 128) / 128,
  [`${PCM}/16`]: (view, offset) => view.getInt16(offset, true) / 2 ** 15,
  [`${PCM}/24`]: (view, offset) => (view.getInt8(offset + 2) * 65536 + view.getUint16(offset, true)) / 2 ** 23,
  [`${PCM}/32`]: (view, offset) => view.getInt32(offset, true) / 2 ** 31,
  [`${FLOAT}/32`]: (view, offset) => view.getFloat32(offset, true),
}

/** Reads any stretch of a WAV file on demand, so that a long recording never sits in memory. */
export class WavReader {
  readonly sampleRate: number
  readonly channels: number
  /** Samples in each channel. */
  readonly frames: number
  private readonly file: number
  private readonly dataOffset: number
  private readonly sampleBytes: number
  private readonly readSample: SampleReader
  private readonly block = new DataView(new ArrayBuffer(BLOCK_BYTES))

  constructor(path: string) {
    this.file = openSync(path, 'r')
    try {
      const { format, dataOffset, dataBytes } = this.findChunks(path)
      const tag = format.readUInt16LE(0)
      const encoding = tag === EXTENSIBLE && format.length >= 26 ? format.readUInt16LE(24) : tag
      const bits = format.readUInt16LE(14)
      const readSample = SAMPLE_READERS[`${encoding}/${bits}`]
      this.channels = format.readUInt16LE(2)
      this.sampleRate = format.readUInt32LE(4)
      if (!readSample || !this.channels || !this.sampleRate) throw new Error(`Unsupported WAV encoding: ${path}`)
      this.readSample = readSample
      this.sampleBytes = bits / 8
      this.dataOffset = dataOffset
      this.frames = Math.floor(dataBytes / this.sampleBytes / this.channels)
    } catch (error) {
      this.close()
      throw error
    }
  }

  /** One array for each channel, in the range -1 to 1; shorter than `count` at the end of the file. */
  readChannels(start: number, count: number): Float32Array[] {
    const frames = Math.max(0, Math.min(count, this.frames - start))
    const frameBytes = this.sampleBytes * this.channels
    const bytes = this.bytesAt(this.dataOffset + start * frameBytes, frames * frameBytes)
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
    return Array.from({ length: this.channels }, (_, channel) => {
      const samples = new Float32Array(frames)
      for (let frame = 0, offset = channel * this.sampleBytes; frame < frames; frame++, offset += frameBytes) {
        samples[frame] = this.readSample(view, offset)
      }
      return samples
    })
  }

  /** All channels as one. */
  readMono(start: number, count: number): Float32Array {
    const mono = new Float32Array(Math.max(0, Math.min(count, this.frames - start)))
    this.fillMono(mono, start)
    return mono
  }

  /** Leaves no garbage, which a thread that spends its time in native calls would not collect. */
  fillMono(target: Float32Array, start: number): void {
    const frameBytes = this.sampleBytes * this.channels
    for (let filled = 0; filled < target.length; ) {
      const frames = Math.min(target.length - filled, Math.floor(this.block.byteLength / frameBytes))
      const position = this.dataOffset + (start + filled) * frameBytes
      const bytesRead = readSync(this.file, this.block, 0, frames * frameBytes, position)
      if (bytesRead < frames * frameBytes) throw new Error('The WAV file ended early')
      for (let frame = 0; frame < frames; frame += MIXED_TOGETHER) {
        const end = Math.min(frame + MIXED_TOGETHER, frames)
        this.mix(target, filled + frame, filled + end, frame * frameBytes)
      }
      filled += frames
    }
  }

  /**
   * Writes the mean of all channels. Where one of two is the other one upside down, as from a microphone that was wired
   * the wrong way round, they would cancel each other out, and it is turned back.
   */
  private mix(target: Float32Array, start: number, end: number, offset: number): void {
    const { channels, sampleBytes, readSample, block } = this
    let [together, apart] = [0, 0]
    for (let frame = start, at = offset; frame < end; frame++) {
      const first = readSample(block, at)
      let sum = 0
      for (let channel = 0; channel < channels; channel++, at += sampleBytes) sum += readSample(block, at)
      target[frame] = sum / channels
      together += sum ** 2
      apart += (2 * first - sum) ** 2
    }
    if (channels !== 2 || together * CANCELLED >= apart) return
    for (let frame = start, at = offset; frame < end; frame++, at += 2 * sampleBytes) {
      target[frame] = (readSample(block, at) - readSample(block, at + sampleBytes)) / 2
    }
  }

  close(): void {
    closeSync(this.file)
  }

  private bytesAt(position: number, length: number): Buffer {
    const bytes = Buffer.allocUnsafe(length)
    return bytes.subarray(0, length && readSync(this.file, bytes, 0, length, position))
  }

  private findChunks(path: string): { format: Buffer; dataOffset: number; dataBytes: number } {
    const fileBytes = fstatSync(this.file).size
    const isWav = /^(RIFF|RF64).{4}WAVE$/s.test(this.bytesAt(0, 12).toString('latin1'))
    let format: Buffer | undefined
    for (let position = 12; isWav && position + 8 <= fileBytes; ) {
      const header = this.bytesAt(position, 8)
      const name = header.toString('latin1', 0, 4)
      const size = header.readUInt32LE(4)
      position += 8
      if (name === 'fmt ') format = this.bytesAt(position, Math.min(size, 40))
      if (name === 'data' && format && format.length >= 16) {
        // Recordings that were streamed, broke off, or are above 4 GB do not state their size.
        const rest = fileBytes - position
        return {
          format,
          dataOffset: position,
          dataBytes: size === 0 || size === UNKNOWN_SIZE ? rest : Math.min(size, rest),
        }
      }
      position += size + (size % 2)
    }
    throw new Error(`Not a WAV file: ${path}`)
  }
}

/** Writes a 16-bit WAV file of a known length piece by piece. */
export class WavWriter {
  private readonly file: number

  constructor(path: string, { sampleRate, channels, frames }: Pick<WavReader, 'sampleRate' | 'channels' | 'frames'>) {
    const dataBytes = frames * channels * 2
    const header = Buffer.alloc(HEADER_BYTES)
    header.write('RIFF', 0)
    header.writeUInt32LE(Math.min(dataBytes + HEADER_BYTES - 8, UNKNOWN_SIZE), 4)
    header.write('WAVEfmt ', 8)
    header.writeUInt32LE(16, 16)
    header.writeUInt16LE(PCM, 20)
    header.writeUInt16LE(channels, 22)
    header.writeUInt32LE(sampleRate, 24)
    header.writeUInt32LE(sampleRate * channels * 2, 28)
    header.writeUInt16LE(channels * 2, 32)
    header.writeUInt16LE(16, 34)
    header.write('data', 36)
    header.writeUInt32LE(Math.min(dataBytes, UNKNOWN_SIZE), 40)
    this.file = openSync(path, 'w')
    this.append(header)
  }

  write(channels: readonly Float32Array[]): void {
    const interleaved = new Int16Array((channels[0]?.length ?? 0) * channels.length)
    channels.forEach((samples, channel) => {
      samples.forEach((sample, frame) => {
        interleaved[frame * channels.length + channel] = Math.max(-32768, Math.min(32767, Math.round(sample * 32768)))
      })
    })
    this.append(new Uint8Array(interleaved.buffer))
  }

  close(): void {
    closeSync(this.file)
  }

  private append(bytes: Uint8Array): void {
    for (let written = 0; written < bytes.length; ) written += writeSync(this.file, bytes, written)
  }
}
