/*
 * Builds the app's drop-down menu from Base UI's menu parts and the shared surface classes. Root,
 * trigger and groups pass through; the content brings its own portal and positioner, so callers
 * put items straight into it. The context menu reuses the content, the item and the separator.
 */
import { Menu } from '@base-ui/react/menu'
import { cn } from '@renderer/utils/cn'
import type { ComponentProps } from 'react'
import type { Styled } from '../styled'
import { type PlacementProps, splitPlacement } from './popover'
import { SURFACE, SURFACE_ROW, SURFACE_SEPARATOR } from './surface'

export const DropdownMenu = Menu.Root
export const DropdownMenuTrigger = Menu.Trigger
export const DropdownMenuGroup = Menu.Group
export const DropdownMenuRadioGroup = Menu.RadioGroup

const ITEM = `${SURFACE_ROW} data-disabled:opacity-50`
/**
 * Indented rows line up with radio items, whose left padding makes room for the dot.
 */
const INSET = 'pl-7'

export function DropdownMenuContent(props: Styled<Menu.Popup.Props> & PlacementProps) {
  // Placement props go to the positioner and the rest to the popup. `onClick` is taken out here
  // because the later spread of `popup` would otherwise replace the handler that stops the event.
  const [placement, { className, onClick, ...popup }] = splitPlacement(props)
  return (
    <Menu.Portal>
      <Menu.Positioner {...placement}>
        <Menu.Popup
          className={cn(
            SURFACE,
            'max-h-(--available-height) min-w-32 overflow-y-auto overflow-x-hidden p-1',
            className,
          )}
          onClick={(event) => {
            // React hands a portal's events to its owner, which is often a row that reacts to clicks.
            event.stopPropagation()
            // The caller's handler still runs, but nothing above the menu in the React tree hears
            // the click.
            onClick?.(event)
          }}
          {...popup}
        />
      </Menu.Positioner>
    </Menu.Portal>
  )
}

export function DropdownMenuItem({ inset, className, ...props }: Styled<Menu.Item.Props> & { inset?: boolean }) {
  return <Menu.Item className={cn(ITEM, inset && INSET, className)} {...props} />
}

export function DropdownMenuRadioItem({ className, children, ...props }: Styled<Menu.RadioItem.Props>) {
  // `closeOnClick` closes the menu once a choice is made; it stands before the spread, so a caller
  // can turn it off.
  return (
    <Menu.RadioItem closeOnClick className={cn(ITEM, INSET, className)} {...props}>
      <Menu.RadioItemIndicator className="absolute left-2.5 size-1.5 rounded-full bg-primary" />
      {children}
    </Menu.RadioItem>
  )
}

export function DropdownMenuLabel({ inset, className, ...props }: ComponentProps<'div'> & { inset?: boolean }) {
  // A plain div, not a menu part: it takes no keyboard focus and needs no group around it.
  return <div className={cn('px-2 py-1.5 font-semibold text-sm', inset && INSET, className)} {...props} />
}

export function DropdownMenuSeparator({ className, ...props }: Styled<ComponentProps<typeof Menu.Separator>>) {
  return <Menu.Separator className={cn(SURFACE_SEPARATOR, className)} {...props} />
}

export function DropdownMenuShortcut({ className, ...props }: ComponentProps<'span'>) {
  // The automatic left margin pushes the shortcut to the far end of a flex row.
  return <span className={cn('ml-auto pl-4 text-muted-foreground text-xs tracking-widest', className)} {...props} />
}
