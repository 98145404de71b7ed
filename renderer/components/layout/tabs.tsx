/*
 * Styles the Base UI tabs for both directions. The direction is set once on the root; the list
 * reads it from a data attribute, and each tab gets it from the library when its class is worked
 * out.
 */
import { Tabs as Primitive } from '@base-ui/react/tabs'
import { cn } from '@renderer/utils/cn'
import type { Styled } from '../styled'

export const Tabs = Primitive.Root

/** A row of underlined tabs; under `<Tabs orientation="vertical">` a side bar of rows. */
export function TabsList({ className, ...props }: Styled<Primitive.List.Props>) {
  // With `activateOnFocus`, moving along the tabs by arrow key also switches the panel.
  return (
    <Primitive.List
      activateOnFocus
      className={cn(
        'flex data-[orientation=vertical]:flex-col data-[orientation=horizontal]:gap-5 data-[orientation=vertical]:gap-0.5 data-[orientation=horizontal]:border-b',
        className,
      )}
      {...props}
    />
  )
}

/**
 * The keys `horizontal` and `vertical` must match the library's orientation values, as they are
 * looked up by them. The negative margin lays a tab's underline over the list's bottom border.
 */
const TAB = {
  base: 'qm-motion-highlight flex min-w-0 select-none items-center gap-2 text-left font-medium text-muted-foreground text-sm hover:text-foreground data-disabled:pointer-events-none data-active:text-foreground data-disabled:opacity-50',
  horizontal: '-mb-px h-9 whitespace-nowrap border-transparent border-b-2 data-active:border-primary',
  vertical:
    'min-h-8 shrink-0 rounded-md px-2.5 py-1 -outline-offset-2 hover:bg-accent data-active:bg-primary/10 data-active:text-primary',
}

export function TabsTrigger({ className, ...props }: Styled<Primitive.Tab.Props>) {
  return <Primitive.Tab className={({ orientation }) => cn(TAB.base, TAB[orientation], className)} {...props} />
}

export function TabsContent({ className, ...props }: Styled<Primitive.Panel.Props>) {
  return <Primitive.Panel className={cn('-outline-offset-2 min-w-0', className)} {...props} />
}
