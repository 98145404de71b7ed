/*
 * Shows a control's error as an alert of at most six lines; a plain string is repeated in full as
 * the tooltip, while other content has one only if it is passed in.
 */
import { cn } from '@renderer/utils/cn'
import type { ReactNode } from 'react'
import { QmTooltipContent } from '../overlay/qm-tooltip'

interface ControlErrorTextProps {
  error?: ReactNode
  tooltip?: ReactNode
  className?: string
  id?: string
}

export function ControlErrorText({ error, tooltip, className, id }: ControlErrorTextProps) {
  if (!error) return null
  return (
    <QmTooltipContent tooltip={tooltip ?? (typeof error === 'string' ? error : undefined)}>
      <div
        id={id}
        role="alert"
        className={cn('wrap-anywhere mt-1 line-clamp-6 max-w-full text-destructive text-xs', className)}
      >
        {error}
      </div>
    </QmTooltipContent>
  )
}
