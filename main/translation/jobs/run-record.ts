import type { runHistoryAction } from '@main/library/run-history.action'
import { describeTranslation } from '@main/library/translation-meta'
import type { ManualTranslationJobRequest } from '@shared/translation/jobs'
import { hasText } from '@shared/translation/lines'
import {
  displayedSegments,
  type RunHistory,
  type TranslationLines,
  type TranslationMeta,
  textsOf,
} from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { type ManualTranslationStartState, resolveManualTranslationStartState } from './start-state'

export type RunStore = Pick<
  typeof runHistoryAction,
  'getOne' | 'setTranslationState' | 'setTranslationDraft' | 'getTranslationDraft'
>

type StoredTranslation = Pick<RunHistory, 'translation' | 'translationMeta'>

const placeOf = ({ start, stop, text }: Segment) => `${start} ${stop} ${text}`

/** What a job stores with its run, beside whatever the user changes there meanwhile. */
export class RunRecord {
  private readonly places: string[]
  /** By segment, as the lists of `state`. */
  private readonly lastStored: TranslationLines
  private placeIndexes?: Map<string, number>
  /** What waits aside may still be from a translation that was given up. */
  private isDraftOurs: boolean

  private constructor(
    private readonly run: RunHistory,
    private readonly request: ManualTranslationJobRequest,
    readonly state: ManualTranslationStartState,
    /** Another translation is complete, and stays until this one is. */
    readonly isReplacement: boolean,
    private readonly runs: RunStore,
    private readonly now: () => string,
  ) {
    this.places = displayedSegments(run).map(placeOf)
    this.lastStored = this.places.map((_, index) => run.translation?.[index] ?? null)
    this.isDraftOurs = state.mode === 'resume'
  }

  /** Reads the run, and finds what is left to do there. A line that was emptied is left out if `keepsEmptied`. */
  static async open(
    runId: number,
    request: ManualTranslationJobRequest,
    runs: RunStore,
    now: () => string,
    keepsEmptied: boolean,
  ): Promise<RunRecord> {
    const run = await runs.getOne(runId)
    const stateAfter = (earlier?: StoredTranslation) =>
      resolveManualTranslationStartState({
        sourceTexts: textsOf(run),
        existingTranslation: earlier?.translation,
        existingMeta: earlier?.translationMeta,
        nextConfig: request,
        keepsEmptied,
      })
    const ofRun = stateAfter(run)
    const isReplacement = ofRun.mode === 'restart' && Boolean(run.translation?.some(hasText))
    const state = isReplacement ? stateAfter(await runs.getTranslationDraft(runId)) : ofRun
    return new RunRecord(run, request, state, isReplacement, runs, now)
  }

  get runId(): number {
    return this.run.id
  }

  /** Whether the run's translation has come to its end before, with or without every line. */
  get isComplete(): boolean {
    return !this.isReplacement && this.run.translationMeta?.status === 'completed'
  }

  get sourceTexts(): string[] {
    return textsOf(this.run)
  }

  /**
   * Writes the lines beside their segments, wherever merges and removals have moved these. A segment that was changed
   * keeps what the user sees there. A line that the user typed meanwhile goes into `lines` and stays. Answers whether the
   * run itself has them, or they wait aside.
   */
  async store(lines: TranslationLines, status: TranslationMeta['status']): Promise<boolean> {
    const { id } = this.run
    const run = await this.runs.getOne(id)
    const stored = this.isReplacement ? await this.readDraft() : run
    const staleBefore = new Set(stored?.translationMeta?.staleLines)
    const staleLines: number[] = []
    const translation = displayedSegments(run).map((segment, at) => {
      const index = this.indexOf(segment, at)
      const line = stored?.translation?.[at] ?? null
      if (index === undefined) {
        if (line && staleBefore.has(at)) staleLines.push(at)
        return line
      }
      if (!this.isReplacement && line !== this.lastStored[index]) lines[index] = line
      const outdated = lines[index] === null ? this.state.outdated[index] : null
      if (outdated) staleLines.push(at)
      this.lastStored[index] = lines[index] ?? outdated ?? null
      return this.lastStored[index]
    })
    const meta = this.buildMeta(status, textsOf(run), staleLines)
    const waits = this.isReplacement && status !== 'completed'
    if (waits) await this.runs.setTranslationDraft(id, translation, meta)
    else await this.runs.setTranslationState(id, translation, meta)
    this.isDraftOurs = true
    return !waits
  }

  private async readDraft(): Promise<StoredTranslation | undefined> {
    return this.isDraftOurs ? this.runs.getTranslationDraft(this.run.id) : undefined
  }

  /** Which segment of the start this is. Those that are alike to the letter and the hundredth are one as good as another. */
  private indexOf(segment: Segment, at: number): number | undefined {
    const place = placeOf(segment)
    if (this.places[at] === place) return at
    this.placeIndexes ??= new Map(this.places.map((known, index) => [known, index]))
    return this.placeIndexes.get(place)
  }

  private buildMeta(status: TranslationMeta['status'], sourceTexts: string[], staleLines: number[]): TranslationMeta {
    const meta = describeTranslation(this.request, sourceTexts, status, this.now())
    return staleLines.length > 0 ? { ...meta, staleLines } : meta
  }
}
