/*
 * Draws a text input with optional icons laid over its left and right ends, and hands the
 * remaining props to the native input.
 */
import { cn } from '@renderer/utils/cn'
import type { ComponentProps, ReactNode } from 'react'

export interface InputProps extends ComponentProps<'input'> {
  startIcon?: ReactNode
  endIcon?: ReactNode
  error?: boolean
  containerClassName?: string
}

const ICON = 'pointer-events-none absolute inset-y-0 flex items-center text-muted-foreground'

/**
 * Props are spread after aria-invalid, so a caller's own aria-invalid replaces the one derived
 * from error. className styles the input, containerClassName the box around it.
 */
export function Input({ startIcon, endIcon, error, containerClassName, className, ...props }: InputProps) {
  return (
    <div className={cn('relative w-full', containerClassName)}>
      {startIcon && <span className={cn(ICON, 'left-3')}>{startIcon}</span>}
      <input
        aria-invalid={error || undefined}
        className={cn(
          'qm-field qm-control-disabled qm-motion-highlight block h-7 w-full px-2.5 text-xs file:mr-2 file:h-full file:border-0 file:font-medium',
          Boolean(startIcon) && 'pl-8',
          Boolean(endIcon) && 'pr-8',
          className,
        )}
        {...props}
      />
      {endIcon && <span className={cn(ICON, 'right-3')}>{endIcon}</span>}
    </div>
  )
}
