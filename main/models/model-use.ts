import { I18nKey } from '@shared/i18n/keys'

/** Knows which models are being read or written, so that none is deleted or moved from under its user. */
export class ModelUse {
  private readonly holds = new Set<{ model: string; reason: string }>()

  /**
   * For an engine that outlives one call. Answers the function that lets the model go. `reason` is a translation key: it
   * tells whoever wants to delete the model what to do first.
   */
  hold(model: string, reason: string = I18nKey.warning.modelInUse): () => void {
    const hold = { model, reason }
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
    const hold = [...this.holds].find((one) => !model || one.model === model)
    if (hold) throw new Error(model ? hold.reason : I18nKey.warning.modelPathInUse)
  }
}

export const modelUse = new ModelUse()
