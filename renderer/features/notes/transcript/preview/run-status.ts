/*
 * Turns the state of a run into what the preview can say about it: a label key for its stage, the
 * copy for a queued run, a status word, and an earlier transcript to fall back on. Everything here
 * is computed from the arguments, with no store access, so callers may use it in render and in
 * store selectors.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { TranscriptionStage } from '@shared/types/enums'
import { displayedSegments, type HeldUpRuns, type Media, type RunHistory } from '@shared/types/records'

const { progress, info } = I18nKey.transcription

/**
 * The Record type demands a label for every stage, so a new enum member fails type checking until
 * it is given one. Two audio stages share one label on purpose of wording only; they remain
 * separate stages.
 */
const STAGE_LABELS: Record<TranscriptionStage, string> = {
  [TranscriptionStage.Preparing]: progress.preparing,
  [TranscriptionStage.VocalSeparating]: progress.vocalSeparating,
  [TranscriptionStage.AudioPreprocessing]: progress.audioPreprocessing,
  [TranscriptionStage.AudioProcessing]: progress.audioPreprocessing,
  [TranscriptionStage.ModelLoading]: progress.loading,
  [TranscriptionStage.VadAnalyzing]: progress.vadAnalyzing,
  [TranscriptionStage.Transcribing]: progress.transcribing,
}

export function getStageLabelKey(stage?: TranscriptionStage | null, isWaiting = false): string {
  // Waiting outranks the stage, and a null or missing stage reads as preparing.
  return isWaiting ? progress.waiting : STAGE_LABELS[stage ?? TranscriptionStage.Preparing]
}

export interface WaitingCopy {
  title: string
  description: string
  settingHint?: string
}

export function buildTranscriptionWaitingCopy(
  t: Translate,
  limit?: number | null,
  position?: number | null,
  waitsFor?: HeldUpRuns[number],
): WaitingCopy {
  // A named cause replaces the queue numbers entirely, and no settingHint is returned, so the
  // indicator leaves out its third line.
  if (waitsFor) {
    const { title, hint } = I18nKey.task.waitsFor[waitsFor]
    return { title: t(title), description: t(hint) }
  }
  // Missing, zero or negative values are raised to 1: a limit of 3 with position 0 reads as max 3,
  // position 1.
  const numbers = { max: Math.max(1, limit ?? 1), position: Math.max(1, position ?? 1) }
  return {
    title: t(progress.waiting),
    description: t(info.waitingConcurrencyReached, numbers),
    settingHint: t(info.waitingSettingHint),
  }
}

export type RunHistoryStatusType = 'failed' | 'finished' | 'running' | 'waiting' | 'unfinished'

export function resolveRunHistoryStatusType(
  run: Pick<RunHistory, 'id' | 'isFailed' | 'isFinished'>,
  runningTasksId: readonly number[],
  waitingTasksId: readonly number[],
): RunHistoryStatusType {
  // The outcome stored on the run is asked before the task lists, so a failed run stays failed
  // even if its id is still listed. An id in both lists counts as running, and one in neither as
  // unfinished.
  if (run.isFailed) return 'failed'
  if (run.isFinished) return 'finished'
  if (runningTasksId.includes(run.id)) return 'running'
  return waitingTasksId.includes(run.id) ? 'waiting' : 'unfinished'
}

/** For a run that broke off: the newest whole transcript of its note or, where there is none, half of an older one. */
export function findEarlierTranscript(media?: Media | null): RunHistory | undefined {
  const { runHistory = [], currentRunHistory } = media ?? {}
  const others = runHistory.filter((run) => run.id !== currentRunHistory?.id && displayedSegments(run).length > 0)
  // find takes the first match, so "newest" rests on runHistory being ordered newest first. The
  // fallback accepts only smaller ids: with current run 7 and unfinished runs 9 and 5, it picks 5.
  return others.find(({ isFinished }) => isFinished) ?? others.find(({ id }) => id < (currentRunHistory?.id ?? 0))
}
