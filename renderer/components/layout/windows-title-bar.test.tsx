/*
 * Checks which buttons the title bar offers, with a fake bridge answering for the main process.
 * The frame state lives in a store outside the component, so it outlasts a test; each test's
 * `show` overwrites it with its own answer.
 */
import '@renderer/testing/texts'
import { installBridge } from '@renderer/testing/bridge'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { WindowsTitleBar } from './windows-title-bar'

async function show(hasDesktopFrame: boolean) {
  const bridge = installBridge({
    'windows.getFrameState': () => ({ hasDesktopFrame, isMaximized: true }),
    'windows.requestClose': () => {},
  })
  // The async `act` lets the answer of `getFrameState` arrive and be drawn before anything is
  // asserted.
  await act(async () => render(<WindowsTitleBar menu={<button type="button" aria-label="Menu" />} />))
  return bridge
}
const names = () => screen.getAllByRole('button').map((button) => button.getAttribute('aria-label'))

test('where the desktop draws the buttons, only the menu is left', async () => {
  await show(true)
  expect(names()).toEqual(['Menu'])
})

test("our buttons follow the window's state and leave closing to the main process", async () => {
  const bridge = await show(false)
  expect(names()).toEqual(['Menu', 'Minimize', 'Restore', 'Close'])
  // The bridge first reported a maximised window, so `false` has to come before `true` for both
  // changes to be seen.
  act(() => bridge.emit(IpcMainSendType.WindowMax, false))
  expect(names()).toContain('Maximize')
  act(() => bridge.emit(IpcMainSendType.WindowMax, true))
  expect(names()).toContain('Restore')
  await user.click(screen.getByRole('button', { name: 'Close' }))
  expect(bridge.callsTo('windows.requestClose')).toHaveLength(1)
})
