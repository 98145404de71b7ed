/*
 * Lays a strip over the media frame that tells what a running task is doing and how far it is. A
 * hook turns the task into a label, a percentage and a footnote, and the component draws whichever
 * of them exist. Download and transcription have separate progress data, and the hook picks the
 * one that fits the current step.
 */
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { Progress } from '@renderer/components/display/progress'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import {
  describeTransfer,
  downloadPercentageOf,
  formatProgressValue,
  formatQueuePositionText,
  getDownloadProgressLabelKey,
} from '../task/formats'
import { getLinkTaskPrimaryStatusLabelKey, getRecognitionStatusLabelKey } from '../task/status'

const { linkTranscription: TEXTS } = I18nKey

function useProgressOf(task: LinkTranscriptionTask) {
  const t = useI18n()
  const maxRetryAttempts = useDownloadConfigStore((store) => store.maxRetryAttempts)
  const { status, queueState, retryAttempts, downloadProgress, transcriptionProgress } = task
  // A retranscription is tracked apart from the status, so it has to be checked by itself; the
  // status need not say Transcribing meanwhile.
  const isRetranscribing = task.retranscriptionState?.status === 'running'
  const isTranscribing = isRetranscribing || status === Status.Transcribing
  // With 0 attempts this is false and gets filtered out of the footnote. On the second attempt
  // with a limit of 5, the text receives current 2 and max 5. The limit comes from the current
  // settings, not from the task.
  const retryNote =
    retryAttempts > 0 && t(TEXTS.retryStatus.autoRetrying, { current: retryAttempts, max: maxRetryAttempts })

  // The order matters: a running retranscription wins over everything, and a place in the queue
  // wins over the status. A queued task with the status Downloading therefore shows its queue
  // position and not a download text.
  function label() {
    if (isRetranscribing) return t(TEXTS.retranscription.running)
    if (queueState) return `${t(getLinkTaskPrimaryStatusLabelKey(task))} · ${formatQueuePositionText(queueState, t)}`
    if (status === Status.Recognizing) return t(getRecognitionStatusLabelKey(task))
    if (status === Status.Downloading) return t(getDownloadProgressLabelKey(downloadProgress?.progressType))
    return t(TEXTS.status.processing)
  }

  // The footnote is about the download, so it stays empty while transcribing. Filtering before
  // joining avoids a stray separator: with no retry note, the transfer text stands alone.
  return {
    label: label(),
    percentage: isTranscribing
      ? formatProgressValue(transcriptionProgress?.percentage)
      : downloadPercentageOf(downloadProgress),
    footnote: isTranscribing ? '' : [retryNote, describeTransfer(downloadProgress)].filter(Boolean).join(' · '),
  }
}

/**
 * A percentage of null means unknown and hides both the number and the bar, leaving the spinner
 * and label. The checks compare with null because 0 is a real value and has to be shown as 0%.
 */
export function ProgressOverlay({ task }: { task: LinkTranscriptionTask }) {
  const { label, percentage, footnote } = useProgressOf(task)
  return (
    <div className="absolute inset-x-0 bottom-0 space-y-2 bg-black/70 p-4 text-sm text-white" role="status">
      <div className="flex items-center gap-2">
        <LoadingSpinner size={16} className="shrink-0" />
        <span className="min-w-0 flex-1">{label}</span>
        {percentage !== null && <span className="font-semibold text-xl tabular-nums">{percentage}%</span>}
      </div>
      {footnote && <p className="text-white/80 text-xs tabular-nums">{footnote}</p>}
      {percentage !== null && <Progress value={percentage} aria-label={label} className="bg-white/25" />}
    </div>
  )
}
