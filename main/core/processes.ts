import { errorCode } from '@shared/log/errors'

/** A process that we may not signal counts as alive. */
export function isProcessAlive(pid: number): boolean {
  if (!(pid > 0)) return false
  try {
    return process.kill(pid, 0)
  } catch (error) {
    return errorCode(error) !== 'ESRCH'
  }
}
