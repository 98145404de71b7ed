import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { buffer } from 'node:stream/consumers'

const FIRST_CHUNK_AT = 12
const CHUNK_HEADER_BYTES = 8
const UNTOLD = 0xffffffff
/** Such a file tells its sizes in front, as they may be above 4 GB: that of all at 20, and that of its samples at 28. */
const LARGE_WAVE = /^RF64.{4}WAVEds64.{20}/s
const WAVE = /^RIFF.{4}WAVE/s
/** Some programs put titles behind the end without counting them, and not all of these are chunks. */
const TAG = /^(ID3|TAG|APETAGEX)/
const FORMAT_BYTES = 24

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

/** Where the samples of a WAV file begin, and of how many bytes it tells. */
async function findSamples(path: string, fileBytes: number): Promise<{ start: number; size: number } | undefined> {
  for (let position = FIRST_CHUNK_AT; position + CHUNK_HEADER_BYTES < fileBytes; ) {
    const header = await bytesAt(path, position, CHUNK_HEADER_BYTES)
    const size = header.readUInt32LE(4)
    position += CHUNK_HEADER_BYTES
    if (header.toString('latin1', 0, 4) === 'data') return { start: position, size }
    position += size + (size % 2)
  }
}

const formatOf = (path: string, start: number) => bytesAt(path, start + FIRST_CHUNK_AT, FORMAT_BYTES)

/** What is no sound would be heard as noise, and so would the next file, where several were joined that differ in format. */
async function isSound(path: string, position: number, fileBytes: number): Promise<boolean> {
  const left = fileBytes - position - CHUNK_HEADER_BYTES
  if (left <= 0) return false
  const header = await bytesAt(path, position, CHUNK_HEADER_BYTES)
  const name = header.toString('latin1')
  if (name.startsWith('RIFF')) return (await formatOf(path, position)).equals(await formatOf(path, 0))
  const isChunk = /^[\w ]{4}/.test(name) && header.readUInt32LE(4) <= left
  return !isChunk && !TAG.test(name)
}

/**
 * A recorder that lost its power has told the length of the beginning at most, and from 4 GB on, some count from zero again.
 * Their sound goes on to the end of the file.
 */
export async function goesOnBehindEnd(path: string): Promise<boolean> {
  if (!(await beginsAsWav(path))) return false
  const start = await bytesAt(path, 0, 36)
  const isLarge = LARGE_WAVE.test(start.toString('latin1'))
  if (!isLarge && !WAVE.test(start.toString('latin1'))) return false
  const fileBytes = (await stat(path)).size
  const end = CHUNK_HEADER_BYTES + (isLarge ? Number(start.readBigUInt64LE(20)) : start.readUInt32LE(4))
  if (end >= fileBytes) return false
  const samples = await findSamples(path, fileBytes)
  if (!samples) return true
  const size = isLarge ? Number(start.readBigUInt64LE(28)) : samples.size
  return isSound(path, samples.start + size + (size % 2), fileBytes)
}

/** For a WAV file that ffmpeg wrote, whose samples come last. One that was cut short holds none that count. */
export async function holdsSamples(path: string): Promise<boolean> {
  const fileBytes = (await stat(path)).size
  const samples = await findSamples(path, fileBytes)
  // Beyond 4 GB the header cannot tell the size.
  return samples !== undefined && (samples.size === UNTOLD || samples.start + samples.size <= fileBytes)
}

/** False also for what is not there. */
export async function isWholeWav(path: string): Promise<boolean> {
  return (await beginsAsWav(path)) && holdsSamples(path).catch(() => false)
}
