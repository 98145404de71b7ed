/** What the main process and the ML engine's sessions write to each other: a type byte, a length, a payload. */
export const MSG_TYPE_AUDIO = 1
export const MSG_TYPE_CONTROL = 2
export const MSG_TYPE_HANDSHAKE = 3

/** A session reads so much sound ahead. More waits at its sender: a decode that never ends must not fill the memory. */
export const MOST_BACKLOG_SECONDS = 600

const HEADER_BYTES = 5

export interface Packet {
  type: number
  payload: Uint8Array
}

export function encodePacket(type: number, payload: Uint8Array): Uint8Array {
  const packet = new Uint8Array(HEADER_BYTES + payload.length)
  packet[0] = type
  new DataView(packet.buffer).setUint32(1, payload.length, true)
  packet.set(payload, HEADER_BYTES)
  return packet
}

export const encodeJsonPacket = (type: number, message: object) =>
  encodePacket(type, new TextEncoder().encode(JSON.stringify(message)))

/** Audio travels as little-endian floats, which is how every supported processor holds them. */
export const bytesOfSamples = (samples: Float32Array) =>
  new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength)

/** A copy, because a payload may start at an address that is no multiple of four. */
export function samplesOfBytes(bytes: Uint8Array): Float32Array {
  const samples = new Float32Array(Math.floor(bytes.length / 4))
  bytesOfSamples(samples).set(bytes.subarray(0, samples.byteLength))
  return samples
}

/** The text that the handshake's HMAC signs. */
export const handshakeText = (timestamp: number, nonce: string) => `${timestamp}:${nonce}`

/** Cuts a stream into packets, however the reads fall. */
export class PacketReader {
  private unparsed = new Uint8Array()

  push(chunk: Uint8Array): Packet[] {
    const bytes = new Uint8Array(this.unparsed.length + chunk.length)
    bytes.set(this.unparsed)
    bytes.set(chunk, this.unparsed.length)
    const view = new DataView(bytes.buffer)
    const packets: Packet[] = []
    let start = 0
    while (start + HEADER_BYTES <= bytes.length) {
      const end = start + HEADER_BYTES + view.getUint32(start + 1, true)
      if (end > bytes.length) break
      packets.push({ type: view.getUint8(start), payload: bytes.subarray(start + HEADER_BYTES, end) })
      start = end
    }
    this.unparsed = bytes.subarray(start)
    return packets
  }
}
