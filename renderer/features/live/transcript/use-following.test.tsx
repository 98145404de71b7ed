/*
 * Plays through the hook's scrolling with a fake clock, a fake ResizeObserver and a set height,
 * since the test page has no real layout.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { act } from 'react'
import { expect, test, vi } from 'vitest'
import { useFollowing } from './use-following'

/**
 * Holds the observer's callback, so that the test itself can report a change of size.
 */
let tellSize = () => {}

function Text() {
  const { box, text, isFollowing, onScroll } = useFollowing({ isWanted: true })
  return (
    <div ref={box} role="log" onScroll={onScroll}>
      <div ref={text}>{isFollowing ? 'follows' : 'rests'}</div>
    </div>
  )
}

test('a text that grows shorter is still followed, until the user scrolls up', () => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(tell: () => void) {
        tellSize = tell
      }
      observe() {}
      disconnect() {}
    },
  )
  render(<Text />)
  const box = screen.getByRole('log')
  const scrollTo = (top: number) => {
    box.scrollTop = top
    fireEvent.scroll(box)
  }
  let height = 500
  vi.spyOn(box, 'scrollHeight', 'get').mockImplementation(() => height)
  scrollTo(500)
  height = 400
  // The text has shrunk from 500 to 400, so the hook must set scrollTop to 400.
  act(tellSize)
  expect(box.scrollTop).toBe(400)
  scrollTo(400)
  expect(box.textContent).toBe('follows')
  // Moves the clock on, so the next scroll stands apart from the layout shift and counts as the
  // user's.
  vi.advanceTimersByTime(1000)
  scrollTo(100)
  expect(box.textContent).toBe('rests')
})
