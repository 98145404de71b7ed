/*
 * Checks that alpha alone tells a window from its shadow, and that an empty picture gives the
 * whole screen.
 */
import { expect, test } from 'vitest'
import { findWindow } from './desktop-cast'

const SCREEN = { width: 320, height: 200 }

/** A screen with nothing on it but what is drawn, in BGRA. */
function draw(...parts: { left: number; top: number; width: number; height: number; alpha: number }[]): Buffer {
  const picture = Buffer.alloc(SCREEN.width * SCREEN.height * 4)
  for (const { left, top, width, height, alpha } of parts) {
    for (let y = top; y < top + height; y++) {
      // Only alpha, the fourth byte, is set, and a later part overwrites an earlier one.
      for (let x = left; x < left + width; x++) picture[(y * SCREEN.width + x) * 4 + 3] = alpha
    }
  }
  return picture
}

test('a film has the window to the point, without its shadow and the screen around it', () => {
  const window = { left: 27, top: 21, width: 131, height: 77 }
  const shadow = { left: 5, top: 3, width: 180, height: 130, alpha: 90 }
  // The shadow's 90 is under the limit of 127, so only the window's 255 counts.
  expect(findWindow(draw(shadow, { ...window, alpha: 255 }), SCREEN)).toEqual(window)
  expect(findWindow(draw(), SCREEN)).toEqual({ left: 0, top: 0, ...SCREEN })
})
