/*
 * Reads and writes just as much of PNG as is needed here. `pngToPixmap` joins the compressed
 * chunks, undoes the row filters and reorders the channels; `encodePng` goes the other way with
 * unfiltered rows.
 */
import { promisify } from 'node:util'
import { crc32, deflate, inflateSync } from 'node:zlib'

const RGBA_8_BIT = '8,6,0,0,0'
const PIXEL_BYTES = 4

/** A plain 8-bit RGBA PNG file as a tray host wants it: width, height and ARGB bytes. */
export function pngToPixmap(png: Buffer): [width: number, height: number, argb: Buffer] {
  if (png.subarray(24, 29).join() !== RGBA_8_BIT) throw new Error('A tray icon must be an 8-bit RGBA PNG file')
  // The signature and the first chunk's length and name take up 16 bytes before the width.
  const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)]
  const chunks: Buffer[] = []
  // Besides its content, a chunk has 12 bytes for length, name and checksum. A header of 13 bytes
  // at 8 thus puts the next chunk at 33.
  for (let at = 8; at < png.length; at += png.readUInt32BE(at) + 12) {
    if (png.toString('latin1', at + 4, at + 8) === 'IDAT')
      chunks.push(png.subarray(at + 8, at + 8 + png.readUInt32BE(at)))
  }
  // The chunks are pieces of one zlib stream, so they can only be inflated together.
  const rows = inflateSync(Buffer.concat(chunks))
  const stride = width * PIXEL_BYTES
  const pixels = Buffer.alloc(stride * height)
  // Neighbours outside the picture count as 0. Without the check, x = -4 would read the end of the
  // row above.
  const byteAt = (x: number, y: number) => (x < 0 || y < 0 ? 0 : pixels.readUInt8(y * stride + x))
  for (let y = 0; y < height; y++) {
    const row = rows.subarray(y * (stride + 1))
    for (let x = 0; x < stride; x++) {
      // Guesses rest on bytes already restored, so the order has to be top to bottom and left to
      // right.
      const guess = predict(
        row.readUInt8(0),
        byteAt(x - PIXEL_BYTES, y),
        byteAt(x, y - 1),
        byteAt(x - PIXEL_BYTES, y - 1),
      )
      // The buffer keeps the low 8 bits, as the format requires: 250 + 10 gives 4.
      pixels[y * stride + x] = row.readUInt8(x + 1) + guess
    }
  }
  for (let at = 0; at < pixels.length; at += PIXEL_BYTES) {
    const rgba = pixels.readUInt32BE(at)
    // 0x11223344 becomes 0x44112233. The last shift makes the number unsigned, as the write
    // refuses negative ones.
    pixels.writeUInt32BE(((rgba >>> 8) | (rgba << 24)) >>> 0, at)
  }
  return [width, height, pixels]
}

/** Each row stores its bytes as differences from one of five guesses. */
function predict(filter: number, left: number, above: number, corner: number): number {
  if (filter < 4) return [0, left, above, (left + above) >> 1][filter] ?? 0
  // With left 10, above 20 and corner 12 the estimate is 18, so above wins by a distance of 2.
  // Ties go to left, then above.
  const distance = (value: number) => Math.abs(left + above - corner - value)
  return [above, corner].reduce((best, value) => (distance(value) < distance(best) ? value : best), left)
}

const PNG_SIGNATURE = Buffer.from('89504e470d0a1a0a', 'hex')
const COLOUR_TYPES = { 3: 2, 4: 6 }

function chunk(name: string, content: Buffer): Buffer {
  const length = Buffer.alloc(4)
  length.writeUInt32BE(content.length)
  const body = Buffer.concat([Buffer.from(name, 'latin1'), content])
  const checksum = Buffer.alloc(4)
  // The checksum covers name and content, but not the length.
  checksum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, checksum])
}

/** A PNG file of RGB (3) or RGBA (4) pixels. */
export async function encodePng(width: number, height: number, pixels: Buffer, pixelBytes: 3 | 4): Promise<Buffer> {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, COLOUR_TYPES[pixelBytes]], 8)
  const stride = width * pixelBytes
  // Each row begins with the number of its filter, which is none.
  const rows = Buffer.alloc((stride + 1) * height)
  for (let y = 0; y < height; y++) pixels.copy(rows, y * (stride + 1) + 1, y * stride, (y + 1) * stride)
  const data = await promisify<Buffer, { level: number }, Buffer>(deflate)(rows, { level: 3 })
  return Buffer.concat([PNG_SIGNATURE, chunk('IHDR', header), chunk('IDAT', data), chunk('IEND', Buffer.alloc(0))])
}
