/*
 * Spins lucide's circle icon, and other props, such as a colour, reach the icon.
 */
import { cn } from '@renderer/utils/cn'
import { LoaderCircle, type LucideProps } from 'lucide-react'

export function LoadingSpinner({ size = 20, className, ...props }: LucideProps) {
  return <LoaderCircle size={size} className={cn('animate-spin', className)} {...props} />
}
