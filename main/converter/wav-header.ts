import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { buffer } from 'node:stream/consumers'

const FIRST_CHUNK_AT = 12
const CHUNK_HEADER_BYTES = 8
const UNTOLD = 0xffffffff

const bytesAt = (path: string, start: number, length: number) =>
  buffer(createReadStream(path, { start, end: start + length - 1 }))

/** False also for what cannot be read: the conversion that follows tells why. */
export async function beginsAsWav(path: string): Promise<boolean> {
  try {
    // Opening a pipe would wait for ever, and no stop could end that.
    return (await stat(path)).isFile() && /^(RIFF|RF64)$/.test((await bytesAt(path, 0, 4)).toString('latin1'))
  } catch {
    return false
  }
}

/** For a WAV file that ffmpeg wrote, whose samples come last. One that was cut short holds none that count. */
export async function holdsSamples(path: string): Promise<boolean> {
  const fileBytes = (await stat(path)).size
  for (let position = FIRST_CHUNK_AT; position + CHUNK_HEADER_BYTES < fileBytes; ) {
    const header = await bytesAt(path, position, CHUNK_HEADER_BYTES)
    const size = header.readUInt32LE(4)
    if (header.toString('latin1', 0, 4) === 'data') {
      // Beyond 4 GB the header cannot tell the size.
      return size === UNTOLD || position + CHUNK_HEADER_BYTES + size <= fileBytes
    }
    position += CHUNK_HEADER_BYTES + size + (size % 2)
  }
  return false
}

/** False also for what is not there. */
export async function isWholeWav(path: string): Promise<boolean> {
  return (await beginsAsWav(path)) && holdsSamples(path).catch(() => false)
}
