/*
 * Takes in the exceptions and promise rejections that nothing else has handled, and passes each on
 * to the crash reports and to an event with memory use and uptime. With a listener for them, Node
 * no longer ends the process by itself.
 */
import { CONFIG } from '@main/core/config'
import { observeEvent } from '@main/core/observe-event'
import { sentryHelper } from '@main/shell/crash-reporting'

const processState = () => ({ memoryUsage: process.memoryUsage(), uptime: process.uptime() })

/** A stray failure is logged and reported, and the process goes on: ending it would end the user's running work. */
export function installProcessHandlers(): void {
  process.on('uncaughtException', reportUncaughtException)
  process.on('unhandledRejection', reportUnhandledRejection)
}

function reportUncaughtException(error: Error): Promise<void> {
  return observeEvent({
    event: 'crash.uncaught-exception',
    handler: (collector) => {
      collector.addMessage('Uncaught Exception')
      // Any value can be thrown, `null` too, whatever the parameter's type says; `String` and `?.`
      // keep this handler from failing on it.
      collector.addExtra({ error: String(error), stack: error?.stack })
      sentryHelper.captureException(error)
      const { version, platform, osArch: arch } = CONFIG
      collector.addMessage('System State')
      collector.addContext({ ...processState(), version, platform, arch })
      collector.end({ status: 'fail', message: 'Uncaught exception' })
    },
  })
}

export function reportUnhandledRejection(reason: unknown): Promise<void> {
  return observeEvent({
    event: 'crash.unhandled-rejection',
    context: { reason: String(reason) },
    handler: (collector) => {
      const isError = reason instanceof Error
      collector.addMessage('Unhandled Rejection')
      collector.addExtra({ stack: isError ? reason.stack : undefined })
      // A reason such as a plain string is wrapped to be reported as an error. The wrapper's stack
      // would lead only here, so the event's `stack` stays undefined.
      sentryHelper.captureException(isError ? reason : new Error(String(reason)))
      collector.addMessage('Rejection Context')
      collector.addContext({ ...processState(), timestamp: new Date().toISOString() })
      collector.end({ status: 'fail', message: 'Unhandled rejection' })
    },
  })
}
