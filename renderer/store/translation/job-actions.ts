import { isJobUnderWay, type ManualTranslationJobSnapshot } from '@shared/translation/jobs'
import { without } from '../without'

/** A job of the main process, with what this window knows of it. */
export interface TranslationJobView extends ManualTranslationJobSnapshot {
  /** Milliseconds since the epoch. */
  startedAt: number
  completedAt?: number
  /** Whether the user has seen that it failed. */
  acknowledged: boolean
}

export interface TranslationJobs {
  activeJobs: Record<string, TranslationJobView>
  /** The latest job of each media. */
  jobIdByMediaId: Record<number, string>
  activeTestJobId: string | null
}

export const noJobs: TranslationJobs = { activeJobs: {}, jobIdByMediaId: {}, activeTestJobId: null }

export function jobActions(set: (change: Partial<TranslationJobs>) => void, get: () => TranslationJobs) {
  const endedJobIds = new Set<string>()

  function clearJob(jobId: string): void {
    const { activeJobs, jobIdByMediaId, activeTestJobId } = get()
    const { mediaId } = activeJobs[jobId] ?? {}
    const isLatest = mediaId !== undefined && jobIdByMediaId[mediaId] === jobId
    set({
      activeJobs: without(activeJobs, jobId),
      ...(isLatest && { jobIdByMediaId: without(jobIdByMediaId, mediaId) }),
      ...(activeTestJobId === jobId && { activeTestJobId: null }),
    })
  }

  return {
    clearJob,

    /** News may arrive out of order, as an event and as an answer: a job that has ended stays ended. */
    applyManualJobUpdate(job: ManualTranslationJobSnapshot): void {
      const { activeJobs, jobIdByMediaId } = get()
      const earlier = activeJobs[job.id]
      if (!isJobUnderWay(job)) endedJobIds.add(job.id)
      else if (endedJobIds.has(job.id)) return
      const view: TranslationJobView = {
        ...earlier,
        ...job,
        startedAt: earlier?.startedAt ?? Date.now(),
        completedAt: isJobUnderWay(job) ? earlier?.completedAt : Date.now(),
        acknowledged: job.status !== 'failed' && (earlier?.acknowledged ?? false),
      }
      set({
        activeJobs: { ...activeJobs, [job.id]: view },
        ...(job.mediaId !== undefined && { jobIdByMediaId: { ...jobIdByMediaId, [job.mediaId]: job.id } }),
        ...(job.scope === 'test' && { activeTestJobId: job.id }),
      })
    },

    acknowledgeJob(jobId: string): void {
      const { activeJobs } = get()
      const job = activeJobs[jobId]
      if (job?.status === 'failed') set({ activeJobs: { ...activeJobs, [jobId]: { ...job, acknowledged: true } } })
    },

    clearTestJob(): void {
      const { activeTestJobId } = get()
      if (activeTestJobId) clearJob(activeTestJobId)
    },
  }
}
