import type { FileHandle } from 'node:fs/promises'
import { GGML_MAGIC } from '../publishers/whisper-to-ggml'

const PIECE_BYTES = 16 * 1024
const FACTS_BYTES = 44

/** How many bytes hold how many weights, by the number that a file gives to their type. */
const WEIGHT_TYPES: Record<number, [bytes: number, weights: number]> = {
  0: [4, 1],
  1: [2, 1],
  2: [18, 32],
  3: [20, 32],
  6: [22, 32],
  7: [24, 32],
  8: [34, 32],
  10: [84, 256],
  11: [110, 256],
  12: [144, 256],
  13: [176, 256],
  14: [210, 256],
}

/** Whether a whisper model's file ends with its last weight, as one whose copy or download was cut off does not. */
export async function isWholeWhisperModel(file: FileHandle): Promise<boolean> {
  const { size } = await file.stat()
  let position = 0
  let [start, piece] = [0, Buffer.alloc(0)]

  async function next(): Promise<number> {
    if (position < start || position + 4 > start + piece.length) {
      start = position
      piece = (await file.read(Buffer.alloc(PIECE_BYTES), 0, PIECE_BYTES, position)).buffer
    }
    position += 4
    return piece.readInt32LE(position - 4 - start)
  }

  if ((await next()) !== GGML_MAGIC) return false
  position += FACTS_BYTES
  const filters = (await next()) * (await next())
  position += filters * 4
  for (let tokens = await next(); tokens > 0 && position < size; tokens--) {
    const length = await next()
    position += length
  }
  while (position < size) {
    const [dimensions, nameLength, type] = [await next(), await next(), await next()]
    if (dimensions < 1 || dimensions > 4) return false
    let weights = 1
    for (let left = dimensions; left > 0; left--) weights *= await next()
    const [bytes, perBlock] = WEIGHT_TYPES[type] ?? []
    // A type that is newer than this table.
    if (!bytes || !perBlock) return true
    const length = nameLength + (weights / perBlock) * bytes
    if (length <= 0) return false
    position += length
  }
  return position === size
}
