import { readFile } from 'node:fs/promises'
import { basename } from 'node:path'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { listProcessIds, sendSignal } from '@main/core/processes'
import { descendsFrom } from '@platform/linux/process-tree'

const { realtimeAppBinPath, dictationAppBinPath } = CONFIG.whisperCpp

/**
 * Runners end with the application that started them, so a start normally finds none. One that hangs in a driver can
 * stay. Only those of this data folder are ours to end, and none that this start has begun.
 */
export async function endLeftoverRunners(): Promise<void> {
  const ours = [...Object.values(realtimeAppBinPath), ...Object.values(dictationAppBinPath)]
  for (const pid of await listProcessIds()) {
    const commandLine = await readFile(`/proc/${pid}/cmdline`, 'utf8').catch(() => '')
    // A runner's launcher makes way for Node.js with the script that lies beside it, in a folder named after the
    // launcher. An editor may have that script open, too.
    const [program = '', script = ''] = commandLine.split('\0')
    if (basename(program) !== basename(process.execPath) || !ours.some((path) => script.startsWith(path))) continue
    if (descendsFrom(pid, process.pid)) continue
    OBS_LOGGER.warn({
      event: 'whisper-process.leftover',
      message: 'Ending a runner of an earlier start',
      context: { pid },
    })
    sendSignal(pid, 'SIGKILL')
  }
}
