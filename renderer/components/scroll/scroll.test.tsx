/*
 * Runs the auto-scroll hook, the opening-position rules and the virtualized list without a real
 * layout. Scroll positions are handed in as plain numbers, so the results do not rest on measured
 * sizes.
 */
import { act, render, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { type InitialPositionProps, isScrollableIndex, resolveInitialPosition } from './list-position'
import { useSmartAutoScroll } from './use-smart-auto-scroll'
import { VirtualizedScrollArea } from './virtualized-scroll-area'

// The bottom is at 900.
test.each<[string, (number | 'shift')[], boolean]>([
  ['lets go on a move up, however near the bottom', [900, 870], false],
  ['takes one pixel for no move', [900, 899], true],
  ['holds on while the content shifts', [900, 'shift', 500], true],
  ['stays away on a move down', [900, 100, 800], false],
  ['follows again near the bottom', [900, 100, 860], true],
])('auto-scroll %s', (_rule, steps, isFollowing) => {
  // The clock stands still at 1000, so the guard set by a shift lasts until 1160 and cannot run
  // out before the next step.
  vi.spyOn(Date, 'now').mockReturnValue(1000)
  const { result } = renderHook(useSmartAutoScroll)
  act(() => {
    for (const step of steps) {
      // The threshold is the default 50: a step to 860 leaves 1000 - 860 - 100 = 40 and follows
      // again, 800 leaves 100 and does not.
      if (step === 'shift') result.current.markLayoutShift()
      else result.current.handleNativeScroll({ scrollTop: step, scrollHeight: 1000, clientHeight: 100 })
    }
  })
  expect(result.current.isFollowing).toBe(isFollowing)
})

const row = (id: string) => ({ media: { id } })

// With three rows, 9 and 500 are held to the last index, 2. Items are found by key, since each
// call of row makes a new object, and a missing one opens the list at 0.
test.each<[InitialPositionProps<ReturnType<typeof row>>, unknown]>([
  [
    { initialTopMostItemIndex: { index: 9, align: 'end' }, initialScrollToItem: 0 },
    { index: 2, align: 'end' },
  ],
  [{ initialScrollToItem: 500 }, { index: 2, align: 'center' }],
  [{ initialScrollToItem: { item: row('b'), getKey: 'media.id' } }, { index: 1, align: 'center' }],
  [{ initialScrollToItem: { item: row('c'), getKey: ({ media }) => media.id, align: 'start' } }, 2],
  [{ initialScrollToItem: { item: row('gone'), getKey: 'media.id' } }, 0],
])('a list with %o opens at %o', (props, position) => {
  expect(resolveInitialPosition(['a', 'b', 'c'].map(row), props)).toEqual(position)
})

test('only a row that exists is scrolled to', () => {
  // The count itself, 3, is already one past the last row.
  expect([Number.NaN, -1, 0, 2, 3].filter((index) => isScrollableIndex(index, 3))).toEqual([0, 2])
})

test('a list shows its skeleton, then its rows, and its empty state when none are left', () => {
  const parts = {
    renderSkeleton: () => '.',
    renderEmpty: () => 'Empty',
    itemContent: (_: number, name: string) => name,
  }
  const { container, rerender } = render(<VirtualizedScrollArea {...parts} isLoading initialItemCount={3} />)
  expect(container.textContent).toBe('...')
  for (const data of [['a', 'b', 'c'], ['b'], []]) {
    // The key function calls a method on the item, so asking it for a row without data would
    // throw.
    rerender(<VirtualizedScrollArea {...parts} data={data} computeItemKey={(_, name) => name.toUpperCase()} />)
    expect(container.textContent).toBe(data.join('') || 'Empty')
  }
})
