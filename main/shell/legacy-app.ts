/*
 * Moves a second app bundle on macOS to the trash once none of its processes runs any more. A
 * process that itself runs from that bundle cannot do this, so it relaunches from the current
 * bundle and quits, leaving the removal to a later run. Otherwise the pids read from `ps` get
 * SIGTERM, then SIGKILL if they linger, and a survivor ends the operation as failed with the
 * bundle untouched. Errors end in the log and do not reach the caller.
 */
import { execFile } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { CONFIG } from '@main/core/config'
import { isInside, pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { isProcessAlive } from '@main/core/processes'
import { app, shell } from '@platform'
import { errorCode } from '@shared/log/errors'

const BUNDLES = { legacyPath: '/Applications/Quillmere Beta.app', currentPath: '/Applications/Quillmere.app' }
const GRACEFUL_EXIT_TIMEOUT_MS = 5000
const CHECK_INTERVAL_MS = 200
const event = 'legacy-app.cleanup'

async function listLegacyAppPids(legacyPath: string): Promise<number[]> {
  // The `=` after each column name drops the header, so a line is just a pid and its command. The
  // raised buffer (64 MiB) matters because `execFile` rejects once the output outgrows its limit.
  const { stdout } = await promisify(execFile)('ps', ['-axo', 'pid=,command='], { maxBuffer: 2 ** 26 })
  return [...stdout.matchAll(/^\s*(\d+)\s+(.*)$/gm)]
    .filter(([, , command]) => command?.startsWith(`${legacyPath}/Contents/MacOS/`))
    .map(([, pid]) => Number(pid))
    .filter((pid) => pid > 0 && pid !== process.pid)
}

function signalAll(pids: number[], signal: NodeJS.Signals, failure: string): void {
  for (const pid of pids) {
    try {
      process.kill(pid, signal)
    } catch (error) {
      // ESRCH means the process has already gone, which is what was wanted. Any other error is
      // logged and the loop goes on to the next pid.
      if (errorCode(error) !== 'ESRCH') OBS_LOGGER.warn({ event, message: failure, context: { pid, error } })
    }
  }
}

/** Answers the processes that would not go. */
async function stopLegacyProcesses(legacyPath: string): Promise<number[]> {
  const pids = await listLegacyAppPids(legacyPath)
  signalAll(pids, 'SIGTERM', 'Failed to gracefully stop legacy process')
  const deadline = Date.now() + GRACEFUL_EXIT_TIMEOUT_MS
  // At most about 25 looks (5000 / 200), fewer when all have gone earlier.
  while (pids.some(isProcessAlive) && Date.now() < deadline) await sleep(CHECK_INTERVAL_MS)
  if (!pids.some(isProcessAlive)) return []
  signalAll(pids.filter(isProcessAlive), 'SIGKILL', 'Failed to force kill legacy process')
  await sleep(CHECK_INTERVAL_MS)
  return pids.filter(isProcessAlive)
}

async function switchFromLegacyToCurrentNamedApp(bundles: typeof BUNDLES): Promise<void> {
  if (!(await pathExists(bundles.currentPath))) {
    return OBS_LOGGER.warn({ event: `${event}.current-app-missing`, context: bundles })
  }
  const execPath = `${bundles.currentPath}/Contents/MacOS/Quillmere`
  app.relaunch({ execPath })
  OBS_LOGGER.info({ event: `${event}.switch-to-current-app`, context: { ...bundles, execPath } })
  app.quit()
}

/** macOS: retires a bundle that was installed under the earlier name. Never fails. */
export async function cleanupLegacyMacApp(bundles = BUNDLES): Promise<void> {
  if (!CONFIG.isMac) return
  const { legacyPath } = bundles
  try {
    // The `await` keeps a rejection inside this `try`; a bare `return` of the promise would pass
    // it on to the caller.
    if (isInside(legacyPath, CONFIG.dirs.appPath)) return await switchFromLegacyToCurrentNamedApp(bundles)
    if (!(await pathExists(legacyPath))) return
    await observeOperation({
      event,
      escape: true,
      context: { legacyPath },
      handler: async (collector) => {
        collector.addMessage('Legacy app detected, starting cleanup')
        const remainPids = await stopLegacyProcesses(legacyPath)
        if (remainPids.length > 0) {
          const message = 'Legacy app processes are still running after cleanup'
          return collector.end({ status: 'fail', message, context: { remainPids } })
        }
        await shell.trashItem(legacyPath)
        collector.end({ status: 'success', message: 'Legacy app removed' })
      },
    })
  } catch (error) {
    OBS_LOGGER.error({ event, message: 'Failed to cleanup legacy app', context: { error } })
  }
}
