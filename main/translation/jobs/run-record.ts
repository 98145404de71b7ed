import { isDeepStrictEqual } from 'node:util'
import type { runHistoryAction } from '@main/library/run-history.action'
import type { ManualTranslationJobRequest } from '@shared/translation/jobs'
import { TranslateService } from '@shared/translation/services'
import { displayedSegments, type RunHistory, type TranslationLines, type TranslationMeta } from '@shared/types/records'

export type RunStore = Pick<typeof runHistoryAction, 'getOne' | 'setTranslationState'>

const textsOf = (run: RunHistory) => displayedSegments(run).map(({ text }) => text)

/** What a job stores with its run, beside whatever the user changes there meanwhile. */
export class RunRecord {
  private readonly runId: number
  private readonly textsAtStart: string[]
  private lastStored: TranslationLines

  constructor(
    run: RunHistory,
    private readonly request: ManualTranslationJobRequest,
    private readonly sourceFingerprint: string,
    private readonly runs: RunStore,
    private readonly now: () => string,
  ) {
    this.runId = run.id
    this.textsAtStart = textsOf(run)
    this.lastStored = run.translation ?? []
  }

  /**
   * Answers false, and writes nothing, once the run's segments are others than at the start: the lines would stand
   * beside the wrong ones. A line that the user typed meanwhile goes into `lines` and stays.
   */
  async store(lines: TranslationLines, status: TranslationMeta['status']): Promise<boolean> {
    const run = await this.runs.getOne(this.runId)
    if (!isDeepStrictEqual(textsOf(run), this.textsAtStart)) return false
    for (const index of lines.keys()) {
      const stored = run.translation?.[index] ?? null
      if (stored !== (this.lastStored[index] ?? null)) lines[index] = stored
    }
    this.lastStored = [...lines]
    await this.runs.setTranslationState(this.runId, this.lastStored, this.buildMeta(status))
    return true
  }

  private buildMeta(status: TranslationMeta['status']): TranslationMeta {
    const { service, sourceLang, targetLang, modelKey } = this.request
    return {
      schema: 'quillmere-translation-v1',
      service,
      sourceLang,
      targetLang,
      providerMode: service === TranslateService.OpusMT ? 'local' : 'remote',
      modelKey,
      sourceFingerprint: this.sourceFingerprint,
      status,
      updatedAt: this.now(),
    }
  }
}
