interface Request<Reply> {
  resolve(reply: Reply): void
  reject(error: Error): void
  timer: NodeJS.Timeout
  /** Its reply, should it come, is thrown away. */
  isAbandoned: boolean
}

/**
 * Requests whose replies carry no identity and come in order.
 * One that has timed out keeps its place in the line, so that its late reply never answers the next one.
 */
export class ReplyQueue<Reply = void> {
  private requests: Request<Reply>[] = []

  get isWaiting(): boolean {
    return this.requests.some((request) => !request.isAbandoned)
  }

  expect(timeoutMs: number, timeoutText: string): Promise<Reply> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        request.isAbandoned = true
        reject(new Error(timeoutText))
      }, timeoutMs)
      const request = { resolve, reject, timer, isAbandoned: false }
      this.requests.push(request)
    })
  }

  answer(reply: Reply): void {
    const request = this.requests.shift()
    if (!request || request.isAbandoned) return
    clearTimeout(request.timer)
    request.resolve(reply)
  }

  /** Leaves every waiting request to its time-out. */
  abandonAll(): void {
    for (const request of this.requests) request.isAbandoned = true
  }

  rejectAll(error: Error): void {
    for (const { timer, reject } of this.requests) {
      clearTimeout(timer)
      reject(error)
    }
    this.requests = []
  }
}
