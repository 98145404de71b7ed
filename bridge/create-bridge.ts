/*
 * Builds the objects that a page uses to reach the main process, and the logger that reports their
 * failures. A call through the api goes out by shell.invoke; if it fails, one record is logged and
 * the page gets an error with the message alone. The shellBridge calls pass through without
 * logging, after their channel has been checked against a fixed list. Log lines travel over the
 * same shell, so the logger has to be created from it first.
 */
import { formatWideEventConsoleLine } from '@shared/log/console-line'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import { createLogger, type Logger } from '@shared/log/logger'
import { isSecretName } from '@shared/log/redaction'
import { summarizeArgsForLog } from '@shared/log/summary'
import type { ApiProxy, BridgeGlobals } from '@shared/types/bridge'
import { IpcMainHandleType, IpcMainSendType, LOG_CHANNEL, PAGE_SEND_CHANNELS } from '@shared/types/ipc'
import type { PageShell } from '@shared/types/page-shell'

/**
 * Compared with the whole summary, so a call with one empty object is logged without a summary,
 * while a longer one is kept entire.
 */
const USELESS_ARG_SUMMARIES = ['', 'undefined', 'null', 'object(keys=0)', 'array(len=0)']

export function createBridgeLogger(shell: PageShell): Logger {
  return createLogger(
    {
      write(level, record) {
        const line = JSON.stringify(record)
        console[level](formatWideEventConsoleLine({ data: [line], date: new Date() }))
        // Debug lines stay in the page's console; the other levels also go to the main process.
        if (level !== 'debug') shell.send(LOG_CHANNEL, line)
      },
    },
    { scope: 'PRELOAD', env: 'prod' },
  )
}

function toMeaningfulArgsSummary(path: unknown, args: unknown[]): string | undefined {
  // A key that is to be stored comes without a name of its own.
  if (isSecretName(String(path).replace(/^.*\./, ''))) return undefined
  const summary = summarizeArgsForLog(args)
  return USELESS_ARG_SUMMARIES.includes(summary) ? undefined : summary
}

function known(channels: readonly string[], channel: string): string {
  if (!channels.includes(channel)) throw new Error(`Unknown channel: ${channel}`)
  return channel
}

export function createBridge(shell: PageShell, logger: Logger): BridgeGlobals {
  const funProxy =
    (channel: IpcMainHandleType) =>
    async (...request: unknown[]) => {
      const startedAt = Date.now()
      try {
        return await shell.invoke(channel, ...request)
      } catch (error) {
        // The first item is taken as the path and left out of the summary.
        const [path, ...args] = request
        const message = tryGetErrorMessage(error)
        logger.error({
          event: 'ipc.invoke',
          status: 'fail',
          durationMs: Date.now() - startedAt,
          context: { channelName: channel === IpcMainHandleType.Config ? channel : `${channel}.${path}` },
          extra: { argsSummary: toMeaningfulArgsSummary(path, args), error: { message } },
        })
        // A fresh error drops the status, cause and class, so callers can tell failures apart only
        // by their message.
        throw new Error(message)
      }
    }

  async function safeGetPathForFile(file: File): Promise<string> {
    try {
      return await shell.getPathForFile(file)
    } catch (error) {
      logger.warn({
        event: 'preload.file-path.resolve',
        message: 'webUtils.getPathForFile failed',
        extra: { error: serializeErrorForLog(error) },
      })
      // Callers see an empty path instead of a rejection, and must check for it.
      return ''
    }
  }

  const events = Object.values(IpcMainSendType)
  const requests = Object.values(IpcMainHandleType)
  return {
    shellBridge: {
      on: (channel, listener) => shell.on(known(events, channel), listener as (...payload: unknown[]) => void),
      send: (channel, ...args) => shell.send(known(PAGE_SEND_CHANNELS, channel), ...args),
      // Being async turns the throw for an unknown channel into a rejection, whereas on and send
      // throw at once.
      invoke: async (channel, ...args) => shell.invoke(known(requests, channel), ...args),
    },
    api: {
      action: funProxy(IpcMainHandleType.Action),
      database: funProxy(IpcMainHandleType.Database),
      config: funProxy(IpcMainHandleType.Config) as ApiProxy['config'],
      sync: funProxy(IpcMainHandleType.Sync),
    },
    __QM_E2E__: shell.isAutomation,
    __QM_PROCESS_ARCH__: shell.arch,
    utils: { webUtils: Object.freeze({ getPathForFile: safeGetPathForFile }) },
  }
}
