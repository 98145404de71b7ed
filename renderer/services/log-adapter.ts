import { formatWideEventConsoleLine } from '@shared/log/console-line'
import type { LogAdapter } from '@shared/log/logger'
import { LOG_CHANNEL } from '@shared/types/ipc'

/** Nothing is written before the window's log is set up, which keeps tests quiet. */
let sink: { forwardsToMain: boolean } | undefined

export function openLogSink(forwardsToMain: boolean): void {
  sink = { forwardsToMain }
}

/** Every record goes to the window's console; in an installed build all but debug records also reach the log file. */
export function createRendererLogAdapter(scope = 'WEB'): LogAdapter {
  return {
    write(level, record) {
      if (!sink) return
      const line = JSON.stringify({ ...record, scope: record.scope ?? scope })
      console[level](formatWideEventConsoleLine({ data: [line], date: new Date() }))
      if (sink.forwardsToMain && level !== 'debug') window.shellBridge.send(LOG_CHANNEL, line)
    },
  }
}
