/*
 * Drives the theme store through a stubbed system preference and a fake bridge, checking both the
 * page and the IPC calls.
 */
import { installBridge } from '@renderer/testing/bridge'
import { expect, test, vi } from 'vitest'
import { useThemeStore } from './theme.store'

test('the page follows the system only on "auto", and the main process hears only light or dark', async () => {
  const bridge = installBridge({ 'feature.setTheme': () => {} })
  const preference = Object.assign(new EventTarget(), { matches: false })
  vi.stubGlobal('matchMedia', () => preference)
  // The same object is changed before the event fires, because the store reads matches from the
  // query and not from the event.
  const prefer = (matches: boolean) => Object.assign(preference, { matches }).dispatchEvent(new Event('change'))
  const marks = () => [document.documentElement.className, document.documentElement.dataset.theme]
  const { actions } = useThemeStore.getState()

  await actions.init()
  prefer(true)
  expect(marks()).toEqual(['', 'light'])
  await actions.setTheme('auto')
  expect(marks()).toEqual(['dark', 'dark'])
  prefer(false)
  expect(marks()).toEqual(['', 'light'])
  actions.toggleTheme()

  expect(useThemeStore.getState().theme).toBe('dark')
  // One call each from init, "auto" and the toggle; the two system changes send nothing.
  expect(bridge.callsTo('feature.setTheme').flat()).toEqual(['light', 'dark', 'dark'])
})
