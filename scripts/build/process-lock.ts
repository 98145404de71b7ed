import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { errorCode } from '@shared/log/errors'

/** A lock can outlive a restart of the machine, after which its number may name any process. */
const GIVE_UP_AFTER_MS = 20 * 60_000

/**
 * Lets other processes wait while this one works, so that they need not repeat it. The lock of a process that died is
 * taken over. That is not airtight: the work must still be safe when done twice.
 */
export async function withProcessLock(path: string, work: () => Promise<void>): Promise<void> {
  const deadline = Date.now() + GIVE_UP_AFTER_MS
  await mkdir(dirname(path), { recursive: true })
  while (!(await take(path))) {
    await sleep(500)
    if (Date.now() > deadline || !(await isHeld(path))) await rm(path, { force: true })
  }
  try {
    await work()
  } finally {
    await rm(path, { force: true })
  }
}

async function take(path: string): Promise<boolean> {
  try {
    await writeFile(path, String(process.pid), { flag: 'wx' })
    return true
  } catch (error) {
    if (errorCode(error) === 'EEXIST') return false
    throw error
  }
}

async function isHeld(path: string): Promise<boolean> {
  try {
    const owner = Number(await readFile(path, 'utf8'))
    return owner > 0 && process.kill(owner, 0)
  } catch (error) {
    return errorCode(error) !== 'ESRCH'
  }
}
