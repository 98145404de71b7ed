/** Work under one key runs in the order in which it was asked for; work under different keys runs side by side. */
export class KeyedLock<Key = string> {
  private readonly lastInLine = new Map<Key, Promise<unknown>>()

  async run<Result>(key: Key, work: () => Result | Promise<Result>): Promise<Result> {
    const turn = (this.lastInLine.get(key) ?? Promise.resolve()).then(work, work)
    this.lastInLine.set(key, turn)
    try {
      return await turn
    } finally {
      if (this.lastInLine.get(key) === turn) this.lastInLine.delete(key)
    }
  }
}
