import { ContextMenu as Primitive } from '@base-ui/react/context-menu'
import { cn } from '@renderer/utils/cn'
import { ChevronRight } from 'lucide-react'
import type { KeyboardEvent } from 'react'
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

/** Not every system turns these keys into a right click by itself. */
export function openMenuByKey(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'ContextMenu' && !(event.shiftKey && event.key === 'F10')) return
  event.preventDefault()
  const { left, top, width, height } = event.currentTarget.getBoundingClientRect()
  const middle = { clientX: left + width / 2, clientY: top + height / 2 }
  event.currentTarget.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...middle }))
}
