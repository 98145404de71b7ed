import { cn as merge } from 'tailwind-variants'

/** Joins class names; of two utility classes that set the same property, the later one stays. */
export const cn = (...classes: Parameters<typeof merge>): string => merge(...classes) ?? ''
