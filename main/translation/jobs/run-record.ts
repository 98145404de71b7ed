import type { runHistoryAction } from '@main/library/run-history.action'
import type { ManualTranslationJobRequest } from '@shared/translation/jobs'
import { TranslateService } from '@shared/translation/services'
import { displayedSegments, type RunHistory, type TranslationLines, type TranslationMeta } from '@shared/types/records'
import type { ManualTranslationStartState } from './start-state'

export type RunStore = Pick<
  typeof runHistoryAction,
  'getOne' | 'setTranslationState' | 'setTranslationDraft' | 'getTranslationDraft'
>

/** "aside" while the run keeps its earlier translation, "refused" once its segments are others than at the start. */
export type Stored = 'with run' | 'aside' | 'refused'

const textsOf = (run: RunHistory) => displayedSegments(run).map(({ text }) => text)

/** What a job stores with its run, beside whatever the user changes there meanwhile. */
export class RunRecord {
  private readonly runId: number
  private readonly textsAtStart: string[]
  private lastStored: TranslationLines

  constructor(
    run: RunHistory,
    private readonly request: ManualTranslationJobRequest,
    private readonly state: ManualTranslationStartState,
    /** Another translation is complete, and stays until this one is. */
    readonly isReplacement: boolean,
    private readonly runs: RunStore,
    private readonly now: () => string,
  ) {
    this.runId = run.id
    this.textsAtStart = textsOf(run)
    this.lastStored = run.translation ?? []
  }

  /**
   * Writes nothing once rows were merged or removed: the lines would stand beside the wrong ones. The line of a row that
   * was only corrected stays open. A line that the user typed meanwhile goes into `lines` and stays.
   */
  async store(lines: TranslationLines, status: TranslationMeta['status']): Promise<Stored> {
    const run = await this.runs.getOne(this.runId)
    const texts = textsOf(run)
    if (texts.length !== this.textsAtStart.length) return 'refused'
    const corrected = texts.flatMap((text, index) => (text === this.textsAtStart[index] ? [] : [index]))
    if (this.isReplacement && status !== 'completed') {
      await this.runs.setTranslationDraft(this.runId, lines, this.buildMeta(status, corrected))
      return 'aside'
    }
    if (!this.isReplacement) {
      for (const index of lines.keys()) {
        const stored = run.translation?.[index] ?? null
        if (stored !== (this.lastStored[index] ?? null)) lines[index] = stored
      }
    }
    const { outdated } = this.state
    const waiting = lines.flatMap((line, index) => (line === null && outdated[index] ? [index] : []))
    this.lastStored = lines.map((line, index) => line ?? outdated[index] ?? null)
    const staleLines = [...new Set([...corrected, ...waiting])].sort((a, b) => a - b)
    await this.runs.setTranslationState(this.runId, this.lastStored, this.buildMeta(status, staleLines))
    return 'with run'
  }

  private buildMeta(status: TranslationMeta['status'], staleLines: number[]): TranslationMeta {
    const { service, sourceLang, targetLang, modelKey } = this.request
    return {
      schema: 'quillmere-translation-v1',
      service,
      sourceLang,
      targetLang,
      providerMode: service === TranslateService.OpusMT ? 'local' : 'remote',
      modelKey,
      sourceFingerprint: this.state.sourceFingerprint,
      status,
      updatedAt: this.now(),
      ...(staleLines.length > 0 && { staleLines }),
    }
  }
}
