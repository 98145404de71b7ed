/*
 * Renders a small inline label whose classes are put together from three independent choices:
 * colour, padding and corners. `Badge` takes these choices out of its props and passes the rest to
 * the span. `badgeVariants` is exported too, for giving the same look to another element.
 */
import type { ComponentProps } from 'react'
import { tv, type VariantProps } from 'tailwind-variants'

/**
 * The base has a transparent border, so `outline` only colours it and the badge keeps its size.
 * `pill` exists in all three groups, and each sets its own part: `variant="pill"` alone still has
 * the default padding and `rounded-md`.
 */
export const badgeVariants = tv({
  base: 'inline-flex items-center gap-1 whitespace-nowrap border border-transparent font-medium text-xs transition-colors',
  variants: {
    variant: {
      default: 'bg-primary text-primary-foreground shadow-xs hover:bg-primary/80',
      secondary: 'bg-secondary text-secondary-foreground hover:bg-secondary/80',
      destructive: 'bg-destructive text-destructive-foreground shadow-xs hover:bg-destructive/80',
      outline: 'border-border text-foreground',
      warning: 'bg-warning text-warning-foreground',
      transparent: '',
      pill: 'bg-primary/10 text-primary hover:bg-primary/20',
      recommended: 'bg-success text-success-foreground shadow-xs hover:bg-success/90',
      green: 'bg-green-100 text-green-800 dark:bg-green-900/40 dark:text-green-300',
      blue: 'bg-blue-100 text-blue-800 dark:bg-blue-900/40 dark:text-blue-300',
      amber: 'bg-amber-100 text-amber-800 dark:bg-amber-900/40 dark:text-amber-300',
      purple: 'bg-purple-100 text-purple-800 dark:bg-purple-900/40 dark:text-purple-300',
    },
    size: { default: 'px-2.5 py-0.5', xs: 'px-1 py-0', pill: 'px-3 py-1' },
    shape: { default: 'rounded-md', pill: 'rounded-full' },
  },
  defaultVariants: { variant: 'default', size: 'default', shape: 'default' },
})

export type BadgeProps = ComponentProps<'span'> & VariantProps<typeof badgeVariants>

/**
 * `className` goes through `badgeVariants`, which puts it after the chosen classes.
 */
export function Badge({ variant, size, shape, className, ...props }: BadgeProps) {
  return <span className={badgeVariants({ variant, size, shape, className })} {...props} />
}
