import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { chmodSync, lstatSync, mkdirSync, realpathSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import path from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { errorCode, isDiskFull } from '@shared/log/errors'

/** The system cuts longer socket paths short. */
const LONGEST_SOCKET_PATH = 100
const STALE_TURN_MS = 3000
const SOCKET_FILE = 'instance.sock'
const TURN_MARKER = 'instance.starting'

export const LOCK_FILES = [SOCKET_FILE, TURN_MARKER]

export interface InstanceLock {
  release(): void
}

export function tryConnect(address: string): Promise<Socket | undefined> {
  return new Promise((resolve) => {
    const socket = connect(address, () => resolve(socket)).on('error', () => resolve(undefined))
  })
}

/** The lock is a listening socket, so it ends with its process. Without it, the holder is sent this command line. */
export async function takeInstanceLock(
  userData: string,
  commandLine: string[],
  onSecondStart: (commandLine: string[]) => void,
): Promise<InstanceLock | undefined> {
  mkdirSync(userData, { recursive: true })
  const address = socketAddress(realpathSync(userData))
  const endTurn = await takeTurn(path.join(userData, TURN_MARKER))
  try {
    const holder = await tryConnect(address)
    if (holder) {
      await new Promise<void>((resolve) => holder.end(JSON.stringify(commandLine), resolve))
      return undefined
    }
    const server = createServer({ allowHalfOpen: true }, async (socket) => {
      try {
        const sent = await text(socket.on('error', () => {}).iterator({ destroyOnReturn: false }))
        // Set-up says nothing: it asks from which build we run, before it puts another one in its place.
        socket.end(sent ? '' : fileURLToPath(import.meta.url))
        const commandLine: unknown = sent && JSON.parse(sent)
        if (Array.isArray(commandLine)) onSecondStart(commandLine.map(String))
      } catch {
        socket.destroy()
      }
    })
    const isFile = process.platform !== 'win32'
    if (isFile) rmSync(address, { force: true })
    await once(server.listen(address).unref(), 'listening')
    if (isFile) chmodSync(address, 0o600)
    return { release: () => void server.close() }
  } finally {
    endTurn()
  }
}

function socketAddress(userData: string): string {
  const name = createHash('sha256').update(userData).digest('hex').slice(0, 24)
  if (process.platform === 'win32') return `\\\\.\\pipe\\quillmere-${name}`
  const beside = path.join(userData, SOCKET_FILE)
  if (Buffer.byteLength(beside) <= LONGEST_SOCKET_PATH) return beside

  const folder = `/tmp/quillmere-${process.getuid?.()}`
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  if (lstatSync(folder).uid !== process.getuid?.()) throw new Error(`${folder} belongs to somebody else`)
  return path.join(folder, `${name}.sock`)
}

/** Two copies that start at the same moment would each take the other's new socket for one left by a killed run. */
async function takeTurn(marker: string): Promise<() => void> {
  const endTurn = () => rmSync(marker, { recursive: true, force: true })
  for (;;) {
    try {
      mkdirSync(marker)
      return endTurn
    } catch (error) {
      // A full disk has no room for a folder, and the user may well be starting us to delete recordings.
      if (isDiskFull(error)) return () => {}
      if (errorCode(error) !== 'EEXIST') throw error
      const since = statSync(marker, { throwIfNoEntry: false })?.mtimeMs
      if (since !== undefined && Math.abs(Date.now() - since) > STALE_TURN_MS) endTurn()
      else await sleep(20)
    }
  }
}
