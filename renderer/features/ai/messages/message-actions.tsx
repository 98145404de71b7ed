/*
 * Draws the small buttons of a message and calls the matching handler of the caller. One local
 * helper builds them, so they share their look and labels.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { Copy, type LucideIcon, Pencil, RotateCcw, Trash2 } from 'lucide-react'

/**
 * A constant cannot be named delete, which is a reserved word.
 */
const { copy, edit, refresh, delete: remove } = I18nKey.global.actions

/** Of the message, as much as tells it from the others. */
const EXCERPT_LENGTH = 80

interface MessageActionsProps {
  content: string
  onCopy: () => unknown
  /** Only a question can be edited. */
  onEdit?: () => unknown
  onRetry: () => unknown
  onDelete: () => unknown
}

/** They show when the pointer or the keyboard comes to their message. */
export function MessageActions({ content, onCopy, onEdit, onRetry, onDelete }: MessageActionsProps) {
  const t = useI18n()
  // The tooltip is a translation key and also gives the button its accessible name.
  const button = (tooltip: string, Icon: LucideIcon, onClick: () => unknown, name: string) => (
    <QmTooltipButton
      size="mini-icon"
      variant="ghost"
      side="bottom"
      tooltip={tooltip}
      aria-label={t(tooltip)}
      aria-description={content.slice(0, EXCERPT_LENGTH)}
      leftSection={<Icon size={13} />}
      className="text-muted-foreground"
      data-testid={`ai-chat-message-${name}-button`}
      onClick={onClick}
    />
  )
  // Opacity hides the buttons but leaves them in the tab order, so the keyboard can reach them and
  // thereby show them. The hover rule needs an ancestor with the group class, which MessageFrame
  // puts on its article.
  return (
    <div className="qm-motion-highlight flex gap-0.5 opacity-0 focus-within:opacity-100 group-hover:opacity-100">
      {button(copy, Copy, onCopy, 'copy')}
      {onEdit && button(edit, Pencil, onEdit, 'edit')}
      {button(refresh, RotateCcw, onRetry, 'refresh')}
      {button(remove, Trash2, onDelete, 'remove')}
    </div>
  )
}
