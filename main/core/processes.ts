import { readdir } from 'node:fs/promises'
import { errorCode } from '@shared/log/errors'
import { CONFIG } from './config'

/** A process that we may not signal counts as alive. */
export function isProcessAlive(pid: number): boolean {
  if (!(pid > 0)) return false
  try {
    return process.kill(pid, 0)
  } catch (error) {
    return errorCode(error) !== 'ESRCH'
  }
}

/** For a process that may have gone already. A negative number stands for the process group of that leader. */
export function sendSignal(pid: number, signal: NodeJS.Signals): void {
  try {
    process.kill(pid, signal)
  } catch {
    // Then there is nothing left to end.
  }
}

/** Every process of this computer. Only Linux tells of them; elsewhere there are none. */
export async function listProcessIds(): Promise<number[]> {
  return CONFIG.isLinux ? (await readdir('/proc')).map(Number).filter((pid) => pid > 0) : []
}
