import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { I18nKey } from '@shared/i18n/keys'
import { Copy, type LucideIcon, Pencil, RotateCcw, Trash2 } from 'lucide-react'

const { copy, edit, refresh, delete: remove } = I18nKey.global.actions

interface MessageActionsProps {
  onCopy: () => unknown
  /** Only a question can be edited. */
  onEdit?: () => unknown
  onRetry: () => unknown
  onDelete: () => unknown
}

/** They show when the pointer or the keyboard comes to their message. */
export function MessageActions({ onCopy, onEdit, onRetry, onDelete }: MessageActionsProps) {
  const button = (tooltip: string, Icon: LucideIcon, onClick: () => unknown, name: string) => (
    <QmTooltipButton
      size="mini-icon"
      variant="ghost"
      side="bottom"
      tooltip={tooltip}
      leftSection={<Icon size={13} />}
      className="text-muted-foreground"
      data-testid={`ai-chat-message-${name}-button`}
      onClick={onClick}
    />
  )
  return (
    <div className="qm-motion-highlight flex gap-0.5 opacity-0 focus-within:opacity-100 group-hover:opacity-100">
      {button(copy, Copy, onCopy, 'copy')}
      {onEdit && button(edit, Pencil, onEdit, 'edit')}
      {button(refresh, RotateCcw, onRetry, 'refresh')}
      {button(remove, Trash2, onDelete, 'remove')}
    </div>
  )
}
