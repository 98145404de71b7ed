/*
 * Wraps Textarea with a layout effect that measures the text and sets the height, up to a limit,
 * before the browser paints.
 */
import { Textarea } from '@renderer/components/input/textarea'
import { cn } from '@renderer/utils/cn'
import { type ComponentProps, useLayoutEffect, useRef } from 'react'

interface AutosizeTextareaProps extends ComponentProps<typeof Textarea> {
  value: string
  /** Pixels. */
  minHeight: number
  maxHeight?: number
}

/** Grows with its text, and scrolls from `maxHeight` on. */
export function AutosizeTextarea({ minHeight, maxHeight = 100_000, className, ...props }: AutosizeTextareaProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  const { value } = props
  useLayoutEffect(() => {
    if (!field.current || value === undefined) return
    const { style } = field.current
    // scrollHeight is never less than the height the field already has, so the height goes back to
    // the minimum first. Without this step the field could not shrink.
    style.height = `${minHeight}px`
    // A scrollHeight of 60 gives 62 pixels; one of 150 with a maxHeight of 100 gives 100.
    style.height = `${Math.min(field.current.scrollHeight + 2, maxHeight)}px`
  }, [value, minHeight, maxHeight])
  return (
    <Textarea dir="auto" ref={field} style={{ minHeight, maxHeight }} className={cn('text-sm', className)} {...props} />
  )
}
