/*
 * Hands the host's log lines to whoever subscribes, and holds early ones until then. Each line
 * goes out through emit, whose answers show whether anybody listened. An unheard line waits in a
 * bounded queue, which the next log listener added with "on" drains in order.
 */
import type { AppEvents, HostLogLine } from '../types/app'
import { Emitter } from './emitter'

const MOST_KEPT_LINES = 100

/** The application's events, with the host's log, whose first lines are written before anybody listens. */
export class AppEmitter extends Emitter<AppEvents> {
  private readonly unheard: HostLogLine[] = []
  private readonly saidOnce = new Set<string>()

  override on<Name extends keyof AppEvents>(name: Name, listener: (...args: AppEvents[Name]) => unknown): this {
    super.on(name, listener)
    // The queue is emptied before the lines are sent, so each is replayed once and leaves room for
    // new ones.
    if (name === 'log') for (const line of this.unheard.splice(0)) this.emit('log', line)
    return this
  }

  log(level: HostLogLine['level'], event: string, message: string, cause?: unknown): void {
    const line: HostLogLine = { level, event: `platform.${event}`, message }
    if (cause !== undefined) line.context = { cause: messageOf(cause) }
    const wasHeard = this.emit('log', line).length > 0
    // When the queue is full, the first 100 lines stay and later ones are dropped.
    if (!wasHeard && this.unheard.length < MOST_KEPT_LINES) this.unheard.push(line)
  }

  /** For something that this desktop lacks: worth saying, but only once. */
  logAbsence(event: string, message: string, cause?: unknown): void {
    if (this.saidOnce.has(event)) return
    this.saidOnce.add(event)
    this.log('warn', event, message, cause)
  }
}

export type HostLog = Pick<AppEmitter, 'log' | 'logAbsence'>

export function messageOf(failure: unknown): string {
  // Also covers thrown objects that are no Error: { message: 7 } gives "7".
  if (typeof failure === 'object' && failure !== null && 'message' in failure) return String(failure.message)
  return String(failure)
}
