/*
 * Draws a centred column for a place that has nothing to show: a title, with an optional icon in a
 * round badge above it and an optional description and outlined button below.
 */
import { cn } from '@renderer/utils/cn'
import type { ReactNode } from 'react'
import { QmButton } from '../button/qm-button'

/** The texts arrive translated. */
interface DialogEmptyStateProps {
  icon?: ReactNode
  title: ReactNode
  description?: ReactNode
  /**
   * The button needs both this text and `onAction`. With only one of them no button is drawn, so a
   * purely informative state can leave both out.
   */
  actionLabel?: string
  onAction?: () => unknown
  className?: string
}

export function DialogEmptyState(props: DialogEmptyStateProps) {
  const { icon, title, description, actionLabel, onAction, className } = props
  return (
    <div className={cn('flex flex-col items-center justify-center gap-4 px-6 py-10 text-center', className)}>
      {icon && (
        <div className="grid size-16 shrink-0 place-items-center rounded-full bg-muted text-muted-foreground">
          {icon}
        </div>
      )}
      <div className="space-y-1">
        <p className="font-semibold text-base">{title}</p>
        {description && (
          <p className="max-w-md text-balance text-muted-foreground text-sm leading-relaxed">{description}</p>
        )}
      </div>
      {actionLabel && onAction && (
        <QmButton variant="outline" size="sm" onClick={onAction}>
          {actionLabel}
        </QmButton>
      )}
    </div>
  )
}
