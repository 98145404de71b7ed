import { OBS_LOGGER } from '@renderer/services/log'

/** Asks until the check says yes, and answers whether it ever did. A check that fails ends the asking with a no. */
export async function executeRetry(retryFn: () => Promise<boolean>, { waitNext = 500, retryCount = 3 } = {}) {
  const log = (level: 'debug' | 'info' | 'warn' | 'error', message: string, currentTry: number) =>
    OBS_LOGGER[level]({ event: 'execute-retry', message, context: { currentTry, retryCount } })

  for (let currentTry = 0; currentTry < retryCount; currentTry++) {
    if (currentTry > 0) await new Promise((resolve) => setTimeout(resolve, waitNext))
    try {
      if (await retryFn()) {
        log('info', 'Retrying succeeded', currentTry)
        return true
      }
    } catch {
      log('error', 'The check failed', currentTry)
      return false
    }
    log('debug', 'Retrying failed, scheduling next attempt', currentTry)
  }
  log('warn', 'Retry count exceeded', retryCount)
  return false
}
