import { ContextMenu as Primitive } from '@base-ui/react/context-menu'
import { DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from './dropdown-menu'

export const ContextMenu = Primitive.Root
export const ContextMenuTrigger = Primitive.Trigger

// Only the way of opening differs from a drop-down menu.
export const ContextMenuContent = DropdownMenuContent
export const ContextMenuItem = DropdownMenuItem
export const ContextMenuSeparator = DropdownMenuSeparator
