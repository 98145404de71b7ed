import type { Size } from './surface'

// Bare pictures have no times, so a reader takes them for one every so often. In a Matroska stream each has its own,
// and one that is left out only makes the one before it last longer.

const UNKNOWN_SIZE = Buffer.from('01ffffffffffffff', 'hex')
const TICKS_PER_SECOND = 10_000
const NANOSECONDS = 1_000_000_000
const PICTURE_TRACK = 1

/** Eight bytes, whatever the size: the first bit set says so. */
function sizeField(size: number): Buffer {
  const field = Buffer.alloc(8)
  field.writeBigUInt64BE(BigInt(size))
  field[0] = 1
  return field
}

const numberField = (value: number) => {
  const field = Buffer.alloc(8)
  field.writeBigUInt64BE(BigInt(value))
  return field
}

function element(id: string, ...content: (Buffer | string | number)[]): Buffer {
  const parts = content.map((part) =>
    typeof part === 'number' ? numberField(part) : typeof part === 'string' ? Buffer.from(part) : part,
  )
  const body = Buffer.concat(parts)
  return Buffer.concat([Buffer.from(id, 'hex'), sizeField(body.length), body])
}

/** What comes before the first frame. Frames are planar YUV with halved colours. */
export function framesHeader({ width, height }: Size, frameRate: number): Buffer {
  const video = element('e0', element('b0', width), element('ba', height), element('2eb524', 'I420'))
  const track = element(
    'ae',
    element('d7', PICTURE_TRACK),
    element('73c5', PICTURE_TRACK),
    element('83', 1),
    element('86', 'V_UNCOMPRESSED'),
    element('23e383', Math.round(NANOSECONDS / frameRate)),
    video,
  )
  return Buffer.concat([
    element('1a45dfa3', element('4282', 'matroska'), element('4287', 4), element('4285', 2)),
    Buffer.from('18538067', 'hex'),
    UNKNOWN_SIZE,
    element('1549a966', element('2ad7b1', NANOSECONDS / TICKS_PER_SECOND), element('4d80', 'Quillmere')),
    element('1654ae6b', track),
  ])
}

/** What comes before a frame of so many bytes. */
export function frameHeader(seconds: number, frameBytes: number): Buffer {
  const time = element('e7', Math.round(seconds * TICKS_PER_SECOND))
  // The track, no time of its own within the cluster, and "this picture needs no other".
  const block = Buffer.from([0x80 | PICTURE_TRACK, 0, 0, 0x80])
  const blockStart = Buffer.concat([Buffer.from('a3', 'hex'), sizeField(block.length + frameBytes), block])
  const clusterSize = sizeField(time.length + blockStart.length + frameBytes)
  return Buffer.concat([Buffer.from('1f43b675', 'hex'), clusterSize, time, blockStart])
}
