import { CONFIG } from '@main/core/config'
import { findFreePort } from '@main/core/free-port'

const FURTHER_PORTS = 200

/** Takes the first free port from the built-in one upwards, else any, and writes it into `CONFIG`. */
export async function initLocalServerPort(): Promise<number> {
  const first = CONFIG.server.localServerPort
  CONFIG.server.localServerPort = await findFreePort(first, first + FURTHER_PORTS)
  return CONFIG.server.localServerPort
}
