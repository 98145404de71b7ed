/*
 * Checks the settings dialog through the real windows store, with a bridge double in place of the
 * main process. The cases cover when the model folder is read, a tab that has no panel, and a
 * panel whose first load fails.
 */
import { useWindowsStore } from '@renderer/store/windows.store'
import { refuse } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { press, show } from '@renderer/testing/screen'
import { createCachedLoader } from '@renderer/utils/cached-loader'
import { SettingTabType } from '@shared/types/enums'
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { SettingMenus } from './setting-menus'
import { SettingPage } from './setting-page'
import { SettingPanel } from './setting-panel'

const { openSettingModal } = useWindowsStore.getState().actions

test('choosing the Transcription tab reads the model folder again; opening on it does not', async () => {
  // Only the two timeout functions are faked; `settle` then moves them on by 200 ms inside act, so
  // postponed work has run before calls are counted.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const bridge = installBridge({ 'file.readModelFolder': refuse('unreadable') })
  const settle = () => act(() => vi.advanceTimersByTimeAsync(200))
  openSettingModal(SettingTabType.Transcription)
  await show(<SettingPage />)
  await settle()
  await press('About', 'tab')
  await settle()
  // Opening on Transcription and moving to About must both leave the folder unread.
  expect(bridge.callsTo('file.readModelFolder')).toHaveLength(0)
  await press('Transcription', 'tab')
  await settle()
  expect(bridge.callsTo('file.readModelFolder')).toHaveLength(1)
  vi.useRealTimers()
})

test('a tab without a panel leaves the list unchosen, and Escape closes the dialog and drops its anchor', async () => {
  installBridge()
  openSettingModal(SettingTabType.Feedback, 'somewhere')
  await show(<SettingPage />)
  expect(screen.queryByRole('tab', { selected: true })).toBeNull()
  expect(screen.queryByRole('tabpanel')).toBeNull()
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' })
  await waitFor(() => expect(useWindowsStore.getState()).toMatchObject({ settingModal: false, settingAnchor: null }))
})

test('a panel that fails to load says so, loads at the next try, and then keeps its state', async () => {
  installBridge()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The rejection is used up by the first call, so the load after Retry gets the input.
  const load = vi.fn(async () => ({ default: () => <input /> })).mockRejectedValueOnce(new Error('gone'))
  const menu = { ...SettingMenus[0]!, loader: createCachedLoader(load) }
  const { rerender } = await show(<SettingPanel menu={menu} />)
  expect(screen.getByRole('alert').textContent).toContain('could not be shown')
  await press('Retry')
  const field = await screen.findByRole('textbox')
  // A new menu object with the same loader forces a redraw; the same DOM node afterwards shows
  // that the panel was not mounted anew.
  rerender(<SettingPanel menu={{ ...menu }} />)
  expect(screen.getByRole('textbox')).toBe(field)
})
