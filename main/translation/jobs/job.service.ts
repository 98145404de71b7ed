import { randomUUID } from 'node:crypto'
import { stayAwakeFor } from '@main/core/awake'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { runHistoryAction } from '@main/library/run-history.action'
import { modelUse } from '@main/models/model-use'
import { isI18nKey } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import type {
  ManualTranslationJobRequest,
  ManualTranslationJobSnapshot,
  ManualTranslationJobUpdate,
} from '@shared/translation/jobs'
import { TranslateService } from '@shared/translation/services'
import { IpcMainSendType } from '@shared/types/ipc'
import { buildBatchPolicy, buildManualTranslationBatches } from './batches'
import { RunRecord, type RunStore } from './run-record'
import type { ManualTranslationStartState } from './start-state'
import { translateBatch } from './translate-batch'
import { TranslatedLines } from './translated-lines'

/** What the service works with; tests give their own. */
export interface JobDependencies {
  runHistoryAction: RunStore
  translateBatch: typeof translateBatch
  getBatchPolicy: typeof buildBatchPolicy
  dispatch: (update: ManualTranslationJobUpdate) => void
  now?: () => string
}

interface Job {
  request: ManualTranslationJobRequest
  snapshot: ManualTranslationJobSnapshot
  translated: TranslatedLines
  pendingIndexes: number[]
  /** Of notes only. */
  record?: RunRecord
  /** Whether any line has come since the start. */
  hasGrown: boolean
  cancellation: AbortController
  /** Settles when the end has been stored and told. */
  run?: Promise<void>
}

type Outcome = { status: 'completed' | 'canceled' } | { status: 'failed'; errorMessage: string }

const isLocalNote = ({ record, request }: Job) => Boolean(record) && request.service === TranslateService.OpusMT

/**
 * Translates whole transcripts, batch by batch, and stores each batch with its run. Notes that a local model
 * translates wait for each other; everything else runs side by side.
 */
export class ManualTranslationJobService {
  /** Those that wait or run, in the order of their start. */
  private readonly jobs = new Map<string, Job>()
  /** Reading a run takes a moment, in which the user may press the button again. */
  private readonly starting = new Map<number, Promise<ManualTranslationJobSnapshot>>()

  constructor(private readonly deps: JobDependencies) {}

  /** A run has one job at most: a second start answers the first one's. */
  async startNoteJob(request: ManualTranslationJobRequest): Promise<ManualTranslationJobSnapshot> {
    const { runHistoryId } = request
    if (typeof runHistoryId !== 'number') throw new Error(I18nKey.translation.errors.runMissing)
    const live = this.getJobSnapshotByRunHistory(runHistoryId) ?? this.starting.get(runHistoryId)
    if (live) return live
    const starting = this.startForRun(runHistoryId, request)
    this.starting.set(runHistoryId, starting)
    return starting.finally(() => this.starting.delete(runHistoryId))
  }

  async startTestJob(request: ManualTranslationJobRequest): Promise<ManualTranslationJobSnapshot> {
    const { sourceTexts } = request
    // The service is on trial, so that it gets any text.
    const pendingIndexes = [...sourceTexts.keys()]
    return this.begin(request, sourceTexts, {
      mode: 'restart',
      pendingIndexes,
      translation: sourceTexts.map(() => null),
    })
  }

  /** Answers once the end is stored. Nothing when the job is already over. */
  async cancelJob(id: string): Promise<ManualTranslationJobSnapshot | null> {
    const job = this.jobs.get(id)
    if (!job) return null
    job.cancellation.abort()
    if (job.run) await job.run
    else this.end(job, { status: 'canceled' }, false)
    return { ...job.snapshot }
  }

  getJobSnapshotByRunHistory(runHistoryId: number): ManualTranslationJobSnapshot | null {
    const job = [...this.jobs.values()].find(({ snapshot }) => snapshot.runHistoryId === runHistoryId)
    return job ? { ...job.snapshot } : null
  }

  /** Nothing of a mere test is kept, so nobody would miss that. */
  isTranslatingNotes(): boolean {
    return [...this.jobs.values()].some(({ record }) => record)
  }

  /** For the application's end. What has been translated is stored and can be resumed. */
  async cancelAll(): Promise<void> {
    await Promise.all([...this.jobs.keys()].reverse().map((id) => this.cancelJob(id)))
  }

  private async startForRun(runHistoryId: number, request: ManualTranslationJobRequest) {
    const record = await this.openRecord(runHistoryId, request).catch((cause) => {
      throw new Error(I18nKey.translation.errors.runMissing, { cause })
    })
    return this.begin(request, record.sourceTexts, record.state, record)
  }

  private openRecord(
    runHistoryId: number,
    request: ManualTranslationJobRequest,
    known?: Parameters<typeof RunRecord.open>[4],
  ): Promise<RunRecord> {
    const { runHistoryAction: runs, now = () => new Date().toISOString() } = this.deps
    return RunRecord.open(runHistoryId, request, runs, now, known)
  }

  private begin(
    request: ManualTranslationJobRequest,
    sourceTexts: string[],
    { mode, pendingIndexes, translation }: Pick<ManualTranslationStartState, 'mode' | 'pendingIndexes' | 'translation'>,
    record?: RunRecord,
  ): ManualTranslationJobSnapshot {
    const translated = new TranslatedLines(sourceTexts, translation)
    const snapshot: ManualTranslationJobSnapshot = {
      id: `translation_job_${randomUUID()}`,
      scope: record ? 'note' : 'test',
      status: 'running',
      progress: translated.progress,
      totalSegments: sourceTexts.length,
      completedSegments: translated.completed,
      mode,
      ...(record && { mediaId: request.mediaId, runHistoryId: request.runHistoryId }),
    }
    const cancellation = new AbortController()
    const job: Job = { request, snapshot, translated, pendingIndexes, record, hasGrown: false, cancellation }
    const mustWait = isLocalNote(job) && [...this.jobs.values()].some(isLocalNote)
    this.jobs.set(snapshot.id, job)
    stayAwakeFor(this, true)
    if (mustWait) this.announce(job, { status: 'queued' }, false)
    else this.start(job)
    return { ...job.snapshot }
  }

  private start(job: Job): void {
    this.announce(job, { status: 'running' }, false)
    job.run = this.execute(job)
  }

  /** Ends the job whatever happens, so that its run is free again and the next one gets its turn. */
  private async execute(job: Job): Promise<void> {
    // Also between two batches, when nobody translates, its model may not be deleted.
    const letModelGo = job.request.modelKey ? modelUse.keep(job.request.modelKey) : undefined
    try {
      await this.translateAll(job)
      await this.finish(job, { status: 'completed' })
    } catch (error) {
      const isCanceled = job.cancellation.signal.aborted
      const outcome: Outcome = isCanceled
        ? { status: 'canceled' }
        : { status: 'failed', errorMessage: messageFor(error) }
      await this.finish(job, outcome).catch((failure) =>
        this.end(job, { status: 'failed', errorMessage: messageFor(failure) }, false),
      )
    } finally {
      letModelGo?.()
    }
  }

  /** What got no answer is asked for once more, together with the rows that the user has changed meanwhile. */
  private async translateAll(job: Job): Promise<void> {
    const { request, record } = job
    await this.translatePending(job)
    // Once lines were stored, only the user can have emptied one.
    const known = { isReplacement: record?.isReplacement, keepsEmptied: job.hasGrown }
    const rest = record && (await this.openRecord(record.runId, request, known))
    if (rest?.state.mode === 'resume') {
      const { pendingIndexes, translation } = rest.state
      const translated = new TranslatedLines(rest.sourceTexts, translation)
      Object.assign(job, { record: rest, translated, pendingIndexes })
      // A busy service may refuse many, for which no complete translation is given up. A few must not hold up the new one.
      const areFew = pendingIndexes.length <= rest.sourceTexts.length / 10
      await this.translatePending(job, areFew || !rest.isReplacement)
    }
    const { translated, hasGrown } = job
    // A translation that waits aside for its last lines takes its place without them, but not without most of them.
    const isInVain = record?.isReplacement
      ? translated.isMostlyOpen
      : job.pendingIndexes.length > 0 && !hasGrown && (translated.isMostlyOpen || !record?.isComplete)
    if (isInVain) throw new Error(I18nKey.translation.status.error)
    const isSameLanguage = request.sourceLang?.toLowerCase() === request.targetLang?.toLowerCase()
    if (!translated.isEcho || isSameLanguage) return
    // Else the transcript would stand there twice.
    translated.lines.fill(null)
    throw new Error(I18nKey.translation.errors.unchanged)
  }

  private async translatePending(job: Job, isRepeat = false): Promise<void> {
    const { request, translated, pendingIndexes, record, cancellation } = job
    const { sourceTexts } = translated
    const { signal } = cancellation
    const aborted = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
    aborted.catch(() => {})
    const policy = this.deps.getBatchPolicy(request.service)
    for (const batch of buildManualTranslationBatches({ sourceTexts, pendingIndexes, policy })) {
      // What comes after a cancellation is dropped, however long its translator goes on.
      const work = this.deps.translateBatch({ texts: batch.texts, request, signal, isRepeat })
      translated.merge(batch, await Promise.race([work, aborted]))
      if (!translated.hasBegun) throw new Error(I18nKey.translation.status.error)
      job.hasGrown ||= translated.hasGrown
      const isWithRun = record && translated.hasGrown ? await record.store(translated.lines, 'partial') : false
      signal.throwIfAborted()
      this.announce(job, {}, isWithRun)
    }
  }

  /** A start that brought nothing leaves the earlier translation as it was. */
  private async finish(job: Job, outcome: Outcome): Promise<void> {
    const { record, translated, hasGrown } = job
    const isWritten = outcome.status === 'completed' || hasGrown
    this.end(job, outcome, record && isWritten ? await record.store(translated.lines, outcome.status) : false)
  }

  private end(job: Job, outcome: Outcome, didPersist: boolean): void {
    this.jobs.delete(job.snapshot.id)
    stayAwakeFor(this, this.jobs.size > 0)
    this.announce(job, outcome, didPersist)
    const local = [...this.jobs.values()].filter(isLocalNote)
    if (local[0] && !local[0].run) this.start(local[0])
  }

  private announce(job: Job, change: Partial<ManualTranslationJobSnapshot>, didPersist: boolean): void {
    const { translated, snapshot, record } = job
    const hasBegun = job.run !== undefined
    job.snapshot = {
      ...snapshot,
      progress: change.status === 'completed' ? 100 : translated.progress,
      totalSegments: translated.lines.length,
      completedSegments: translated.completed,
      ...(hasBegun && !record && { resultTexts: translated.lines.map((line) => line ?? '') }),
      ...change,
    }
    this.deps.dispatch({ job: { ...job.snapshot }, didPersist })
  }
}

/** What a person reads: a translation key. Anything else is for the log. */
function messageFor(error: unknown): string {
  const message = tryGetErrorMessage(error)
  if (isI18nKey(message)) return message
  OBS_LOGGER.error({ event: 'translation.manual-job.failed', extra: { errMsg: message } })
  return isDiskFull(error) ? I18nKey.error.diskFull : I18nKey.translation.status.error
}

export const manualTranslationJobService = new ManualTranslationJobService({
  runHistoryAction,
  translateBatch,
  getBatchPolicy: buildBatchPolicy,
  dispatch: (update) => syncDispatchAction.dispatch(IpcMainSendType.TranslationManualJobUpdated, update),
})
