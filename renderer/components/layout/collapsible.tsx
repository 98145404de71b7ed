import { Collapsible as Primitive } from '@base-ui/react/collapsible'
import { cn } from '@renderer/utils/cn'
import type { Styled } from '../styled'

export const Collapsible = Primitive.Root
/** Unstyled; give it a button through `render`. Carries `data-panel-open` while open. */
export const CollapsibleTrigger = Primitive.Trigger

/** Put padding on a child: the panel itself must be able to shrink to nothing. */
export function CollapsibleContent({ className, ...props }: Styled<Primitive.Panel.Props>) {
  return (
    <Primitive.Panel
      className={cn('qm-motion-fold [--panel-height:var(--collapsible-panel-height)]', className)}
      {...props}
    />
  )
}
