import type { FileHandle } from 'node:fs/promises'
import { bytesAt } from './bytes-at'
import { describeFile } from './run-ffmpeg'

// MP3 and AAC files are frames of sound behind each other, each with a header of its own and none for the whole.

/**
 * What keeps players from playing a file well: they only guess where a "time" lies in it, or stop where the sound
 * "changes".
 */
export type PlayerTrouble = 'times' | 'changes'

interface Frame {
  bytes: number
  /** Differs between frames that a player cannot decode in one go. */
  format: string
}

type FrameReader = (bytes: Buffer, offset: number) => Frame | undefined

const ID3_HEADER_BYTES = 10
const FRAME_HEADER_BYTES = 7
/** An advert of half a minute is found in an hour. */
const PLACES = 240
/** Holds several frames of any rate. */
const PLACE_BYTES = 4096
const START_BYTES = 16_384
/** As ffmpeg describes a file. */
const BARE_FRAMES = /^Input #0, (mp3|aac), /m

/** Up to the end of what the first frame may tell of the whole file. */
const FIRST_FRAME_BYTES = 64
/** Its flags for a number of frames and one of bytes. */
const TELLS_LENGTH = 3
/** What is told does not count titles behind the sound. */
const LARGEST_END_TAG = 16_384

const LAYER_3 = 1
const MPEG_1 = 3
const MPEG_2_5 = 0
const MONO = 3
/** In kbit/s and Hz, by the header's numbers. */
const RATES = [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320]
const LOW_RATES = [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160]
const FREQUENCIES = [44_100, 48_000, 32_000]

function readMp3Frame(bytes: Buffer, offset: number): Frame | undefined {
  const header = bytes.readUInt32BE(offset)
  const version = (header >>> 19) & 3
  const rate = (version === MPEG_1 ? RATES : LOW_RATES)[(header >>> 12) & 15]
  const frequency = FREQUENCIES[(header >>> 10) & 3]
  if (header >>> 21 !== 0x7ff || ((header >>> 17) & 3) !== LAYER_3 || !rate || !frequency) return undefined
  // Version 2 halves both the frequency and the samples of a frame. Version 2.5 halves the frequency once more.
  const length = ((version === MPEG_2_5 ? 288_000 : 144_000) * rate) / frequency
  const padding = (header >>> 9) & 1
  return { bytes: Math.floor(length) + padding, format: [version, frequency, ((header >>> 6) & 3) === MONO].join() }
}

function readAacFrame(bytes: Buffer, offset: number): Frame | undefined {
  const header = bytes.readUInt32BE(offset)
  if (header >>> 20 !== 0xfff || ((header >>> 17) & 3) !== 0) return undefined
  const length = (bytes.readUInt32BE(offset + 3) >>> 13) & 0x1fff
  const [frequency, channels] = [(header >>> 10) & 15, (header >>> 6) & 7]
  // Where ffmpeg wrote the headers, all tell of the first format. The sound itself begins with one channel or a pair.
  const hasChecksum = ((header >>> 16) & 1) === 0
  const begins = (bytes[offset + FRAME_HEADER_BYTES] ?? 0) >>> 5
  const heard = [1, 2].includes(channels) && !hasChecksum && begins < 2 ? begins + 1 : channels
  return length > FRAME_HEADER_BYTES ? { bytes: length, format: [frequency, heard].join() } : undefined
}

/** Titles and pictures, which may stand before the sound. */
function lengthOfTag(header: Buffer): number {
  if (header.toString('latin1', 0, 3) !== 'ID3') return 0
  return header.subarray(6).reduce((size, byte) => size * 128 + byte, 0) + ID3_HEADER_BYTES
}

/** What looks like a header by chance is not followed by another one of its kind. */
function framesIn(bytes: Buffer, read: FrameReader): Frame[] {
  const frames: Frame[] = []
  for (let offset = 0; offset + FRAME_HEADER_BYTES <= bytes.length; ) {
    const frame = read(bytes, offset)
    const next = offset + (frame?.bytes ?? 0)
    const isReal = frame && next + FRAME_HEADER_BYTES <= bytes.length && read(bytes, next)?.format === frame.format
    if (isReal) frames.push(frame)
    offset = isReal ? next : offset + 1
  }
  return frames
}

/** Players go by the length that the first frame may tell, also when the file was joined from several or cut since. */
function tellsWrongLength(firstFrame: Buffer, soundBytes: number): boolean {
  const at = Math.max(firstFrame.indexOf('Xing'), firstFrame.indexOf('Info'))
  if (at < 0 || (firstFrame.readUInt32BE(at + 4) & TELLS_LENGTH) !== TELLS_LENGTH) return false
  return Math.abs(firstFrame.readUInt32BE(at + 12) - soundBytes) > LARGEST_END_TAG
}

/** A recorded radio stream begins anywhere within a frame. A film may hold such frames too, but is no row of them. */
async function findReader(file: FileHandle, start: number, path: string): Promise<[FrameReader?, isCut?: boolean]> {
  const bytes = await bytesAt(file, start, START_BYTES)
  const readers = [readMp3Frame, readAacFrame]
  const whole = bytes.length >= FRAME_HEADER_BYTES && readers.find((reader) => reader(bytes, 0))
  if (whole) return [whole]
  const cut = readers.find((reader) => framesIn(bytes, reader).length > 0)
  return cut && BARE_FRAMES.test(await describeFile(path, 'FFMPEG-PROBE')) ? [cut, true] : []
}

/** A change that lies between two looks is missed. They are at most `bytesApart`, however long the file is. */
export async function findFrameTrouble(
  file: FileHandle,
  path: string,
  bytesApart = Number.POSITIVE_INFINITY,
): Promise<PlayerTrouble | undefined> {
  const start = lengthOfTag(await bytesAt(file, 0, ID3_HEADER_BYTES))
  const [read, isCut = false] = await findReader(file, start, path)
  if (!read) return undefined
  const soundBytes = (await file.stat()).size - start
  const [lengths, formats] = [new Set<number>(), new Set<string>()]
  const places = Math.max(PLACES, Math.ceil(soundBytes / bytesApart))
  let isDamaged = isCut
  for (let place = 0; place < places && formats.size < 2; place++) {
    const bytes = await bytesAt(file, start + Math.floor((soundBytes * place) / places), PLACE_BYTES)
    const frames = framesIn(bytes, read)
    isDamaged ||= frames.length === 0 && bytes.length === PLACE_BYTES
    for (const [index, frame] of frames.entries()) {
      // The first frame may hold what is told of the whole file, and be longer for it.
      if (place + index > 0) lengths.add(frame.bytes)
      formats.add(frame.format)
    }
  }
  // Damaged AAC stops players as well.
  if (formats.size > 1 || (isDamaged && read === readAacFrame)) return 'changes'
  // Even ones differ by a byte of padding.
  const isUneven = Math.max(...lengths) - Math.min(...lengths) > 1
  const firstFrame = await bytesAt(file, start, FIRST_FRAME_BYTES)
  return isUneven || isDamaged || tellsWrongLength(firstFrame, soundBytes) ? 'times' : undefined
}
