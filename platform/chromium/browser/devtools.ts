/*
 * Matches answers to commands by number and passes events on to the session they belong to. A
 * command gets an id and waits in calls until receive finds the same id in an answer. A message
 * that matches no waiting call is emitted on its page's session, or on browser if it names none.
 * When a page detaches or a pipe closes, the calls concerned are rejected, so their callers do not
 * wait forever.
 */
import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'
import { Emitter } from '../../common/emitter'

type Commands = ProtocolMapping.Commands
type Call = { method: string; sessionId?: string; resolve(result: never): void; reject(error: Error): void }

/** The conversation with the browser itself, or with one of its pages. */
export class DevToolsSession extends Emitter<ProtocolMapping.Events> {
  constructor(private readonly call: (method: string, params: unknown) => Promise<never>) {
    super()
  }

  send<Method extends keyof Commands>(
    method: Method,
    ...[params]: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    return this.call(method, params)
  }
}

/** The DevTools protocol over the browser's two pipes: JSON messages, each ended by a zero byte. */
export class DevToolsPipe {
  readonly browser = new DevToolsSession((method, params) => this.call(method, params))
  private readonly sessions = new Map<string, DevToolsSession>()
  private readonly calls = new Map<number, Call>()
  private lastId = 0
  private isClosed = false

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    let unfinished = ''
    // Decoding in the stream keeps a character whole when its bytes arrive in two chunks. Messages
    // are cut as well: after '{"id":1}\0{"id"' the first is received and '{"id"' is kept, until
    // ':2}\0' completes it and leaves an empty rest.
    input.setEncoding('utf8').on('data', (text: string) => {
      const messages = (unfinished + text).split('\0')
      unfinished = messages.pop() ?? ''
      for (const message of messages) this.receive(message)
    })
    input.on('close', () => this.close())
    for (const stream of [input, output]) stream.on('error', () => this.close())
    this.browser.on('Target.detachedFromTarget', ({ sessionId }) => {
      this.sessions.delete(sessionId)
      this.abandon((call) => call.sessionId === sessionId)
    })
  }

  /**
   * Events for a page are dropped until its session is registered here, so this has to be called
   * as soon as the page attaches.
   */
  session(sessionId: string): DevToolsSession {
    const session = new DevToolsSession((method, params) => this.call(method, params, sessionId))
    this.sessions.set(sessionId, session)
    return session
  }

  private call(method: string, params: unknown, sessionId?: string): Promise<never> {
    return new Promise((resolve, reject) => {
      if (this.isClosed || (sessionId && !this.sessions.has(sessionId))) return reject(gone(method))
      const id = ++this.lastId
      this.calls.set(id, { method, sessionId, resolve, reject })
      // JSON.stringify leaves out an undefined sessionId, which makes the message one for the
      // browser itself.
      this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  private receive(text: string): void {
    const { id, result, error, method, params, sessionId } = JSON.parse(text)
    const call = this.calls.get(id)
    this.calls.delete(id)
    if (error) call?.reject(new Error(`${call.method}: ${error.message}`))
    else if (call) call.resolve(result as never)
    else (sessionId ? this.sessions.get(sessionId) : this.browser)?.emit(method, params)
  }

  private close(): void {
    this.isClosed = true
    this.abandon(() => true)
  }

  /**
   * Deleting the current entry while looping over a Map is allowed and skips none of the others.
   */
  private abandon(matches: (call: Call) => boolean): void {
    for (const [id, call] of this.calls) {
      if (!matches(call)) continue
      this.calls.delete(id)
      call.reject(gone(call.method))
    }
  }
}

const gone = (method: string) => new Error(`${method}: the window has closed`)
