/*
 * Dresses the Base UI accordion in the app's classes; root and item pass through unchanged. The
 * trigger sits in a header and is a `group`, so its chevron turns by the `data-panel-open`
 * attribute and no open state is kept here.
 */
import { Accordion as Primitive } from '@base-ui/react/accordion'
import { cn } from '@renderer/utils/cn'
import { ChevronDown } from 'lucide-react'
import type { Styled } from '../styled'

export const Accordion = Primitive.Root
export const AccordionItem = Primitive.Item

export function AccordionTrigger({ className, children, ...props }: Styled<Primitive.Trigger.Props>) {
  return (
    <Primitive.Header className="flex">
      <Primitive.Trigger
        className={cn(
          'qm-motion-highlight group flex flex-1 items-center justify-between gap-2 rounded-md px-2 py-3.5 text-left font-medium text-sm hover:bg-accent',
          className,
        )}
        {...props}
      >
        {children}
        <ChevronDown
          size={16}
          className="text-muted-foreground transition-transform duration-200 ease-out group-data-panel-open:rotate-180"
        />
      </Primitive.Trigger>
    </Primitive.Header>
  )
}

/**
 * `className` goes to the inner div, not to the panel: padding on the panel would keep it from
 * folding to nothing.
 */
export function AccordionContent({ className, children, ...props }: Styled<Primitive.Panel.Props>) {
  return (
    <Primitive.Panel className="qm-motion-fold [--panel-height:var(--accordion-panel-height)]" {...props}>
      <div className={cn('p-2', className)}>{children}</div>
    </Primitive.Panel>
  )
}
