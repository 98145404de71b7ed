/*
 * Runs two relative times on fake timers, to check that they age together and leave no timer
 * behind.
 */
import { act, render } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { RelativeTime } from './relative-time'

test('a time on the screen grows older, and the clock stops with the last one', () => {
  vi.useFakeTimers({ now: new Date('2026-05-01T10:00:00Z') })
  onTestFinished(() => void vi.useRealTimers())
  const { container, unmount } = render(
    <>
      <RelativeTime date="2026-05-01T09:59:59.000Z" />, <RelativeTime date="2026-05-01T08:00:00.000Z" />
    </>,
  )
  const before = container.textContent
  // The interval updates React state from outside, so the three hours pass inside `act` to have
  // the new words drawn before they are read.
  act(() => vi.advanceTimersByTime(3 * 60 * 60_000))
  expect([before, container.textContent]).toEqual(['a few seconds, 2 hours ago', '3 hours ago, 5 hours ago'])
  unmount()
  expect(vi.getTimerCount()).toBe(0)
})
