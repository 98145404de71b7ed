/*
 * Checks the typing as a pure function of elapsed seconds, then the component's frame loop as
 * focus comes and goes.
 */
import { installBridge } from '@renderer/testing/bridge'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Typewriter, typedText } from './typewriter'

const texts = ['A phrase of 26 characters.', 'Next', '']

// With the defaults, 0.3 seconds type 0.3 × 80 / 3 = 8 characters, "A phrase". Each phrase takes 7
// seconds, an empty one too, so the first returns after 21.
test.each([
  ['waits for its delay', 0.4, ''],
  ['types', 0.5 + 0.3, 'A phrase'],
  ['shows the whole phrase', 0.5 + 3, texts[0]],
  ['takes it back', 0.5 + 3.5 + 2.7, 'A phrase'],
  ['goes on to the next', 0.5 + 7 + 1, 'Next'],
  ['shows nothing of an empty one', 0.5 + 14 + 2, ''],
  ['begins again', 0.5 + 21 + 0.3, 'A phrase'],
])('a typewriter %s', (_what, seconds, shown) => {
  expect(typedText(seconds, { texts })).toBe(shown)
})

test('a typewriter rests while another window has the focus', () => {
  const bridge = installBridge()
  // The callback never runs, so each start of the loop counts as exactly one request.
  const begun = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(7)
  const ended = vi.spyOn(window, 'cancelAnimationFrame')
  render(<Typewriter texts={texts} />)
  for (const isFocused of [false, true]) {
    act(() => bridge.emit(IpcMainSendType.WindowFocus, isFocused))
    expect([begun.mock.calls.length, ended.mock.calls]).toEqual([isFocused ? 2 : 1, [[7]]])
  }
})
