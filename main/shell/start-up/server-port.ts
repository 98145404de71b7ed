import { type AddressInfo, createServer } from 'node:net'
import { CONFIG } from '@main/core/config'

const FURTHER_PORTS = 200
const ANY_PORT = 0

/** Takes the first free port from the built-in one upwards, else any, and writes it into `CONFIG`. */
export async function initLocalServerPort(): Promise<number> {
  const first = CONFIG.server.localServerPort
  let port: number | undefined
  // From 3000 this tries 3000 to 3200, both included, and stops at the first success.
  for (let candidate = first; !port && candidate <= first + FURTHER_PORTS; candidate++) {
    port = await tryPort(candidate).catch(() => undefined)
  }
  CONFIG.server.localServerPort = port ?? (await tryPort(ANY_PORT))
  return CONFIG.server.localServerPort
}

function tryPort(port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const server = createServer().once('error', reject)
    server.listen(port, '127.0.0.1', () => {
      // Read before closing: for port 0 the system picks the number while binding.
      const bound = (server.address() as AddressInfo).port
      server.close(() => resolve(bound))
    })
  })
}
