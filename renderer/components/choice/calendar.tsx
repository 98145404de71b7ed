/*
 * Dresses the react-day-picker calendar in the app's button and colour classes, and leaves its
 * behaviour to the props that are passed through.
 */
import { cn } from '@renderer/utils/cn'
import { DayPicker, type DayPickerProps } from 'react-day-picker'
import { buttonVariants } from '../button/button-variants'

/**
 * Both month arrows share this look. `nav` is `contents` and makes no box, so they are placed
 * against the calendar's own `relative` root.
 */
const NAVIGATION = buttonVariants({
  variant: 'outline',
  size: 'icon',
  className: 'absolute top-3 bg-transparent opacity-50 hover:opacity-100 focus-visible:opacity-100',
})

/** The classes of a day's state go on its cell; `*:` reaches the button inside. */
const LOOKS = {
  months: 'flex flex-col gap-4 xs:flex-row',
  month_caption: 'mb-2 flex h-7 items-center justify-center font-medium text-sm',
  nav: 'contents',
  button_previous: cn(NAVIGATION, 'left-4'),
  button_next: cn(NAVIGATION, 'right-4'),
  chevron: 'size-3.5 fill-current',
  month_grid: 'border-separate border-spacing-x-0 border-spacing-y-2',
  weekday: 'w-8 font-normal text-[0.8rem] text-muted-foreground',
  day: 'p-0 text-center aria-selected:bg-accent',
  day_button: buttonVariants({ variant: 'ghost', className: 'size-8 p-0 font-normal tabular-nums' }),
  selected: '*:bg-primary! *:text-primary-foreground!',
  today: '*:bg-accent *:font-semibold',
  outside: 'text-muted-foreground aria-selected:opacity-30',
  disabled: 'text-muted-foreground',
  range_start: 'rounded-l-md',
  range_middle: '[&>button]:bg-transparent! [&>button]:text-foreground!',
  range_end: 'rounded-r-md',
  hidden: 'invisible',
}

/** Heavy: load it with `lazy`. */
export function Calendar({ className, classNames, ...props }: DayPickerProps) {
  // In a range the days touch, so just the ends of a week's row are rounded and the band looks
  // unbroken. In other modes each day is rounded by itself.
  const corners = props.mode === 'range' ? 'first:rounded-l-md last:rounded-r-md' : 'rounded-md'
  // A caller's `classNames` replace whole entries: a given `day` drops the corners too.
  return (
    <DayPicker
      showOutsideDays
      className={cn('relative w-fit p-3', className)}
      classNames={{ ...LOOKS, day: cn(LOOKS.day, corners), ...classNames }}
      {...props}
    />
  )
}
