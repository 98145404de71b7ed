/*
 * Turns what a caller knows, an index or an item, into a position for a virtualised list. Both
 * item lookups go through `findItem`, which compares keys and not objects. An initial position is
 * made to fit where possible, while a later scroll request that doesn't fit is refused with a log
 * entry. Errors thrown by a key function are caught and logged in either case.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { IndexLocationWithAlign } from 'react-virtuoso'
import { getNestedValue } from '../form/nested-value'

/** A function that gives an item's key, or the path of the key inside an item. */
export type ItemKey<Item> = string | ((item: Item) => unknown)

export interface ScrollOptions {
  behavior?: 'auto' | 'smooth'
  align?: 'start' | 'center' | 'end'
}

export type ListPosition = number | IndexLocationWithAlign

export interface InitialPositionProps<Item> {
  initialTopMostItemIndex?: ListPosition
  initialScrollToItem?: number | { item: Item; getKey: ItemKey<Item>; align?: ScrollOptions['align'] }
}

/**
 * A copy of an item is found as long as its key is strictly equal, and the first match wins among
 * duplicates. The index is -1 when nothing matches. A `getKey` that throws is left to the caller
 * to catch.
 */
function findItem<Item>(data: readonly Item[], item: Item, getKey: ItemKey<Item>) {
  const keyOf = typeof getKey === 'function' ? getKey : (entry: Item) => getNestedValue(entry, getKey)
  const key = keyOf(item)
  return { key, index: data.findIndex((entry) => keyOf(entry) === key) }
}

/**
 * `initialTopMostItemIndex` takes precedence, and an item is looked up only without it. Undefined
 * means that the caller asked for no position.
 */
export function resolveInitialPosition<Item>(
  data: readonly Item[],
  { initialTopMostItemIndex: top, initialScrollToItem: wanted }: InitialPositionProps<Item>,
): ListPosition | undefined {
  // With 10 entries, 12 becomes 9 and -3 becomes 0.
  const clamp = (index: number) => Math.min(data.length - 1, Math.max(0, index))
  if (typeof top === 'number') return clamp(top)
  // Only a numeric index is clamped, in a copy; a location such as `'LAST'` passes through as it
  // is.
  if (top) return 'index' in top && typeof top.index === 'number' ? { ...top, index: clamp(top.index) } : top
  if (wanted === undefined) return undefined
  if (typeof wanted === 'number') return { index: clamp(wanted), align: 'center' }
  try {
    const { item, getKey, align = 'center' } = wanted
    const { index } = findItem(data, item, getKey)
    // A missing item has index -1, which the clamp raises to 0, so the list starts at the top. A
    // plain number already means alignment to the start.
    return index < 0 || align === 'start' ? clamp(index) : { index, align }
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'ui.scrollarea.initial',
      message: 'Failed to resolve initial scroll item, fallback to index 0',
      extra: { error: tryGetErrorMessage(error) },
    })
    return 0
  }
}

export function isScrollableIndex(index: number, dataLength: number): boolean {
  const refuse = (message: string, context: Record<string, unknown>) => {
    OBS_LOGGER.warn({ event: 'ui.scrollarea.scrollToIndex', message, context })
    return false
  }
  // NaN has to be caught here: both comparisons of the bounds check are false for it, so it would
  // pass as valid.
  if (typeof index !== 'number' || Number.isNaN(index)) return refuse('Invalid scroll index', { index })
  if (dataLength === 0) return refuse('Invalid data array for scrolling', { index, dataLength })
  // With 5 entries, 0 to 4 are accepted. Nothing is clamped, unlike an initial position.
  if (index < 0 || index >= dataLength) return refuse('Scroll index out of bounds', { index, dataLength })
  return true
}

export interface ScrollToItemRequest<Item> {
  item: Item | undefined
  data: readonly Item[] | undefined
  getKey: ItemKey<Item>
  options?: ScrollOptions
}

/** Says in the log why there is no position. */
export function positionOfItem<Item>({ item, data, getKey }: ScrollToItemRequest<Item>): number | undefined {
  const event = 'ui.scrollarea.scrollToItem'
  // Only null and undefined count as a missing item, so 0 or an empty string is still looked up.
  if (item == null || !data?.length) {
    const context = { hasItem: item != null, hasData: Boolean(data), dataLength: data?.length }
    OBS_LOGGER.warn({ event, message: 'Invalid parameters for scrollToItem', context })
    return undefined
  }
  try {
    const { key, index } = findItem(data, item, getKey)
    if (index >= 0) return index
    OBS_LOGGER.warn({
      event,
      message: 'Item not found in data',
      context: { searchValue: key, dataLength: data.length },
    })
  } catch (error) {
    OBS_LOGGER.error({ event, message: 'Error during scrollToItem', extra: { error: tryGetErrorMessage(error) } })
  }
  // Reached both when no key matched and when the lookup threw; each has been logged by then.
  return undefined
}
