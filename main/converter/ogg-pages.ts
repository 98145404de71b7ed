import type { FileHandle } from 'node:fs/promises'
import { bytesAt } from './bytes-at'

// Ogg files are pages behind each other. A page tells the stream it belongs to, and how far that has come by its end.

/** More than the largest page. */
const MOST_BYTES = 66_000
const PAGE = 'OggS\0'
const KIND_AT = 5
const CLOCK_AT = 6
const STREAM_AT = 14
const SEGMENTS_AT = 26
const FIRST_OF_STREAM = 2
const OPUS_RATE = 48_000

interface Page {
  stream: number
  isFirst: boolean
  /** In samples, by the end of the page; nothing while there is no sound yet. */
  clock: number
  content: Buffer
  end: number
}

function readPage(bytes: Buffer, offset: number): Page | undefined {
  const header = bytes.subarray(offset, offset + SEGMENTS_AT + 1)
  if (header.length <= SEGMENTS_AT || header.toString('latin1', 0, PAGE.length) !== PAGE) return undefined
  const start = offset + header.length + (header[SEGMENTS_AT] ?? 0)
  const length = bytes.subarray(offset + header.length, start).reduce((sum, size) => sum + size, 0)
  return {
    stream: header.readUInt32LE(STREAM_AT),
    isFirst: ((header[KIND_AT] ?? 0) & FIRST_OF_STREAM) > 0,
    clock: Number(header.readBigInt64LE(CLOCK_AT)),
    content: bytes.subarray(start, start + length),
    end: start + length,
  }
}

export interface OggSound {
  /** Another file was put behind the first one, as radio stations do at each song. */
  isChain: boolean
  /** In seconds, where its clock begins. A recorded radio station has one that has been running for days. */
  opusStart?: number
}

/** Nothing for other files. */
export async function readOggSound(file: FileHandle): Promise<OggSound | undefined> {
  const start = await bytesAt(file, 0, MOST_BYTES)
  const firsts: Page[] = []
  let page = readPage(start, 0)
  for (; page && page.clock <= 0; page = readPage(start, page.end)) if (page.isFirst) firsts.push(page)
  if (firsts.length === 0) return undefined
  const end = await bytesAt(file, Math.max(0, (await file.stat()).size - MOST_BYTES), MOST_BYTES)
  const last = readPage(end, end.lastIndexOf(PAGE, undefined, 'latin1'))
  const isOpus = firsts.some(({ content }) => content.toString('latin1', 0, 8) === 'OpusHead')
  return {
    isChain: last !== undefined && !firsts.some(({ stream }) => stream === last.stream),
    opusStart: isOpus ? (page?.clock ?? 0) / OPUS_RATE : undefined,
  }
}
