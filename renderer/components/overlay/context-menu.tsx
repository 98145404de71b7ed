import { ContextMenu as Primitive } from '@base-ui/react/context-menu'
import { cn } from '@renderer/utils/cn'
import { ChevronRight } from 'lucide-react'
import type { Styled } from '../styled'
import { DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from './dropdown-menu'
import { SURFACE_ROW } from './surface'

export const ContextMenu = Primitive.Root
export const ContextMenuTrigger = Primitive.Trigger

// Only the way of opening differs from a drop-down menu.
export const ContextMenuContent = DropdownMenuContent
export const ContextMenuItem = DropdownMenuItem
export const ContextMenuSeparator = DropdownMenuSeparator

/** Holds a `ContextMenuSubTrigger` and a `ContextMenuContent` of its own. */
export const ContextMenuSub = Primitive.SubmenuRoot

export function ContextMenuSubTrigger({ className, children, ...props }: Styled<Primitive.SubmenuTrigger.Props>) {
  return (
    <Primitive.SubmenuTrigger className={cn(SURFACE_ROW, 'data-popup-open:bg-accent', className)} {...props}>
      {children}
      <ChevronRight size={14} className="ml-auto text-muted-foreground" />
    </Primitive.SubmenuTrigger>
  )
}
