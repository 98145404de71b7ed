/*
 * Draws one row of the overview: picture, title, status line, progress and actions. The details
 * come from the card's merged `info`, while queue position and progress need the active task and
 * are missing for a stored one. The card as a whole is the click target for `onOpen`; the other
 * handlers go on to `CardActions`. A memo test at the end decides when a row is drawn again.
 */
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { formatDate } from '@renderer/utils/date'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { Check, CircleAlert, Clock, Download, FileText, type LucideIcon, ScanSearch, X } from 'lucide-react'
import { memo, useId } from 'react'
import { formatDurationInList, formatQueuePositionText } from '../task/formats'
import { PlatformName } from '../task/platform-name'
import {
  getLinkTaskPrimaryStatusLabelKey,
  isRecognizingWithMetadataReady,
  TONE_BADGE_CLASSES,
  toneOf,
} from '../task/status'
import { CardActions, type TaskCardHandlers } from './card-actions'
import { CardProgress, Thumbnail } from './card-media'
import type { TaskCardData } from './shown-tasks'

/**
 * Typed as a full record, so a status added to `Status` does not compile until it has an icon
 * here.
 */
const STATUS_ICONS: Record<Status, LucideIcon> = {
  [Status.Recognizing]: ScanSearch,
  [Status.PrepareDownload]: Clock,
  [Status.Downloading]: Download,
  [Status.PrepareTranscription]: Clock,
  [Status.Transcribing]: FileText,
  [Status.Completed]: Check,
  [Status.Cancelled]: X,
  [Status.Error]: CircleAlert,
}

/** One link in the overview. It is drawn again when its records change, which their owners never do in place. */
export const TaskCard = memo(
  function TaskCard({ card, onOpen, ...handlers }: TaskCardHandlers & { card: TaskCardData }) {
    const t = useI18n()
    // Ties the buttons of `CardActions` to this title, so that assistive technology can tell apart
    // the same button on different cards.
    const titleId = useId()
    // For an active task `info` is merged anew whenever the list changes, so its identity says
    // nothing; the memo test compares the two records it is made from. The title is compared by
    // itself because it can be the translated untitled text, which may change while both records
    // stay the same.
    const { activeTask, info } = card
    const { status, title, platform, duration, createdAt } = info
    const StatusIcon = STATUS_ICONS[status]
    const place = formatQueuePositionText(activeTask?.queueState, t)
    const label = t(getLinkTaskPrimaryStatusLabelKey({ ...info, queueState: activeTask?.queueState }))
    // The title button must not be positioned itself: its `after` layer takes its size from the
    // nearest positioned ancestor, which has to be this outer `relative` element.
    return (
      <div
        data-testid="link-card"
        className="qm-motion-highlight relative flex items-center gap-4 rounded-xl border bg-card p-3 hover:border-input"
      >
        <Thumbnail card={card} />
        <div className="min-w-0 flex-1 space-y-1.5">
          {/* It covers the whole card, so that a click anywhere opens the link. */}
          <button
            id={titleId}
            type="button"
            onClick={() => onOpen(card)}
            className="block max-w-full truncate text-left font-medium text-sm after:absolute after:inset-0"
          >
            {title}
          </button>
          <p className="flex items-center gap-2 text-muted-foreground text-xs">
            <Badge variant="transparent" shape="pill" className={TONE_BADGE_CLASSES[toneOf(info)]}>
              <StatusIcon size={12} />
              {place ? `${label} · ${place}` : label}
            </Badge>
            {isRecognizingWithMetadataReady(activeTask) && (
              <span className="size-1.5 animate-pulse rounded-full bg-info" />
            )}
            <PlatformName platform={platform} />
            {duration > 0 && <span className="tabular-nums">{formatDurationInList(duration)}</span>}
            {createdAt && <span className="hidden tabular-nums sm:inline">{formatDate(createdAt)}</span>}
          </p>
        </div>
        <CardProgress task={activeTask} />
        <CardActions card={card} titleId={titleId} {...handlers} />
      </div>
    )
  },
  ({ card: before, ...earlier }, { card, ...handlers }) =>
    before.activeTask === card.activeTask &&
    before.historyTask === card.historyTask &&
    before.info.title === card.info.title &&
    (Object.keys(handlers) as (keyof TaskCardHandlers)[]).every((name) => earlier[name] === handlers[name]),
)
