import type { Server } from 'node:net'
import { CONFIG } from '@main/core/config'
import { findFreePort } from '@main/core/free-port'
import { errorCode } from '@shared/log/errors'

const FURTHER_PORTS = 200

/** Takes the first free port from the built-in one upwards, else any, and writes it into `CONFIG`. */
export async function initLocalServerPort(): Promise<number> {
  const first = CONFIG.server.localServerPort
  CONFIG.server.localServerPort = await findFreePort(first, first + FURTHER_PORTS)
  return CONFIG.server.localServerPort
}

/** Two copies that start together find the same port free, and only one of them gets it. */
export async function serveOnFreePort(serve: (port: number) => Server): Promise<void> {
  const server = serve(await initLocalServerPort())
  server.on('error', async (error) => {
    if (errorCode(error) === 'EADDRINUSE') server.listen(await initLocalServerPort(), '127.0.0.1')
  })
}
