import { I18nKey } from '@shared/i18n/keys'
import type { LightMedia, RunHistory } from '@shared/types/records'
import type { StatusLook } from './status-icon'

const { status, progress: progressTexts, info } = I18nKey.transcription

export function hasTranscription({ currentRunHistory: run, ...note }: LightMedia): boolean {
  const speakers = run?.speakerDiarizationResult ?? note.currentRunHistorySpeakerDiarizationResult
  return Boolean(run?.editTranscripts?.length || run?.transcripts.length || note.summary.trim() || speakers)
}

/** `progress` is known from a run's start until its result is stored, and stays at 100 while that happens. */
export function resolveRunStatus(note: LightMedia, task: { progress?: number; isWaiting: boolean }): StatusLook {
  const run = note.currentRunHistory
  const { progress } = task
  if (progress !== undefined && progress !== 100) {
    return { tone: 'accent', shimmer: true, tooltip: progressTexts.transcribing, progress }
  }
  if (task.isWaiting) return { tone: 'warning', tooltip: info.taskWaiting }
  if (run?.isFailed) return { tone: 'error', tooltip: status.error }
  if (run && !run.isFinished && progress === undefined) return { tone: 'muted', tooltip: status.stopped }
  return { tone: 'muted', tooltip: run || hasTranscription(note) ? status.completed : status.idle }
}

/** What is to say about a stored translation: nothing when it is whole and current, or has no text at all. */
export function resolvePersistedTranslationIndicator(
  run: RunHistory,
): { kind: 'stale' | 'partial'; progress: number } | null {
  const lines = run.translation ?? []
  const translated = lines.filter((line) => line?.trim()).length
  if (translated === 0) return null
  const total = Math.max(lines.length, run.transcripts.length, run.editTranscripts?.length ?? 0)
  const progress = Math.max(1, Math.round((translated / total) * 100))
  const state = run.translationMeta?.status
  if (state === 'stale') return { kind: 'stale', progress }
  const wasInterrupted = state === 'partial' || state === 'canceled' || state === 'failed'
  return wasInterrupted && translated < total ? { kind: 'partial', progress } : null
}
