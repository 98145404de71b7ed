/*
 * Draws a pulsing, rounded block that sets no size of its own.
 */
import { cn } from '@renderer/utils/cn'
import type { ComponentProps } from 'react'

export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('animate-pulse rounded-md bg-primary/10', className)} {...props} />
}
