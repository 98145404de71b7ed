/*
 * Maps a task's state to the words and colours it is shown with. Tone and primary label both ask
 * isHeldUp before they look at the status, so the two agree for a task that is held up. The rest
 * tells how far recognition has come, so that a link with its metadata can be described before its
 * formats are known.
 */
import { I18nKey } from '@shared/i18n/keys'
import { isHeldUp, type LinkQueueState, type LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import type { ShownError } from './task-info'

const { status: STATUS_TEXTS, progress } = I18nKey.linkTranscription

export type StatusTone = 'info' | 'warning' | 'success' | 'primary' | 'neutral' | 'destructive'

/**
 * Typed as a Record over Status, so a new status does not compile until it has a tone here.
 */
export const STATUS_TONE_MAP: Record<Status, StatusTone> = {
  [Status.Recognizing]: 'info',
  [Status.PrepareDownload]: 'warning',
  [Status.Downloading]: 'info',
  [Status.PrepareTranscription]: 'warning',
  [Status.Transcribing]: 'primary',
  [Status.Completed]: 'success',
  [Status.Cancelled]: 'neutral',
  [Status.Error]: 'destructive',
}

export const TONE_BADGE_CLASSES: Record<StatusTone, string> = {
  info: 'bg-info/10 text-info',
  warning: 'bg-warning/10 text-warning',
  success: 'bg-success/10 text-success',
  primary: 'bg-primary/10 text-primary',
  neutral: 'bg-muted text-muted-foreground',
  destructive: 'bg-destructive/10 text-destructive',
}

export const getLinkTaskStatusLabelKey = (status: Status): string => STATUS_TEXTS[status]

interface ShownState {
  status: Status
  skipTranscription?: boolean | undefined
  queueState?: LinkQueueState | undefined
  error?: ShownError | undefined
}

/** What goes on by itself has not failed for good. */
export const toneOf = ({ status, error }: Pick<ShownState, 'status' | 'error'>): StatusTone =>
  isHeldUp({ status, error }) ? 'warning' : STATUS_TONE_MAP[status]

/** A place in a queue says more than the status behind it. */
export function getLinkTaskPrimaryStatusLabelKey({ status, skipTranscription, queueState, error }: ShownState): string {
  // Must precede the queue check: a task that is both held up and queued is labelled as held up.
  if (isHeldUp({ status, error })) return STATUS_TEXTS.heldUp
  if (queueState) {
    return queueState.stage === 'download' ? STATUS_TEXTS.downloadQueued : STATUS_TEXTS.transcriptionQueued
  }
  // Completed without a transcript by choice gets its own words. In other states skipTranscription
  // changes nothing.
  if (status === Status.Completed && skipTranscription) return STATUS_TEXTS.skippedTranscription
  return getLinkTaskStatusLabelKey(status)
}

type Task = LinkTranscriptionTask | null | undefined

export function hasRecognitionMetadata(task: Task): boolean {
  // A missing task or recognition counts as unsupported. One non-empty text is enough, and a
  // duration of 0 counts as well, since its type is tested and not its truth.
  const { supported, title, thumbnail, platform, uploader, duration } = task?.recognition ?? { supported: false }
  return supported && Boolean(title || thumbnail || platform || uploader || typeof duration === 'number')
}

/** The title is there, and the list of formats is on its way. */
export function isRecognizingWithMetadataReady(task: Task): boolean {
  // The status test also proves that the task exists, so the later reads need no optional
  // chaining.
  return task?.status === Status.Recognizing && task.formatWarmupStatus === 'loading' && hasRecognitionMetadata(task)
}

export function getRecognitionStatusLabelKey(task: Task): string {
  return isRecognizingWithMetadataReady(task) ? progress.recognizingMetadataReadyDescription : progress.recognizing
}
