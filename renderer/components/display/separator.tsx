/*
 * Draws a one-pixel line across the full width, or down the stretched height when `orientation` is
 * `vertical`.
 */
import { Separator as Primitive } from '@base-ui/react/separator'
import { cn } from '@renderer/utils/cn'
import type { Styled } from '../styled'

export function Separator({ className, ...props }: Styled<Primitive.Props>) {
  const shape = props.orientation === 'vertical' ? 'w-px self-stretch' : 'h-px w-full'
  return <Primitive className={cn('shrink-0 bg-border', shape, className)} {...props} />
}
