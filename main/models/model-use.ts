import { I18nKey } from '@shared/i18n/keys'

/** Knows which models are being read or written, so that none is deleted or moved from under its user. */
export class ModelUse {
  private readonly uses = new Set<{ model: string; reason: string }>()

  /**
   * For an engine that outlives one call. Answers the function that lets the model go. `reason` is a translation key: it
   * tells whoever wants to delete the model what to do first.
   */
  keep(model: string, reason: string = I18nKey.warning.modelInUse): () => void {
    const use = { model, reason }
    this.uses.add(use)
    return () => void this.uses.delete(use)
  }

  async during<Result>(model: string, work: () => Promise<Result>): Promise<Result> {
    const release = this.keep(model)
    try {
      return await work()
    } finally {
      release()
    }
  }

  /** Without a model: whether any is in use. */
  isInUse(model?: string): boolean {
    return [...this.uses].some((use) => !model || use.model === model)
  }

  assertIdle(model?: string): void {
    const use = [...this.uses].find((one) => !model || one.model === model)
    if (use) throw new Error(model ? use.reason : I18nKey.warning.modelPathInUse)
  }
}

export const modelUse = new ModelUse()
