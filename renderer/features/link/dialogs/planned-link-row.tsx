/*
 * Draws one link of a list in which links are picked for transcription: a checkbox for the choice
 * and a button for the rest. It keeps no state. What is shown and chosen comes in as props, and a
 * press only calls back to the owner of the list. The memoised export compares all props but the
 * two handlers, so a row that was not redrawn goes on calling the handlers from an earlier
 * drawing.
 */
import { Checkbox } from '@renderer/components/choice/checkbox'
import { Badge } from '@renderer/components/display/badge'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { memo } from 'react'
import { getTaskDisplayTitle, resolveTaskDisplayPlatform } from '../task/display-values'
import { formatDurationInList } from '../task/formats'
import { getLinkTaskPrimaryStatusLabelKey, TONE_BADGE_CLASSES, toneOf } from '../task/status'
import { durationOf } from './link-form'

interface PlannedLinkRowProps {
  task: LinkTranscriptionTask
  /** Its parameters are the ones beside the list. */
  isShown: boolean
  isSelected: boolean
  hasCustomParams: boolean
  /**
   * Left out of the memo comparison together with `onShow`: a handler that relies on values other
   * than the four compared props would go on using old ones.
   */
  onToggle: () => void
  onShow: () => void
}

function PlannedLink({ task, isShown, isSelected, onToggle, onShow, ...props }: PlannedLinkRowProps) {
  const t = useI18n()
  const title = getTaskDisplayTitle(task)
  // A duration that is not above 0 is left out of the row, together with the dot before it.
  const duration = durationOf(task)
  const platform = resolveTaskDisplayPlatform({ recognitionPlatform: task.recognition?.platform, url: task.url })
  // The colour follows the status only while the link is chosen. An unchosen one turns neutral,
  // though its badge still names the status.
  const tone = TONE_BADGE_CLASSES[isSelected ? toneOf(task) : 'neutral']
  return (
    <li
      className={cn(
        'qm-motion-highlight flex items-start gap-2 rounded-lg p-2 hover:bg-accent',
        isShown && 'ring-1 ring-primary ring-inset hover:bg-transparent',
      )}
    >
      <Checkbox className="mt-0.5" aria-label={title} checked={isSelected} onCheckedChange={onToggle} />
      <button type="button" className="min-w-0 flex-1 space-y-1 text-left" aria-pressed={isShown} onClick={onShow}>
        <TruncatedTooltipText
          text={title}
          tooltip={title}
          className={cn('font-medium text-sm', !isSelected && 'text-muted-foreground')}
        />
        <span className="flex flex-wrap items-center gap-1.5 text-muted-foreground text-xs">
          <Badge variant="transparent" size="xs" className={tone}>
            {t(getLinkTaskPrimaryStatusLabelKey({ status: task.status, error: task.error }))}
          </Badge>
          {isSelected && props.hasCustomParams && (
            <Badge variant="pill" size="xs">
              {t(I18nKey.transcription.batchTranscribe.customParams)}
            </Badge>
          )}
          <span className="tabular-nums">
            {platform}
            {duration > 0 && ` · ${formatDurationInList(duration)}`}
          </span>
        </span>
      </button>
    </li>
  )
}

/** Drawn again when its own task or choice changes. What its handlers do stays the same. */
export const PlannedLinkRow = memo(
  PlannedLink,
  (before, now) =>
    before.task === now.task &&
    before.isShown === now.isShown &&
    before.isSelected === now.isSelected &&
    before.hasCustomParams === now.hasCustomParams,
)
