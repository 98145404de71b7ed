// A transport stream is a row of packets, each of one track. Some tell its clock, and some when their content is due.

const PACKET_BYTES = 188
/** Camcorders write a time before each packet, and some receivers a sum behind it. */
const SPACINGS = [PACKET_BYTES, 192, 204]
const SYNC = 0x47
const HEADER_BYTES = 4
/** What holds a time of the clock, and the start of content up to its own time. */
const CLOCK_BYTES = 8
const START_BYTES = 14
const TICKS_A_SECOND = 90_000
/** In seconds. Times have 33 bits. */
const ROUND = 2 ** 33 / TICKS_A_SECOND

/** Between two times, of which the later one may have begun anew. */
export function secondsBetween(from: number, to: number): number {
  const seconds = (to - from) % ROUND
  return seconds - Math.round(seconds / ROUND) * ROUND
}

/** Where packets begin. A recording that another was joined to may end with half a packet. */
export function* packetsIn(bytes: Buffer, spacing: number): Generator<number> {
  for (let packet = 0; packet + PACKET_BYTES <= bytes.length; ) {
    const next = packet + spacing
    const isPacket = bytes[packet] === SYNC && (next >= bytes.length || bytes[next] === SYNC)
    if (isPacket) yield packet
    packet = isPacket ? next : packet + 1
  }
}

/** Nothing for a file that is no transport stream. */
export const findSpacing = (start: Buffer): number | undefined =>
  SPACINGS.find((spacing) => [...packetsIn(start, spacing)].length * spacing > start.length / 2)

export const trackOf = (bytes: Buffer, packet: number): number => bytes.readUInt16BE(packet + 1) & 0x1fff

function extraBytes(bytes: Buffer, packet: number): number {
  const hasExtra = bytes.readUInt8(packet + 3) & 0x20
  return hasExtra ? bytes.readUInt8(packet + HEADER_BYTES) + 1 : 0
}

/** In seconds. */
export function clockAt(bytes: Buffer, packet: number): number | undefined {
  if (extraBytes(bytes, packet) < CLOCK_BYTES || !(bytes.readUInt8(packet + 5) & 0x10)) return undefined
  return (bytes.readUInt32BE(packet + 6) * 2 + (bytes.readUInt8(packet + 10) >> 7)) / TICKS_A_SECOND
}

/** When the picture or sound is due that begins in this packet, in seconds. */
export function dueAt(bytes: Buffer, packet: number): number | undefined {
  const start = packet + HEADER_BYTES + extraBytes(bytes, packet)
  const isStart = bytes.readUInt8(packet + 1) & 0x40 && start + START_BYTES <= packet + PACKET_BYTES
  if (!isStart || bytes.readUIntBE(start, 3) !== 1 || !(bytes.readUInt8(start + 7) & 0x80)) return undefined
  const high = (bytes.readUInt8(start + 9) >> 1) & 7
  const [middle, low] = [bytes.readUInt16BE(start + 10) >> 1, bytes.readUInt16BE(start + 12) >> 1]
  return (high * 2 ** 30 + middle * 2 ** 15 + low) / TICKS_A_SECOND
}
