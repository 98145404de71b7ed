import { cn } from '@renderer/utils/cn'
import { Info } from 'lucide-react'
import type { ComponentProps } from 'react'

/** One line of warning or error that belongs to no control's own error line. */
export function FormNotice({ isError, className, children, ...props }: ComponentProps<'p'> & { isError?: boolean }) {
  return (
    <p
      role={isError ? 'alert' : 'status'}
      className={cn('flex gap-1.5 text-xs', isError ? 'text-destructive' : 'text-warning', className)}
      {...props}
    >
      <Info size={12} className="mt-0.5" />
      <span>{children}</span>
    </p>
  )
}
