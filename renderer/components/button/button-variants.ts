/*
 * Holds the class names for buttons as a table of looks and sizes, and derives the types of the
 * allowed names from it. Calling `buttonVariants` joins the base classes with those of the chosen
 * `variant` and `size`, then any class name passed in.
 */
import { tv, type VariantProps } from 'tailwind-variants'

/**
 * The disabled look is given twice because a link lent the button's look cannot match `:disabled`
 * and needs `aria-disabled`. `focus-visible:z-1` lifts a focused button over its neighbours in a
 * group, so that they do not cover its outline. A call without choices gets the `default` entry of
 * both tables.
 */
export const buttonVariants = tv({
  base: 'qm-motion-highlight inline-flex shrink-0 select-none items-center justify-center gap-1 whitespace-nowrap rounded-md font-medium text-sm focus-visible:z-1 focus-visible:outline-offset-1 disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
  variants: {
    variant: {
      default: 'bg-primary text-primary-foreground shadow-xs hover:bg-primary/90',
      destructive: 'bg-destructive text-destructive-foreground hover:bg-destructive/90',
      careful:
        'border border-destructive bg-background text-destructive hover:bg-destructive hover:text-destructive-foreground',
      success: 'bg-success text-success-foreground hover:bg-success/90',
      warning: 'border border-warning/20 bg-warning/10 text-warning hover:bg-warning/20',
      info: 'bg-info text-info-foreground hover:bg-info/90',
      outline:
        'border border-input bg-background text-secondary-foreground hover:bg-accent hover:text-accent-foreground',
      outlineNoBg: 'border border-input bg-background',
      secondary: 'bg-secondary text-secondary-foreground hover:bg-secondary/80',
      ghost: 'hover:bg-accent hover:text-accent-foreground [&[aria-haspopup][aria-expanded=true]]:bg-accent',
      link: 'text-primary underline-offset-4 hover:underline',
      text: 'text-primary',
      transparent: 'text-background',
      carefulIcon: 'text-destructive hover:bg-destructive hover:text-destructive-foreground',
    },
    size: {
      default: 'h-9 px-4 py-2',
      pill: 'h-6 rounded-xl px-3 text-xs',
      xs: 'h-7 rounded-sm px-3 text-xs',
      'compact-xs': 'h-7 rounded-sm px-1 text-xs',
      sm: 'h-8 px-3 text-xs',
      md: 'h-8 rounded-sm px-5',
      lg: 'h-10 px-8',
      icon: 'size-7',
      'mini-icon': 'size-6',
      badge: 'h-6 rounded-full px-2 text-[11px]',
    },
  },
  defaultVariants: { variant: 'default', size: 'default' },
})

/**
 * Taken from the table, so a new entry there is at once an accepted name. `NonNullable` removes
 * the undefined that an optional choice allows.
 */
export type ButtonVariant = NonNullable<VariantProps<typeof buttonVariants>['variant']>
export type ButtonSize = NonNullable<VariantProps<typeof buttonVariants>['size']>
