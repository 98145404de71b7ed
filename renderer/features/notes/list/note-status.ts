import { I18nKey } from '@shared/i18n/keys'
import type { HeldUpRuns, LightMedia, ListedRun } from '@shared/types/records'
import type { StatusLook } from './status-icon'

const { status, progress: progressTexts, info } = I18nKey.transcription

export function hasTranscription({ currentRunHistory: run, summary }: LightMedia): boolean {
  return summary.trim() !== '' || typeof run?.speakerCount === 'number'
}

/** `progress` is known from a run's start until its result is stored, and stays at 100 while that happens. */
export function resolveRunStatus(
  note: LightMedia,
  task: { progress?: number; isWaiting: boolean; waitsFor?: HeldUpRuns[number] },
): StatusLook {
  const run = note.currentRunHistory
  const { progress } = task
  if (progress !== undefined && progress !== 100) {
    return { tone: 'accent', shimmer: true, tooltip: progressTexts.transcribing, progress }
  }
  const waitingText = task.waitsFor ? I18nKey.task.waitsFor[task.waitsFor].title : info.taskWaiting
  if (task.isWaiting) return { tone: 'warning', tooltip: waitingText }
  if (run?.isFailed) return { tone: 'error', tooltip: status.error }
  if (run && !run.isFinished && progress === undefined) return { tone: 'muted', tooltip: status.stopped }
  return { tone: 'muted', tooltip: run || hasTranscription(note) ? status.completed : status.idle }
}

/** What is to say about a stored translation: nothing when it is whole and current, or has no text at all. */
export function resolvePersistedTranslationIndicator({
  translation,
}: ListedRun): { kind: 'stale' | 'partial'; progress: number } | null {
  if (!translation?.progress) return null
  const { status, progress } = translation
  if (status === 'stale') return { kind: 'stale', progress }
  return status !== 'completed' && progress < 100 ? { kind: 'partial', progress } : null
}
