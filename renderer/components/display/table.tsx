import { cn } from '@renderer/utils/cn'
import type { ComponentProps } from 'react'

/** Each row is a fixed table of its own, so that the body can scroll under a header that stays. */
const ROWS_AS_TABLES = '[&>tr]:table [&>tr]:w-full [&>tr]:table-fixed'

export function Table({ className, ...props }: ComponentProps<'table'>) {
  return (
    <div className="relative w-full overflow-auto">
      <table className={cn('w-full caption-bottom text-sm', className)} {...props} />
    </div>
  )
}

export function TableHeader({ className, ...props }: ComponentProps<'thead'>) {
  return <thead className={cn(ROWS_AS_TABLES, '[&>tr]:hover:bg-transparent', className)} {...props} />
}

interface TableBodyProps extends ComponentProps<'tbody'> {
  scrollable?: boolean
  /** A number is pixels. */
  maxHeight?: number | string
}

export function TableBody({ scrollable = false, maxHeight, style, className, ...props }: TableBodyProps) {
  return (
    <tbody
      className={cn(
        ROWS_AS_TABLES,
        '[&>tr:last-child]:border-0',
        scrollable && 'block w-full overflow-y-auto',
        className,
      )}
      style={scrollable ? { maxHeight, ...style } : style}
      {...props}
    />
  )
}

export function TableRow({ className, ...props }: ComponentProps<'tr'>) {
  return <tr className={cn('qm-motion-highlight border-b hover:bg-muted/60', className)} {...props} />
}

/** Give a column's head and its cells the same width class. */
export function TableHead({ className, ...props }: ComponentProps<'th'>) {
  return (
    <th
      scope="col"
      className={cn(
        'wrap-break-word h-9 xs:px-3 px-2 text-left font-medium text-muted-foreground text-xs leading-tight',
        className,
      )}
      {...props}
    />
  )
}

export function TableCell({ className, ...props }: ComponentProps<'td'>) {
  return <td className={cn('xs:px-3 px-2 py-2 align-middle', className)} {...props} />
}
