/*
 * Draws the controls at the end of a task's card: the answer button, the error mark and the
 * buttons to stop, retry or delete. What appears is worked out at each render from the card's
 * status, its queue state and whether it has an active task; nothing is kept here. A click hands
 * the whole card to a handler from the owner, which does the work.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmTooltipContent } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { Ban, CircleAlert, RefreshCw, Square, Trash2 } from 'lucide-react'
import { cancelActionsOf, type LinkTaskCancelAction, retryLabelOf } from '../task/rules'
import { isUnexplained } from '../task/task-info'
import type { TaskCardData } from './shown-tasks'

const { linkTranscription: TEXTS } = I18nKey

export interface TaskCardHandlers {
  onOpen(card: TaskCardData): unknown
  onAnswer(card: TaskCardData): unknown
  onRetry(card: TaskCardData): unknown
  onCancel(card: TaskCardData, type: LinkTaskCancelAction['type']): unknown
  onDelete(card: TaskCardData): unknown
}

function ErrorMark({ card }: { card: TaskCardData }) {
  const t = useI18n()
  const { status, error } = card.info
  // The translated message comes first, unless the error counts as unexplained; then the first
  // line of the details stands in, so details of `disk full` followed by a stack show as `disk
  // full`. With neither, or with an empty first line, no mark is drawn.
  const summary = error.message && !isUnexplained(error) ? t(error.message) : error.details?.split('\n')[0]
  if (status !== Status.Error || !summary) return null
  return (
    <QmTooltipContent tooltip={summary}>
      <span role="img" aria-label={summary} className="grid size-7 place-items-center text-destructive">
        <CircleAlert size={16} />
      </span>
    </QmTooltipContent>
  )
}

interface CardActionsProps extends Omit<TaskCardHandlers, 'onOpen'> {
  card: TaskCardData
  /** The element with the link's title. */
  titleId: string
}

export function CardActions({ card, titleId, ...handlers }: CardActionsProps) {
  const { activeTask, info } = card
  const { status, error, downloadedFilePath } = info
  // A stored card has no active task and thus no queue state, so it can wait for the user too, and
  // `onAnswer` must cope with `activeTask` being null.
  const isWaitingForUser =
    !activeTask?.queueState && (status === Status.PrepareDownload || status === Status.PrepareTranscription)
  const cancelActions = activeTask ? cancelActionsOf(activeTask) : []
  // A task with an ended status may be in transcription again; it then does not count as ended
  // and, while active, gets no delete button.
  const hasEnded = [Status.Completed, Status.Cancelled, Status.Error].includes(status) && !info.isRetranscribing
  const button = { size: 'icon', variant: 'ghost', className: 'rounded-full', 'aria-describedby': titleId } as const
  // `relative` lifts the buttons above the layer of the title button, which covers the whole card
  // in `TaskCard`; without it a click here would open the link.
  return (
    <div className="relative flex shrink-0 items-center gap-1">
      {isWaitingForUser && (
        <QmButton
          size="sm"
          variant="outline"
          label={status === Status.PrepareDownload ? TEXTS.needsInput.selectDownloadFormat : TEXTS.startTranscription}
          aria-describedby={titleId}
          onClick={() => handlers.onAnswer(card)}
        />
      )}
      <ErrorMark card={card} />
      {cancelActions.map(({ type, labelKey }) => (
        <QmTooltipButton
          key={type}
          {...button}
          tooltip={labelKey}
          leftSection={type === 'cancelTask' ? <Ban size={16} /> : <Square size={14} />}
          onClick={() => void handlers.onCancel(card, type)}
        />
      ))}
      {status === Status.Error && (
        <QmTooltipButton
          {...button}
          tooltip={retryLabelOf({ status, errorStage: error.stage, hasDownloadedFile: downloadedFilePath !== '' })}
          leftSection={<RefreshCw size={16} />}
          onClick={() => void handlers.onRetry(card)}
        />
      )}
      {(!activeTask || hasEnded) && (
        <QmTooltipButton
          {...button}
          tooltip={TEXTS.delete}
          leftSection={<Trash2 size={16} />}
          onClick={() => void handlers.onDelete(card)}
        />
      )}
    </div>
  )
}
