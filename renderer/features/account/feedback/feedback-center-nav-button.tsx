/*
 * Draws an icon button with a red dot for unread feedback and a spoken label that can include the
 * number.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { MessageSquare } from 'lucide-react'

/**
 * These are translation keys: the tooltip is given the key itself, while the label is translated
 * here.
 */
const { title, unreadSummary } = I18nKey.feedbackCenter

interface FeedbackCenterNavButtonProps {
  hasUnread?: boolean
  unreadCount?: number
  onClick: () => unknown
  className?: string
}

/**
 * The dot needs only hasUnread, the number in the label needs both. With hasUnread true and a
 * count of 0 the dot shows, but the label stays the plain title.
 */
export function FeedbackCenterNavButton(props: FeedbackCenterNavButtonProps) {
  const { hasUnread = false, unreadCount = 0, onClick, className } = props
  const t = useI18n()
  return (
    <QmTooltipButton
      size="icon"
      variant="ghost"
      side="right"
      tooltip={title}
      aria-label={hasUnread && unreadCount > 0 ? t(unreadSummary, { count: unreadCount }) : t(title)}
      className={cn('relative', className)}
      leftSection={<MessageSquare size={20} />}
      onClick={onClick}
    >
      {hasUnread && <span className="absolute top-2 right-2 size-2 rounded-full bg-destructive" />}
    </QmTooltipButton>
  )
}
