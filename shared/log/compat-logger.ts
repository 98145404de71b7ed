/*
 * Turns console-style calls with loose arguments into structured records. The methods hand their
 * arguments to `write`, where strings become the message and the other values become `extra`, and
 * the logger from `createLogger` writes the result. In a packed build `write` also sends warnings
 * and errors to the reporter, with the sanitized message and a summary in place of the other
 * values.
 */
import { serializeErrorForLog } from './errors'
import { createLogger, type Fields, type LogAdapter, type LoggerContext, type LogLevel } from './logger'
import { sanitizeString } from './redaction'
import { summarizeArgsForLog } from './summary'

export interface LogReport {
  message: string
  level: 'warning' | 'error'
  tags: Record<string, string | undefined>
  extra: Fields
}

interface CompatLoggerOptions {
  adapter: LogAdapter
  context: LoggerContext
  isPacked: boolean
  /** Gets every warning and error of a packed build. */
  reporter?: { captureEvent(report: LogReport): unknown }
  event?: string
  source?: string
  defaultContext?: Fields
}

export type CompatLogger = ReturnType<typeof createCompatLogger>

/**
 * Text wins over an error: `('failed', error)` gives "failed" and leaves the error to `extraOf`.
 * Without text, a leading error gives "TypeError: no", and other values give their summary.
 */
function messageOf(args: unknown[]): string | undefined {
  const texts = args.filter((value) => typeof value === 'string' && value.trim())
  if (texts.length > 0) return texts.join(' ')
  if (args[0] instanceof Error) return `${args[0].name}: ${args[0].message}`
  return args.length > 0 ? summarizeArgsForLog(args) : undefined
}

function extraOf(args: unknown[]): unknown {
  const values = args
    .filter((value) => typeof value !== 'string')
    .map((value) => (value instanceof Error ? serializeErrorForLog(value) : value))
  // A single plain object, which a serialized error is too, becomes `extra` itself. Another single
  // value, such as null or an array, goes under `value`, and several go under `args`.
  if (values.length !== 1) return values.length > 0 ? { args: values } : undefined
  const [value] = values
  return value && Object.getPrototypeOf(value) === Object.prototype ? value : { value }
}

/** A logger called like `console`, with any arguments. */
export function createCompatLogger(options: CompatLoggerOptions) {
  const { adapter, context, isPacked, reporter, event = 'legacy.log', source = 'compat', defaultContext } = options
  const logger = createLogger(adapter, context)

  function write(level: LogLevel, loggerMethod: string, args: unknown[], name = event): void {
    const message = messageOf(args)
    // "[Store] failed" gives the origin "Store"; a bracket further on in the message does not
    // count.
    const loggerOrigin = message?.match(/^\[([^\]]+)\]/)?.[1]
    logger[level]({
      event: name,
      message,
      context: { ...defaultContext, loggerType: source, loggerMethod, loggerOrigin },
      extra: extraOf(args),
    })
    if (!isPacked || (level !== 'warn' && level !== 'error')) return
    const fun = level === 'warn' ? 'warning' : 'error'
    const argsSummary = summarizeArgsForLog(args)
    reporter?.captureEvent({
      message: sanitizeString(message ?? argsSummary),
      level: fun,
      tags: { fun, scope: context.scope, source, event: name },
      extra: { argsSummary },
    })
  }

  return {
    info: (...args: unknown[]) => write('info', 'info', args),
    // A packed build logs the first argument alone and as text, so an object is reduced to its
    // summary and nothing reaches `extra`.
    infoOnProd: (...args: unknown[]) =>
      write('info', 'infoOnProd', isPacked ? [messageOf(args.slice(0, 1)) ?? ''] : args),
    debug: (...args: unknown[]) => write('debug', 'debug', args),
    verbose: (...args: unknown[]) => write('debug', 'verbose', args),
    warn: (...args: unknown[]) => write('warn', 'warn', args),
    error: (...args: unknown[]) => write('error', 'error', args),
    errorInProd: (message: string, extra: unknown) => write('error', 'errorInProd', [message, extra]),
    print: (...args: unknown[]) => {
      if (!isPacked) write('debug', 'print', args, 'legacy.print')
    },
  }
}
