import { cn } from '@renderer/utils/cn'

/** A known service gets its capital; a site is written as its address is. */
export function PlatformName({ platform, className }: { platform: string; className?: string }) {
  const isAddress = platform.includes('.')
  return <span className={cn('truncate text-muted-foreground', !isAddress && 'capitalize', className)}>{platform}</span>
}
