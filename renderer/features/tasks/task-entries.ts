/*
 * Brings the work held in three stores, for transcription, translation and speaker diarization,
 * into one list of entries of a common shape. A separate function counts such entries by type and
 * status. Both rely on an entry being either running or queued, so translation jobs in another
 * state are left out before they get into the list.
 */
import { CONFIG } from '@renderer/config/config'
import { useSpeakerDiarizationTaskDataSelector } from '@renderer/store/speaker-diarization.store'
import { useTaskDataSelector, useTaskStore } from '@renderer/store/tasks.store'
import { type TranslationJobView, useTranslationStore } from '@renderer/store/translation.store'
import type { HeldUpRuns, RunHistory } from '@shared/types/records'
import { useMemo } from 'react'

export type TaskType = 'transcription' | 'translation' | 'speaker-diarization'
export type TaskStatus = 'running' | 'queued'

/** `taskId` is what stopping and removing take. */
export type TaskEntry = {
  /**
   * Names the entry in the list, with the type in front for a transcription: run 7 is
   * `transcription:7` here and the number 7 as `taskId`.
   */
  id: string
  status: TaskStatus
  progress: number
  mediaId: number
  /** Without this, a queued task waits for its turn. */
  waitsFor?: HeldUpRuns[number]
} & ({ type: 'transcription'; taskId: number } | { type: 'translation' | 'speaker-diarization'; taskId: string })

export type TaskCounts = Record<TaskType | 'all', Record<TaskStatus, number>>

const DEFAULT_VISIBLE_TASK_TYPES: TaskType[] = ['transcription', 'translation', 'speaker-diarization']

/**
 * Reads `CONFIG` at each call, so a value set after this module has loaded still counts.
 */
export const visibleTaskTypes = () =>
  DEFAULT_VISIBLE_TASK_TYPES.filter((type) => type !== 'speaker-diarization' || !CONFIG.isProduction)

export function buildTaskCenterCountsFromItems(items: readonly Pick<TaskEntry, 'type' | 'status'>[]): TaskCounts {
  // A new object for each type, since a shared one would add all the counts together. Two running
  // transcriptions and a queued translation give `all` 2 running and 1 queued.
  const none = () => ({ running: 0, queued: 0 })
  const counts = { all: none(), transcription: none(), translation: none(), 'speaker-diarization': none() }
  for (const { type, status } of items) {
    counts.all[status]++
    counts[type][status]++
  }
  return counts
}

const STATUS_PRIORITY = { running: 0, queued: 1 }

/**
 * A run without a reported progress starts at 0.
 */
function transcriptionEntry({ id, mediaId }: RunHistory, status: TaskStatus, progress = 0): TaskEntry {
  return { id: `transcription:${id}`, taskId: id, type: 'transcription', status, progress, mediaId }
}

/**
 * Answers a list of one or none, so that `flatMap` drops the jobs without a media and those
 * neither running nor queued.
 */
const translationEntry = ({ id, status, progress, mediaId }: TranslationJobView): TaskEntry[] =>
  mediaId !== undefined && (status === 'running' || status === 'queued')
    ? [{ id, taskId: id, type: 'translation', status, progress, mediaId }]
    : []

/** All the background work that this build shows, what runs before what waits. Those that wait keep their queue's order. */
export function useTaskEntries(): TaskEntry[] {
  const { runningTasks, waitingTasks } = useTaskDataSelector()
  const progress = useTaskStore((store) => store.runningTaskProgress)
  const heldUp = useTaskStore((store) => store.heldUpTasks)
  const { tasks: diarizations } = useSpeakerDiarizationTaskDataSelector()
  const translations = useTranslationStore((store) => store.activeJobs)
  // Sorting is stable, so entries of equal status stay in the order in which they are put together
  // here. It works on the new array that `filter` makes and leaves the stores' own lists as they
  // are.
  return useMemo(() => {
    const types = visibleTaskTypes()
    return [
      ...runningTasks.map((run) => transcriptionEntry(run, 'running', progress[run.id])),
      ...waitingTasks.map((run) => ({ ...transcriptionEntry(run, 'queued'), waitsFor: heldUp[run.id] })),
      ...Object.values(translations).flatMap(translationEntry),
      ...diarizations.map((task): TaskEntry => ({ ...task, taskId: task.id, type: 'speaker-diarization' })),
    ]
      .filter(({ type }) => types.includes(type))
      .sort((a, b) => STATUS_PRIORITY[a.status] - STATUS_PRIORITY[b.status])
  }, [runningTasks, waitingTasks, heldUp, progress, translations, diarizations])
}
