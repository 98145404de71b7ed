/*
 * Defines the option lists that pickers and menus share, and the functions that read them. A list
 * mixes single items with groups one level deep. Finding works on the flattened list, while
 * filtering keeps the groups; neither changes the list it is given.
 */
import type { ComponentType, ReactNode } from 'react'
import type { Trailing } from '../choice/switch'

export type OptionIcon = ComponentType<{ size?: number; className?: string }>

export interface OptionTrailing extends Trailing {
  showInItem?: boolean
  showInTrigger?: boolean
}

export interface ComboboxItem {
  value: string
  /** Shown unchanged: the owner translates it. */
  label: string
  disabled?: boolean
  icon?: OptionIcon
  description?: string
  trailing?: OptionTrailing
  trailingIcon?: OptionIcon
  trailingTooltip?: ReactNode
}

export interface ComboboxGroup<Item = ComboboxItem> {
  group: string
  items: readonly Item[]
}

export type ComboboxData<Item = ComboboxItem> = readonly (Item | ComboboxGroup<Item>)[]

/**
 * The presence of the key decides, whatever it holds, so an item type must not have a property
 * called group.
 */
export function isGroupOption<Entry extends object>(entry: Entry): entry is Extract<Entry, { group: unknown }> {
  return 'group' in entry
}

export function flattenComboboxData<Item extends object = ComboboxItem>(data: ComboboxData<Item> = []): Item[] {
  return data.flatMap((entry) => ('group' in entry ? entry.items : [entry]))
}

export function findComboboxItemByValue<Item extends { value: unknown } = ComboboxItem>(
  data: ComboboxData<Item> | undefined,
  value: unknown,
): Item | undefined {
  // A falsy value finds nothing, and among duplicate values the first in list order wins.
  return value ? flattenComboboxData(data).find((item) => item.value === value) : undefined
}

/**
 * Keeping only b turns a group of a and b into a copy with b; keeping neither drops the group,
 * unless keepEmptyGroups is set.
 */
export function filterComboboxData(
  options: ComboboxData,
  keep: (item: ComboboxItem) => boolean,
  keepEmptyGroups = false,
): ComboboxData {
  return options
    .map((entry) => (isGroupOption(entry) ? { ...entry, items: entry.items.filter(keep) } : entry))
    .filter((entry) => (isGroupOption(entry) ? keepEmptyGroups || entry.items.length > 0 : keep(entry)))
}
