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

const keyOf = ({ start, stop, text }: Segment) => `${start} ${stop} ${text}`

/** What a job stores with its run, beside whatever the user changes there meanwhile. */
export class RunRecord {
  private readonly keys: string[]
  /** By segment, as the lists of `state`. */
  private readonly lastStored: TranslationLines
  private indexByKey?: Map<string, number>
  /** What waits aside may still be from a translation that was given up. */
  private isDraftOurs: boolean

  private constructor(
    private readonly run: RunHistory,
    private readonly request: ManualTranslationJobRequest,
    readonly state: ManualTranslationStartState,
    /** Another translation is complete, and stays until this one is. */
    readonly isReplacement: boolean,
    /** What the job goes on from. */
    earlier: StoredTranslation | undefined,
    private readonly runs: RunStore,
    private readonly now: () => string,
  ) {
    this.isDraftOurs = state.mode === 'resume'
    this.keys = displayedSegments(run).map(keyOf)
    this.lastStored = this.keys.map((_, index) => earlier?.translation?.[index] ?? null)
  }

  /**
   * Reads the run, and finds what is left to do there. For a second look at it, a job names what it knows from the first:
   * whether its lines wait aside, and whether one that is empty was emptied by the user, who wants it so.
   */
  static async open(
    runId: number,
    request: ManualTranslationJobRequest,
    runs: RunStore,
    now: () => string,
    known: { isReplacement?: boolean; keepsEmptied?: boolean } = {},
  ): Promise<RunRecord> {
    const run = await runs.getOne(runId)
    const stateAfter = (earlier?: StoredTranslation) =>
      resolveManualTranslationStartState({
        sourceTexts: textsOf(run),
        existingTranslation: earlier?.translation,
        existingMeta: earlier?.translationMeta,
        nextConfig: request,
        keepsEmptied: known.keepsEmptied,
      })
    const ofRun = stateAfter(run)
    const { isReplacement = ofRun.mode === 'restart' && Boolean(run.translation?.some(hasText)) } = known
    if (!isReplacement) return new RunRecord(run, request, ofRun, isReplacement, run, runs, now)
    const draft = await runs.getTranslationDraft(runId)
    const state = stateAfter(draft)
    return new RunRecord(run, request, state, isReplacement, state.mode === 'resume' ? draft : undefined, runs, now)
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
   * keeps what the user sees there. What the user has written goes into `lines` and stays. Answers whether the run itself
   * has them, or they wait aside.
   */
  async store(lines: TranslationLines, status: TranslationMeta['status']): Promise<boolean> {
    const { id } = this.run
    const run = await this.runs.getOne(id)
    const stored = this.isReplacement ? await this.readDraft(run) : run
    const { writtenLines, staleLines: staleBefore } = stored?.translationMeta ?? {}
    const isWritten = new Set(writtenLines)
    const wasStale = new Set(staleBefore)
    const staleLines: number[] = []
    const translation = displayedSegments(run).map((segment, at) => {
      const index = this.indexOf(segment, at)
      const line = stored?.translation?.[at] ?? null
      if (index === undefined) {
        if (line && wasStale.has(at)) staleLines.push(at)
        return line
      }
      if (isWritten.has(at) || line !== this.lastStored[index]) lines[index] = line
      const outdated = lines[index] === null ? this.state.outdated[index] : null
      // Where nobody knows what the user has written, a line may be outdated and stay all the same.
      if (hasText(outdated) || (hasText(line) && wasStale.has(at) && !writtenLines)) staleLines.push(at)
      this.lastStored[index] = lines[index] ?? outdated ?? null
      return this.lastStored[index]
    })
    const isNew = this.isReplacement || this.state.mode === 'restart'
    const meta: TranslationMeta = {
      ...describeTranslation(this.request, textsOf(run), status, this.now()),
      ...(staleLines.length > 0 && { staleLines }),
      writtenLines: writtenLines ?? (isNew ? [] : undefined),
    }
    const waits = this.isReplacement && status !== 'completed'
    if (waits) await this.runs.setTranslationDraft(id, translation, meta)
    else await this.runs.setTranslationState(id, translation, meta)
    this.isDraftOurs = true
    return !waits
  }

  /** Before there is a draft, it would hold what the user has written since the start. */
  private async readDraft({ id, translation, translationMeta }: RunHistory): Promise<StoredTranslation | undefined> {
    if (this.isDraftOurs) return this.runs.getTranslationDraft(id)
    if (!translationMeta || translationMeta.targetLang !== this.request.targetLang) return undefined
    const before = new Set(this.run.translation)
    const isNew = (line: string | null, at: number) =>
      !before.has(line) && (translationMeta.writtenLines?.includes(at) ?? true)
    const lines = translation?.map((line, at) => (isNew(line, at) ? line : null)) ?? []
    const writtenLines = lines.flatMap((line, at) => (hasText(line) ? [at] : []))
    return { translation: lines, translationMeta: { ...translationMeta, writtenLines, staleLines: undefined } }
  }

  /** Which segment of the start this is. Those that are alike to the letter and the hundredth are one as good as another. */
  private indexOf(segment: Segment, at: number): number | undefined {
    const key = keyOf(segment)
    if (this.keys[at] === key) return at
    this.indexByKey ??= new Map(this.keys.map((known, index) => [known, index]))
    return this.indexByKey.get(key)
  }
}
