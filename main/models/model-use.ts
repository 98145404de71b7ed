import { I18nKey } from '@shared/i18n/keys'

/** Knows which models are being read or written, so that none is deleted or moved from under its user. */
export class ModelUse {
  private readonly holds = new Set<{ model: string }>()

  /** For an engine that outlives one call. Answers the function that lets the model go. */
  hold(model: string): () => void {
    const hold = { model }
    this.holds.add(hold)
    return () => void this.holds.delete(hold)
  }

  async during<Result>(model: string, work: () => Promise<Result>): Promise<Result> {
    const release = this.hold(model)
    try {
      return await work()
    } finally {
      release()
    }
  }

  /** Without a model: whether any is in use. */
  isInUse(model?: string): boolean {
    return [...this.holds].some((hold) => !model || hold.model === model)
  }

  assertIdle(model?: string): void {
    if (this.isInUse(model)) throw new Error(model ? I18nKey.warning.modelInUse : I18nKey.warning.modelPathInUse)
  }
}

export const modelUse = new ModelUse()
