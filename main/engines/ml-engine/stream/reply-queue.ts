import { onStandstill } from '@main/core/standstill'

interface Request<Reply> {
  resolve(reply: Reply): void
  reject(error: Error): void
  stopWatching(): void
  /** Its reply, should it come, is thrown away. */
  isAbandoned: boolean
}

/**
 * Requests whose replies carry no identity and come in order.
 * One that has timed out keeps its place in the line, so that its late reply never answers the next one.
 */
export class ReplyQueue<Reply = void> {
  private requests: Request<Reply>[] = []

  constructor(private readonly findPid: () => number | undefined) {}

  get isWaiting(): boolean {
    return this.requests.some((request) => !request.isAbandoned)
  }

  /** The time counts while the process stands still. */
  expect(timeoutMs: number, timeoutText: string): Promise<Reply> {
    return new Promise((resolve, reject) => {
      const stopWatching = onStandstill(this.findPid, timeoutMs, () => {
        request.isAbandoned = true
        reject(new Error(timeoutText))
      })
      const request = { resolve, reject, stopWatching, isAbandoned: false }
      this.requests.push(request)
    })
  }

  answer(reply: Reply): void {
    const request = this.requests.shift()
    if (!request || request.isAbandoned) return
    request.stopWatching()
    request.resolve(reply)
  }

  /** Leaves every waiting request to its time-out. */
  abandonAll(): void {
    for (const request of this.requests) request.isAbandoned = true
  }

  rejectAll(error: Error): void {
    for (const { stopWatching, reject } of this.requests) {
      stopWatching()
      reject(error)
    }
    this.requests = []
  }
}
