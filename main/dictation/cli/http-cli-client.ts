/*
 * Talks to the helper over two channels: commands go out as HTTP posts to /exec, and their results
 * come back later as RESULT events from the output subscription. A request id ties the two
 * together: request() stores a pending entry under it, and handleResultEvent() fills that entry
 * until the expected number of results is there. exec() and execBatch() wait on such an entry,
 * while execFireAndForget() is content with the HTTP answer. Entries leave the map through
 * forget(), which also stops their timer. connect() and dispose() fail whatever is still waiting.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import {
  ANSWER_MS,
  type CliBatchRequest,
  type CliCommandRecord,
  type CliCommandResult,
  type CliOptions,
  type CliOutputEvent,
} from '@shared/dictation/helper-protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { parseRecord } from '@shared/utils/parse-record'

export interface CliBatchResult {
  /** "partial" when at least one command failed. */
  status: 'success' | 'partial'
  /** In the order in which they arrived. */
  results: CliCommandResult[]
  summary: { total: number; succeeded: number; failed: number; skipped: number }
}

/**
 * After a timeout the entry outlives its own promise by CLEANUP_DELAY. Settling that promise a
 * second time has no effect, so late results may still pass through the normal path.
 */
interface PendingRequest {
  expected: number
  results: CliCommandResult[]
  onResult?: (result: CliCommandResult) => void
  timer: NodeJS.Timeout
  resolve(results: CliCommandResult[]): void
  reject(error: Error): void
}

type OutputSubscription = (handler: (event: CliOutputEvent) => void) => () => void

const DEFAULTS = { requestTimeout: ANSWER_MS }
/** Results that come a little late still reach the callback. */
const CLEANUP_DELAY = 500

/**
 * Drops null and undefined and turns the rest into text, so { longPress: 500, monitor: false, key:
 * undefined } becomes { longPress: '500', monitor: 'false' }.
 */
function normalizeOptions(options: CliOptions = {}): Record<string, string> {
  const set = Object.entries(options).filter(([, value]) => value !== undefined && value !== null)
  return Object.fromEntries(set.map(([name, value]) => [name, String(value)]))
}

/** Sends commands to the running helper, and matches the results that it writes later to them. */
export class HttpCliClient {
  private readonly config: typeof DEFAULTS
  private readonly pendingRequests = new Map<number, PendingRequest>()
  private readonly outputListenerCleanup: () => void
  private requestIdCounter = 0

  constructor(
    private baseUrl: string,
    private token: string,
    onOutput: OutputSubscription,
    config: Partial<typeof DEFAULTS> = {},
  ) {
    // A copy, because updateConfig() writes into this object and must not change the shared
    // DEFAULTS.
    this.config = { ...DEFAULTS, ...config }
    this.outputListenerCleanup = onOutput((event) => {
      if (event.type === 'RESULT') this.handleResultEvent(event)
    })
  }

  /** A helper that was started anew has another port and token. What the old one had not answered, fails. */
  connect(baseUrl: string, token: string): void {
    // The callers' rejection handlers run as microtasks, after this method has set the new
    // address, so a retry from there already goes to the new helper.
    this.failPending('The helper was restarted')
    this.baseUrl = baseUrl
    this.token = token
  }

  failPending(reason: string): void {
    for (const [id, pending] of this.pendingRequests) {
      this.forget(id)
      pending.reject(new Error(reason))
    }
  }

  updateConfig(config: Partial<typeof DEFAULTS>): void {
    Object.assign(this.config, config)
  }

  /** The command's output, also when it failed: that begins with "ERROR:". */
  exec(record: CliCommandRecord, patience = 0): Promise<string> {
    const { command, mode } = record
    return observeOperation({
      event: 'cli.http.exec',
      context: { command, mode },
      handler: async (collector) => {
        try {
          const body = { ...record, options: normalizeOptions(record.options) }
          // One command means one expected result, so the first RESULT event settles it. A result
          // with status 'error' is returned as output, not thrown; exceptions come from the post,
          // the timeout or failPending().
          const [result] = await this.request(body, 1, { patience })
          collector.end({ status: 'success', message: 'CLI exec completed', context: { status: result?.status } })
          return result?.output ?? ''
        } catch (error) {
          collector.end({ status: 'fail', message: 'CLI exec failed', extra: { error: tryGetErrorMessage(error) } })
          throw error
        }
      },
    })
  }

  /** Resolves when the helper has accepted the command. */
  async execFireAndForget(record: CliCommandRecord): Promise<void> {
    const { command, mode, options } = record
    // No pending entry is stored for this id, so handleResultEvent() drops a RESULT event that
    // carries it.
    const requestId = this.nextRequestId()
    try {
      const body = { command, mode, options: normalizeOptions(options), requestId }
      const { status } = await this.fetchPost('/exec', JSON.stringify(body))
      if (status !== 'ok') throw new Error(`Unexpected response status: ${status}`)
    } catch (error) {
      OBS_LOGGER.error({
        event: 'cli.http.exec-fire-and-forget',
        message: 'CLI fire-and-forget failed',
        context: { requestId, command, mode },
        extra: { error: tryGetErrorMessage(error) },
      })
      throw error
    }
  }

  execBatch(request: CliBatchRequest, onResult?: (result: CliCommandResult) => void): Promise<CliBatchResult> {
    const commands = request.commands.map((record) => ({ ...record, options: normalizeOptions(record.options) }))
    return observeOperation({
      event: 'cli.http.exec-batch',
      context: { commands: commands.length },
      handler: async (collector) => {
        try {
          const results = await this.request({ ...request, commands }, commands.length, { onResult })
          const count = (wanted: string) => results.filter(({ status }) => status === wanted).length
          const [succeeded, failed, skipped] = [count('success'), count('error'), count('skipped')]
          // total counts the results that arrived, not the commands: if 3 of 5 answered before the
          // timeout, it is 3.
          const summary = { total: results.length, succeeded, failed, skipped }
          const message = failed > 0 ? 'CLI batch completed with errors' : 'CLI batch completed'
          collector.end({ status: failed > 0 ? 'fail' : 'success', message, context: summary })
          return { status: failed > 0 ? 'partial' : 'success', results, summary }
        } catch (error) {
          collector.end({ status: 'fail', message: 'CLI batch failed', extra: { error: tryGetErrorMessage(error) } })
          throw error
        }
      },
    })
  }

  async health(): Promise<boolean> {
    return await fetch(`${this.baseUrl}/health`, { headers: this.getAuthHeaders() }).then(
      ({ ok }) => ok,
      () => false,
    )
  }

  async shutdown(): Promise<void> {
    try {
      await fetch(`${this.baseUrl}/shutdown`, { method: 'POST', headers: this.getAuthHeaders() })
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'cli.http.shutdown', message: 'CLI shutdown failed', extra })
    }
  }

  dispose(): void {
    this.outputListenerCleanup()
    this.failPending('The client was closed')
  }

  private nextRequestId(): number {
    // Goes on counting across connect(), so a late result of the old helper can't match a request
    // to the new one. The first id is 1.
    this.requestIdCounter += 1
    return this.requestIdCounter
  }

  private getAuthHeaders() {
    return { Authorization: `Bearer ${this.token}`, 'Content-Type': 'application/json' }
  }

  private timeoutError(): Error {
    return new Error(`Request timeout after ${this.config.requestTimeout}ms`)
  }

  private async request(
    body: object,
    expected: number,
    { onResult, patience = 0 }: { onResult?: (result: CliCommandResult) => void; patience?: number },
  ): Promise<CliCommandResult[]> {
    const requestId = this.nextRequestId()
    // The executor runs at once, so the entry is in the map before the post starts. A result that
    // arrives before the HTTP answer would be dropped otherwise.
    const results = new Promise<CliCommandResult[]>((resolve, reject) => {
      const timer = setTimeout(() => this.giveUp(requestId), this.config.requestTimeout + patience)
      this.pendingRequests.set(requestId, { expected, results: [], onResult, timer, resolve, reject })
    })
    // The post may fail first, and then nobody waits for the results.
    results.catch(() => {})
    try {
      await this.fetchPost('/exec', JSON.stringify({ ...body, requestId }))
    } catch (error) {
      this.forget(requestId)
      throw error
    }
    return await results
  }

  private giveUp(requestId: number): void {
    const pending = this.pendingRequests.get(requestId)
    // With 2 of 3 results there, the caller gets those 2; with none, a timeout error. The copy
    // keeps the list fixed, since late results are still pushed to the original.
    if (pending && pending.results.length > 0) pending.resolve([...pending.results])
    else pending?.reject(this.timeoutError())
    setTimeout(() => this.forget(requestId), CLEANUP_DELAY)
  }

  private forget(requestId: number): void {
    clearTimeout(this.pendingRequests.get(requestId)?.timer)
    this.pendingRequests.delete(requestId)
  }

  private handleResultEvent({ requestId, ...event }: Extract<CliOutputEvent, { type: 'RESULT' }>): void {
    const pending = this.pendingRequests.get(requestId)
    if (!pending) return
    const { status, output, commandIndex, stage } = event
    const result = { status, output, commandIndex, stage }
    try {
      // The callback runs before the result is stored. An exception from it rejects the whole
      // request, and the remaining results are dropped.
      pending.onResult?.(result)
    } catch (error) {
      // Whoever can't read it must not wait for it either.
      this.forget(requestId)
      pending.reject(error as Error)
      return
    }
    pending.results.push(result)
    // Completion goes by count, not by commandIndex, and the results keep their order of arrival.
    if (pending.results.length < pending.expected) return
    this.forget(requestId)
    pending.resolve(pending.results)
  }

  /**
   * Posts the body and returns the status field of a JSON answer without judging it: request()
   * ignores it, execFireAndForget() requires 'ok'.
   */
  private async fetchPost(route: string, body: string): Promise<{ status: unknown }> {
    const head = new AbortController()
    const timer = setTimeout(() => head.abort(), this.config.requestTimeout)
    let text: string
    try {
      const init = { method: 'POST', headers: this.getAuthHeaders(), body, signal: head.signal }
      const response = await fetch(`${this.baseUrl}${route}`, init)
      // The limit applies until the response headers arrive; reading the body is not timed here.
      clearTimeout(timer)
      if (!response.ok) throw new Error(`HTTP error: ${response.status}`)
      text = await response.text()
    } catch (error) {
      // The abort comes from the timer above alone, so it is reported as a timeout. HTTP and
      // network errors pass unchanged.
      throw head.signal.aborted ? this.timeoutError() : error
    } finally {
      clearTimeout(timer)
    }
    const answer = parseRecord(text)
    if (!answer || !('status' in answer)) throw new Error(`Invalid JSON response: ${text.slice(0, 100)}`)
    return { status: answer.status }
  }
}
