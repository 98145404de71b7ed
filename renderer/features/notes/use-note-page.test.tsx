/*
 * Drives useNotePage under fake timers to pin down how long a layout switch counts as animated,
 * what cuts that short and which state an unmount leaves behind.
 */
import { PageActivityProvider } from '@renderer/components/layout/page-activity'
import { useAnimationStore } from '@renderer/store/animation.store'
import { act, renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { useNotePage } from './use-note-page'

test('the page moves until 360 ms after its last switch, or until it is hidden', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let isActive = true
  const { result, rerender, unmount } = renderHook(useNotePage, {
    wrapper: ({ children }) => <PageActivityProvider active={isActive}>{children}</PageActivityProvider>,
  })
  const after = (milliseconds: number) => {
    act(() => vi.advanceTimersByTime(milliseconds))
    return [result.current.isListMode, result.current.shouldAnimateModeSwitch]
  }

  act(result.current.openNoteSide)
  expect(after(300)).toEqual([false, true])
  act(result.current.toggleLayoutMode)
  // The second switch started the time anew: the flag still holds here, 659 ms after the first.
  expect(after(359)).toEqual([true, true])
  expect(after(1)).toEqual([true, false])

  act(result.current.toggleLayoutMode)
  isActive = false
  // The wrapper reads isActive only when it renders. Hiding the page then clears the flag with no
  // time passing.
  rerender()
  expect(after(0)).toEqual([false, false])
  unmount()
  // The last switch had closed the list; unmounting opens it again.
  expect(useAnimationStore.getState().mediaListState).toBe('opened')
})
