/*
 * Draws a horizontal bar whose filled part is a full-width strip, slid left by the share still
 * missing: 30 percent gives translateX(-70%).
 */
import { Progress as Primitive } from '@base-ui/react/progress'
import { tv, type VariantProps } from 'tailwind-variants'
import type { Styled } from '../styled'

export const progressVariants = tv({
  base: 'relative w-full overflow-hidden rounded-full bg-primary/20',
  variants: { size: { xs: 'h-0.5', sm: 'h-[0.2rem]', default: 'h-1', md: 'h-1', lg: 'h-1.5' } },
  defaultVariants: { size: 'default' },
})

type ProgressProps = Omit<Styled<Primitive.Root.Props>, 'value'> &
  VariantProps<typeof progressVariants> & {
    /** In percent. */
    value?: number | null
  }

export function Progress({ value, size, className, ...props }: ProgressProps) {
  // A missing value or NaN becomes null, which Base UI treats as indeterminate, and the strip then
  // sits out of view at -100%. Numbers are held between 0 and 100, so 130 fills the bar.
  const percent = typeof value === 'number' && !Number.isNaN(value) ? Math.min(100, Math.max(0, value)) : null
  return (
    <Primitive.Root value={percent} className={progressVariants({ size, className })} {...props}>
      <div
        className="size-full rounded-full bg-primary transition-transform duration-500 ease-out"
        style={{ transform: `translateX(-${100 - (percent ?? 0)}%)` }}
      />
    </Primitive.Root>
  )
}
