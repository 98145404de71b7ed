import { ChildProcess } from 'node:child_process'
import { sanitizeString } from '@shared/log/redaction'
import type { ExecaError, ExecaMethod, VerboseObject } from 'execa'
import { OBS_LOGGER } from './logger'

/** With no options bound, so that the type of a result follows the options of its own call. */
type ProcessRunner = ExecaMethod<Record<never, never>>

export interface RunnerOptions {
  /** Report nothing at all for a process that failed. */
  ignoreError?: boolean
  /** Do not log output lines: for long runs, whose owner reads the streams. */
  ignoreOutput?: boolean
  /** True marks a failure as expected. */
  ignoreErrorFn?: (error: ExecaError) => boolean
  /** Called for a failure that is neither ignored nor an end by signal. */
  onError?: (error: Error) => void
}

/** A command line as it may be logged: without known secrets, and without the word after each flag that begins so. */
export function maskCommandArgs(command: string, prefixes: readonly string[] = []): string {
  let hidesNext = false
  const words = sanitizeString(command).split(' ')
  const shown = words.map((word, index) => {
    const isHidden = hidesNext
    hidesNext = index > 0 && !isHidden && prefixes.some((prefix) => word.startsWith(prefix))
    return isHidden ? '******' : word
  })
  return shown.join(' ').trim()
}

/** The error travels on, to logs and pages, so the secret has to leave the error itself. */
function maskFailure(error: ExecaError, mask: (text: string) => string, command: string): void {
  const stack = error.stack && mask(error.stack)
  const [message, shortMessage] = [mask(error.message), mask(error.shortMessage)]
  Object.assign(error, { stack, message, shortMessage, command, escapedCommand: command })
}

function loggingHook(logPrefix: string, options: RunnerOptions) {
  const log = (level: 'debug' | 'info' | 'error', ending: string, text: string, extra?: object, type?: string) =>
    OBS_LOGGER[level]({
      event: `process.command.${ending}`,
      message: `[${logPrefix || 'command'}] ${text}`,
      context: { logPrefix, type },
      extra,
    })

  return (_line: string, { type, message, escapedCommand, result }: VerboseObject): undefined => {
    if (type === 'output') {
      if (!options.ignoreOutput) log('debug', 'output', 'Command output received', { output: message })
      return
    }
    if (type === 'duration') return void log('debug', 'duration', 'Command duration recorded', { duration: message })
    const command = maskCommandArgs(escapedCommand)
    if (type === 'command') return void log('info', 'start', 'Command started', { command })
    if (type !== 'error') return void log('debug', 'event', 'Command event received', { message }, type)

    const failure = result as ExecaError
    // The runner reports a failure line by line; the first line stands for it.
    if (reported.has(failure)) return
    reported.add(failure)
    maskFailure(failure, (text) => text.replaceAll(escapedCommand, () => command), command)
    if (options.ignoreError) return
    if (failure.isTerminated) return void log('info', 'terminated', 'Command terminated')
    const extra = { error: failure.shortMessage, command }
    if (options.ignoreErrorFn?.(failure)) return void log('info', 'error-ignored', 'Command error ignored', extra)
    const { exitCode, code, timedOut, durationMs } = failure
    log('error', 'error', 'Command error occurred', { ...extra, details: { exitCode, code, timedOut, durationMs } })
    options.onError?.(failure)
  }
}

const reported = new WeakSet<ExecaError>()

// A program that could not be started has no process id. Before version 24, Node.js then takes any number for it: whoever
// ends it at once ends another program, or all of our own group. This also guards those who start one without `Command`.
const { kill } = ChildProcess.prototype
ChildProcess.prototype.kill = function (signal) {
  return this.pid !== undefined && kill.call(this, signal)
}

export class Command {
  static readonly shared = new Command()

  /**
   * A starter, `run(program, args, options)`, whose processes are logged under `logPrefix`. Whoever starts a process
   * owns it: waits for it, reads it and stops it.
   */
  async getProcessRunner(logPrefix: string, options: RunnerOptions = {}): Promise<ProcessRunner> {
    const { execa } = await import('execa')
    return execa({ verbose: loggingHook(logPrefix, options) }) as unknown as ProcessRunner
  }
}
