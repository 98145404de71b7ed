import { AsyncLocalStorage } from 'node:async_hooks'
import { ipc } from '@platform'
import { createCompatLogger, type LogReport } from '@shared/log/compat-logger'
import { formatWideEventConsoleLine, parseLogRecord } from '@shared/log/console-line'
import { createLogger, type LogAdapter, type LoggerContext, type LogLevel } from '@shared/log/logger'
import { WideEventManager } from '@shared/log/observe'
import { LOG_CHANNEL } from '@shared/types/ipc'
import { CONFIG } from './config'
import { LogFile } from './log-file'

export const logFile = new LogFile(CONFIG.dirs.logDir)

/** Until `initLog` nothing is written, which keeps tests quiet. */
let isOpen = false
let reportProblem: ((report: LogReport) => void) | undefined

function writeConsoleTransportMessage(level: LogLevel, line: string): void {
  const stream = level === 'warn' || level === 'error' ? process.stderr : process.stdout
  stream.write(`${formatWideEventConsoleLine({ data: [line], date: new Date(), verbose: !CONFIG.isPacked })}\n`)
}

/** Somebody who only wants to use Quillmere reads the terminal: it shows errors and `tellTerminal`, no traces. */
const isTerminalQuiet = process.env.QM_QUIET === '1'

function writeLine(level: LogLevel, line: string): void {
  if (CONFIG.isPacked) logFile.write(line)
  if (!isTerminalQuiet || level === 'error') writeConsoleTransportMessage(level, line)
}

export function tellTerminal(line: string): void {
  if (isTerminalQuiet) process.stdout.write(`${line}\n`)
}

const isWritten = (level: LogLevel) => isOpen && (level !== 'debug' || !CONFIG.isPacked)

function createMainLogAdapter(): LogAdapter {
  return {
    write(level, record) {
      if (isWritten(level)) writeLine(level, JSON.stringify(record))
    },
  }
}

const mainLogAdapter = createMainLogAdapter()

const context: LoggerContext = { scope: 'MAIN', env: CONFIG.isPacked ? 'prod' : 'dev', appVersion: CONFIG.version }
WideEventManager.scope = 'MAIN'

export const OBS_LOGGER = createLogger(mainLogAdapter, context)

/** Unlike `OBS_LOGGER`, this one also hands its warnings and errors to the crash reporter. */
export const LOG = createCompatLogger({
  adapter: mainLogAdapter,
  context,
  isPacked: CONFIG.isPacked,
  reporter: { captureEvent: (report) => reportProblem?.(report) },
})

export function reportLoggedProblemsTo(reporter: (report: LogReport) => void): void {
  reportProblem = reporter
}

export function initLog(): void {
  WideEventManager.asyncLocalStorage ??= new AsyncLocalStorage()
  isOpen = true
  // The terminal that started us may be closed long before we end.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
  ipc.on(LOG_CHANNEL, (_sender, line) => {
    const record = parseLogRecord(line)
    // Written anew, so that a page cannot put anything but one record on one line.
    if (record?.level && isWritten(record.level)) writeLine(record.level, JSON.stringify(record))
  })
}
