/*
 * Builds a menu button from a plain list of options, in one of two forms. In radio mode the groups
 * are flattened into one list, and a pick is reported through onValueChange alone. Otherwise the
 * options are actions, and groups keep their headings. Both forms draw their rows with the same
 * function, which passes the labels through t.
 */
import { type ComponentType, Fragment, type ReactNode } from 'react'
import type { ButtonVariant } from '../button/button-variants'
import { QmTooltipButton } from '../button/qm-tooltip-button'
import { flattenComboboxData, isGroupOption } from '../picker/combobox-data'
import { useI18n } from '../text/use-i18n'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from './dropdown-menu'

export interface MenuItemOption<Value extends string = string> {
  value: Value
  label: string
  icon?: ComponentType<{ size?: number }>
  disabled?: boolean
  onClick?: (value: Value) => void
}

export type MenuOption<Value extends string = string> =
  MenuItemOption<Value> | { group: string; items: readonly MenuItemOption<Value>[] }

interface QmDropdownMenuProps<Value extends string> {
  options: readonly MenuOption<Value>[]
  /** One flat list with a mark on `value`; reports through `onValueChange`. */
  radioMode?: boolean
  /**
   * Read in radio mode only. When left out, the group gets null, which keeps it controlled with no
   * item marked.
   */
  value?: Value
  onValueChange?: (value: Value) => void
  /**
   * Not called in radio mode, and neither is an item's own onClick.
   */
  onClick?: (value: Value) => void
  label?: string
  icon?: ReactNode
  title?: string
  tooltip?: string
  triggerVariant?: ButtonVariant
  align?: 'start' | 'center' | 'end'
  contentClassName?: string
}

export function QmDropdownMenu<Value extends string = string>(props: QmDropdownMenuProps<Value>) {
  const { options, label, title, tooltip, triggerVariant = 'ghost', align = 'end' } = props
  const t = useI18n()

  const face = (item: MenuItemOption<Value>) => (
    <>
      {item.icon && <item.icon size={12} />}
      {t(item.label)}
    </>
  )
  const action = (item: MenuItemOption<Value>) => (
    <DropdownMenuItem
      key={item.value}
      className="text-xs"
      disabled={item.disabled}
      onClick={() => {
        // The item's own handler runs first, then the one shared by the whole menu.
        item.onClick?.(item.value)
        props.onClick?.(item.value)
      }}
    >
      {face(item)}
    </DropdownMenuItem>
  )
  // The prefix keeps a group's key apart from an item's: group a becomes group:a, value a stays a.
  // A separator follows a group unless it is the last option: of three options, a group at index 1
  // gets one (1 < 2), at index 2 none.
  const entry = (option: MenuOption<Value>, index: number) =>
    isGroupOption(option) ? (
      <Fragment key={`group:${option.group}`}>
        <DropdownMenuGroup aria-label={t(option.group)}>
          <DropdownMenuLabel className="font-medium text-muted-foreground text-xs">{t(option.group)}</DropdownMenuLabel>
          {option.items.map(action)}
        </DropdownMenuGroup>
        {index < options.length - 1 && <DropdownMenuSeparator />}
      </Fragment>
    ) : (
      action(option)
    )

  // With a label the button gets a tooltip only if one is passed; without, it is an icon button
  // whose title doubles as the tooltip.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <QmTooltipButton
            variant={triggerVariant}
            size={label ? 'sm' : 'icon'}
            leftSection={props.icon}
            label={label}
            title={title}
            tooltip={tooltip ?? (label ? undefined : title)}
          />
        }
      />
      <DropdownMenuContent align={align} className={props.contentClassName}>
        {props.radioMode ? (
          <DropdownMenuRadioGroup value={props.value ?? null} onValueChange={(value) => props.onValueChange?.(value)}>
            {flattenComboboxData<MenuItemOption<Value>>(options).map((item) => (
              <DropdownMenuRadioItem key={item.value} value={item.value} disabled={item.disabled} className="text-xs">
                {face(item)}
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        ) : (
          options.map(entry)
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
