/*
 * Draws a link's state as a coloured pill. The label and tone come from the status rules, and the
 * place in the queue, if there is one, is appended after a dot.
 */
import { Badge } from '@renderer/components/display/badge'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { LinkQueueState } from '@shared/link/task'
import type { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { formatQueuePositionText } from './formats'
import { getLinkTaskPrimaryStatusLabelKey, TONE_BADGE_CLASSES, toneOf } from './status'
import type { ShownError } from './task-info'

interface StatusBadgeProps {
  status: Status
  /**
   * Overrides the tone of the status with "info", and shows a spinner unless the task has a queue
   * state: one that waits in line does not spin.
   */
  isProcessing: boolean
  skipTranscription?: boolean
  queueState?: LinkQueueState | undefined
  error?: ShownError
}

export function StatusBadge({ status, isProcessing, skipTranscription, queueState, error }: StatusBadgeProps) {
  const t = useI18n()
  const label = t(getLinkTaskPrimaryStatusLabelKey({ status, skipTranscription, queueState, error }))
  // Empty without a queue state, and then the label stands alone.
  const place = formatQueuePositionText(queueState, t)
  return (
    <Badge
      variant="transparent"
      shape="pill"
      className={TONE_BADGE_CLASSES[isProcessing ? 'info' : toneOf({ status, error })]}
    >
      {isProcessing && !queueState && <LoadingSpinner size={12} />}
      {place ? `${label} · ${place}` : label}
    </Badge>
  )
}
