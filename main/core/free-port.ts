import { type AddressInfo, createServer } from 'node:net'

const ANY_PORT = 0

function tryPort(port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const server = createServer().once('error', reject)
    server.listen(port, '127.0.0.1', () => {
      const bound = (server.address() as AddressInfo).port
      server.close(() => resolve(bound))
    })
  })
}

/** The first free port of those from `first` to `last`, else any. */
export async function findFreePort(first: number, last: number): Promise<number> {
  for (let candidate = first; candidate <= last; candidate++) {
    const port = await tryPort(candidate).catch(() => undefined)
    // A bound port is never 0, so a falsy value means only that this attempt failed.
    if (port) return port
  }
  return await tryPort(ANY_PORT)
}
