/*
 * Follows the tab and the anchor through one open, close and reopen of the settings dialog, all on
 * the shared store.
 */
import { SettingTabType } from '@shared/types/enums'
import { expect, test } from 'vitest'
import { useWindowsStore } from './windows.store'

test('closing the settings keeps the tab and forgets the anchor; opening them without a tab shows the first', () => {
  const { actions } = useWindowsStore.getState()
  actions.openSettingModal(SettingTabType.About, 'updates')
  actions.onOpenSettingModal(false)
  expect(useWindowsStore.getState()).toMatchObject({
    settingModal: false,
    settingTabType: 'About',
    settingAnchor: null,
  })
  // Both arguments fall back to their defaults, so the tab returns to General although closing had
  // kept About.
  actions.openSettingModal()
  expect(useWindowsStore.getState()).toMatchObject({ settingModal: true, settingTabType: 'General' })
})
