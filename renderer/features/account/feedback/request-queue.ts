/** Runs tasks in the order in which they were added, a few at a time. */
export class RequestQueue {
  private readonly waiting: (() => void)[] = []
  private running = 0

  constructor(private readonly limit: number) {}

  add<Result>(task: () => Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      this.waiting.push(() => {
        task()
          .then(resolve, reject)
          .finally(() => {
            this.running--
            this.startNext()
          })
      })
      this.startNext()
    })
  }

  private startNext(): void {
    if (this.running >= this.limit) return
    const start = this.waiting.shift()
    if (!start) return
    this.running++
    start()
  }
}
