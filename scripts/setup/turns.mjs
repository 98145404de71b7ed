import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { say } from './steps.mjs'

const LOOK_MS = 500

/**
 * Has other commands that work in the same folder wait until this one has done so. The turn is a socket, which ends with
 * its process. Only Linux has those without a file; elsewhere, two at once may do the same work twice.
 * @template T
 * @param {string} folder
 * @param {() => Promise<T>} work
 * @returns {Promise<T>}
 */
export async function inTurn(folder, work) {
  const name = createHash('sha256').update(folder).digest('hex').slice(0, 24)
  const turn = createServer()
  for (let isTold = false; process.platform === 'linux'; isTold = true) {
    try {
      await once(turn.listen(`\0quillmere-${name}`).unref(), 'listening')
      break
    } catch (error) {
      if (!String(error).includes('EADDRINUSE')) break
      if (!isTold) say('Another command is setting Quillmere up. This one goes on after it…')
      await sleep(LOOK_MS)
    }
  }
  try {
    return await work()
  } finally {
    turn.close()
  }
}
