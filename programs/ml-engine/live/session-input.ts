/*
 * Reads standard input as packets and hands them over only after the first has passed as a
 * handshake. `openSession` takes that packet from the generator and returns the same generator, so
 * the caller's loop begins with the second.
 */
import { createHmac, timingSafeEqual } from 'node:crypto'
import { BUILD } from '@shared/build-settings'
import { handshakeText, MSG_TYPE_HANDSHAKE, type Packet, PacketReader } from '@shared/ml-engine/packets'
import { parseRecord } from '@shared/utils/parse-record'
import { log } from '../output'

const HANDSHAKE_LIFETIME_MS = 5 * 60_000

async function* readPackets(): AsyncGenerator<Packet> {
  const reader = new PacketReader()
  for await (const chunk of process.stdin) yield* reader.push(chunk)
}

/** The packets on standard input, once the first of them has proved that the application sent it. */
export async function openSession(): Promise<AsyncIterable<Packet>> {
  const packets = readPackets()
  const first = await packets.next()
  // `done` means that the input ended before it gave a whole packet.
  if (first.done || !isValidHandshake(first.value)) throw new Error('Handshake refused')
  log('INFO', 'handshake verified')
  return packets
}

function isValidHandshake({ type, payload }: Packet): boolean {
  const { cmd, timestamp, nonce, hmac } = parseRecord(payload) ?? {}
  if (type !== MSG_TYPE_HANDSHAKE || cmd !== 'handshake') return false
  if (typeof timestamp !== 'number' || typeof nonce !== 'string' || typeof hmac !== 'string') return false
  const expected = createHmac('sha256', BUILD.engineHandshake).update(handshakeText(timestamp, nonce)).digest()
  const given = Buffer.from(hmac, 'hex')
  const isFresh = Math.abs(Date.now() - timestamp) < HANDSHAKE_LIFETIME_MS
  // `timingSafeEqual` throws on unequal lengths, so these are compared first. Text that is not hex
  // decodes to fewer bytes and is refused there.
  return isFresh && given.length === expected.length && timingSafeEqual(given, expected)
}
