/** Waits for an engine however slow it is, but not for one that has come to a standstill. */
export class Patience {
  private timer?: NodeJS.Timeout

  constructor(private readonly limitMs: number) {}

  /** Something came: it is still at work. */
  renew(): void {
    this.timer?.refresh()
  }

  async wait<Result>(work: Promise<Result>): Promise<Result> {
    const standstill = new Promise<never>((_resolve, reject) => {
      const message = `The engine was silent for ${Math.round(this.limitMs / 1000)} s`
      this.timer = setTimeout(() => reject(new Error(message)), this.limitMs)
    })
    try {
      return await Promise.race([work, standstill])
    } finally {
      clearTimeout(this.timer)
      this.timer = undefined
    }
  }
}
