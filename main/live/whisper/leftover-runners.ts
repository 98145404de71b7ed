import { readFile } from 'node:fs/promises'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { listProcessIds, sendSignal } from '@main/core/processes'

const { realtimeAppBinPath, dictationAppBinPath } = CONFIG.whisperCpp

/**
 * Runners end with the application that started them, so a start normally finds none. One that hangs in a driver can
 * stay. Only those of this data folder are ours to end, and only before any session has begun.
 */
export async function endLeftoverRunners(): Promise<void> {
  const ours = [...Object.values(realtimeAppBinPath), ...Object.values(dictationAppBinPath)]
  for (const pid of await listProcessIds()) {
    const commandLine = await readFile(`/proc/${pid}/cmdline`, 'utf8').catch(() => '')
    // A runner's launcher makes way for the script that lies beside it, in a folder named after the launcher.
    if (!commandLine.split('\0').some((part) => ours.some((path) => part.startsWith(path)))) continue
    OBS_LOGGER.warn({
      event: 'whisper-process.leftover',
      message: 'Ending a runner of an earlier start',
      context: { pid },
    })
    sendSignal(pid, 'SIGKILL')
  }
}
