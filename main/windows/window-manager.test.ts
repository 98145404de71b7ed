/*
 * Checks placement, animation and visibility on in-memory windows, with the platform module
 * replaced by its testing counterpart. Expected positions follow from the bounds that a test sets
 * and from the display.
 */
import { displays } from '@platform/testing'
import { WindowAnchor, Windows } from '@shared/types/windows'
import { afterEach, expect, test, vi } from 'vitest'
import { destroyAllWindows, openMemoryWindow } from '../../tests/support/memory-windows'
import { calculateAnchoredBounds, positionWindowAtBottom } from './placement'
import { windowManager } from './window-manager'

vi.mock('@platform', () => import('@platform/testing'))
afterEach(() => {
  destroyAllWindows()
  vi.useRealTimers()
})

const { CaptionWindow, DictationWindow } = Windows

// The old bounds are 401 by 300 at (100, 100). Around Center a width of 201 gives x = 100 + 200 *
// 0.5 = 200; CenterTop gives 100.5, rounded to 101. An axis whose share is 0 takes the requested
// coordinate or else keeps the old one, and an unknown anchor has 0 on both.
test.each([
  [WindowAnchor.Center, { width: 201, height: 100 }, [200, 200]],
  [WindowAnchor.RightTop, { width: 301, x: 5, y: 7 }, [200, 7]],
  [WindowAnchor.LeftBottom, { height: 100, x: 5, y: 7 }, [5, 300]],
  [WindowAnchor.CenterTop, { width: 400 }, [101, 100]],
  [WindowAnchor.CenterRight, { width: 301, height: 100 }, [200, 200]],
  ['Nowhere' as WindowAnchor, { width: 1, x: 5 }, [5, 100]],
])('resizing around %s to %o', (anchor, target, position) => {
  const { x, y } = calculateAnchoredBounds({ x: 100, y: 100, width: 401, height: 300 }, target, anchor)
  expect([x, y]).toEqual(position)
})

test('the bottom centre is that of the work area, wherever it begins', () => {
  // x is 1920 + (1365 - 900) / 2 = 2152.5, rounded up, and y is 30 + 700 - 180.
  const workArea = { x: 1920, y: 30, width: 1365, height: 700 }
  displays.getPrimaryDisplay.mockReturnValueOnce({ id: '0', workArea, bounds: workArea, scaleFactor: 1 })
  const window = openMemoryWindow(CaptionWindow)
  window.setBounds({ width: 900, height: 180 })
  positionWindowAtBottom(window)
  expect(window.getBounds()).toMatchObject({ x: 2153, y: 550 })
})

// The work area ends at 1040. A dialog ending at 890 leaves 150, enough for the minimum of 128;
// one ending at 950 leaves 90, so the window goes to the top at its minimum height.
test.each([
  ['stays as it is below a low dialog', 600, { y: 860, height: 180 }],
  ['becomes lower where the dialog leaves room for that', 890, { y: 890, height: 150 }],
  ['goes to the top where it leaves none', 950, { y: 0, height: 128 }],
])('a window at the bottom %s', (_case, dialogEnd, place) => {
  const window = openMemoryWindow(CaptionWindow)
  window.setBounds({ width: 900, height: 180 })
  const keepClear = { x: 500, y: 200, width: 900, height: dialogEnd - 200 }
  positionWindowAtBottom(window, { keepClear, minHeight: 128 })
  expect(window.getBounds()).toMatchObject(place)
})

test('an animation eases, ends exactly at its target and stops with its window', () => {
  vi.useFakeTimers()
  const window = openMemoryWindow(CaptionWindow)
  // Duration 0 falls back to 300 ms. After 48 ms progress is 0.16, eased to 2 * 0.16 ** 2 =
  // 0.0512, which takes x from 0 to 51.
  windowManager.animateWindowBounds(CaptionWindow, { x: 1000 }, { duration: 0 })
  vi.advanceTimersByTime(48)
  expect(window.getBounds()).toMatchObject({ x: 51, width: 800 })
  vi.advanceTimersByTime(300)
  expect(window.getBounds().x).toBe(1000)

  windowManager.animateWindowBounds(CaptionWindow, { x: 0 })
  window.destroy()
  // The pending step still fires, finds the window destroyed and books no other.
  vi.advanceTimersByTime(16)
  expect(vi.getTimerCount()).toBe(0)
})

test('showing and hiding answer the new state, also of a missing window', () => {
  expect(windowManager.toggleDisplayWindow(CaptionWindow)).toBeNull()
  expect(windowManager.toggleDisplayWindow(CaptionWindow, true)).toBe(true)
  const window = openMemoryWindow(CaptionWindow)
  expect([windowManager.toggleDisplayWindow(CaptionWindow), window.isVisible()]).toEqual([false, false])
  expect([windowManager.toggleDisplayWindow(CaptionWindow), window.isVisible()]).toEqual([true, true])
})

test('the dictation window appears at the top without ever taking the focus', () => {
  const window = openMemoryWindow(DictationWindow)
  const onFocus = vi.fn()
  // Hidden first, because a window that is already in the wanted state is left alone.
  window.hide()
  window.on('focus', onFocus)
  windowManager.toggleWindowVisibility(DictationWindow, true, false)
  expect(window.state).toMatchObject({ visible: true, alwaysOnTop: true, bounds: { x: 560, y: 30 } })
  expect(onFocus).not.toHaveBeenCalled()
})
