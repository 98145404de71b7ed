import { createHmac, randomBytes } from 'node:crypto'
import { BUILD } from '@shared/build-settings'
import { encodeJsonPacket, handshakeText, MSG_TYPE_HANDSHAKE } from '@shared/ml-engine/packets'

/** The first packet of a session, which proves to the engine that this application started it. */
export function createHandshakePacket(): Uint8Array {
  const timestamp = Date.now()
  const nonce = randomBytes(8).toString('hex')
  const hmac = createHmac('sha256', BUILD.engineHandshake).update(handshakeText(timestamp, nonce)).digest('hex')
  return encodeJsonPacket(MSG_TYPE_HANDSHAKE, { cmd: 'handshake', timestamp, nonce, hmac })
}
