/*
 * Gives access to single tensors of an open weights file by name. Opening reads the length of the
 * header and then the header itself, whose entries later tell `shapeOf` and `read` where to look.
 * The instance owns the file handle, so whoever opened it must call `close` when done.
 */
import { type FileHandle, open } from 'node:fs/promises'

const PIECE_BYTES = 4 * 1024 * 1024
const MAX_HEADER_BYTES = 10_000_000

interface TensorEntry {
  dtype: string
  shape: number[]
  data_offsets: [number, number]
}

/** Reads the 32-bit tensors of a safetensors file piece by piece, so that a model never sits in memory. */
export class Safetensors {
  private constructor(
    private readonly file: FileHandle,
    private readonly entries: Record<string, TensorEntry | undefined>,
    private readonly dataStart: number,
  ) {}

  static async open(path: string): Promise<Safetensors> {
    const file = await open(path)
    try {
      const headerBytes = Number((await readExactly(file, 0, 8)).readBigUInt64LE())
      if (headerBytes > MAX_HEADER_BYTES) throw new Error('Not a safetensors file')
      const entries = JSON.parse((await readExactly(file, 8, headerBytes)).toString())
      return new Safetensors(file, entries, 8 + headerBytes)
    } catch (error) {
      // No instance exists yet whose `close` could release the handle.
      await file.close()
      throw error
    }
  }

  shapeOf(name: string): number[] {
    return this.entry(name).shape
  }

  async *read(name: string): AsyncGenerator<Buffer> {
    const [start, end] = this.entry(name).data_offsets
    // Offsets count from the end of the header. A tensor of 10 MiB comes as 4, 4 and 2 MiB, and no
    // 4-byte number is split between full pieces.
    for (let at = start; at < end; at += PIECE_BYTES) {
      yield await readExactly(this.file, this.dataStart + at, Math.min(PIECE_BYTES, end - at))
    }
  }

  close(): Promise<void> {
    return this.file.close()
  }

  private entry(name: string): TensorEntry {
    const entry = this.entries[name]
    if (entry?.dtype !== 'F32') throw new Error(`The weights lack the 32-bit tensor ${name}`)
    return entry
  }
}

async function readExactly(file: FileHandle, position: number, length: number): Promise<Buffer> {
  // `allocUnsafeSlow` gives each piece memory of its own from offset 0, outside Node's shared
  // pool, so 32-bit views of it are aligned.
  const { buffer, bytesRead } = await file.read(Buffer.allocUnsafeSlow(length), 0, length, position)
  if (bytesRead < length) throw new Error('The weights end too early')
  return buffer
}
