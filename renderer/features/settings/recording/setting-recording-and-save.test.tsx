/*
 * Tests the recording settings page as the user sees it, with the real stores and with canned
 * answers in place of the main process. Before each test the config store goes back to its initial
 * state and a fresh bridge is installed. The tests then set stored values or answers first and
 * show the page afterwards, since the page reads them as it mounts.
 */
import { useConfigStore } from '@renderer/store/config.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { installBridge } from '@renderer/testing/bridge'
import { show } from '@renderer/testing/screen'
import { SettingTabType } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { SettingRecordingAndSave } from './setting-recording-and-save'

const config = () => useConfigStore.getState()
/**
 * Opens the select and returns the rates that can be chosen, leaving out disabled options.
 * parseInt stops at the first character that is not a digit, so the unit and any text after the
 * number do no harm.
 */
const rates = async () => {
  await userEvent.click(screen.getByTestId('settings-recording-save-frame-rate-trigger'))
  const options = await screen.findAllByRole('option')
  return options
    .filter((option) => option.getAttribute('aria-disabled') !== 'true')
    .map(({ textContent }) => Number.parseInt(textContent, 10))
}

// The folder picker answers /full, which is also the one location that the validation refuses, so
// a click on the modify button leads straight to the refusal.
beforeEach(() => {
  useConfigStore.setState({ ...useConfigStore.getInitialState(), audioSaveLocation: '/music' })
  installBridge({
    'file.selectFiles': () => ['/full'],
    'recordingStorage.validate': ({ saveLocation }: SaveInfo) => ({
      valid: saveLocation !== '/full',
      messageKey: 'recording.errors.storageFull',
    }),
  })
})

// Each row holds the stored rate, the measured display rate, the rate after correction and the
// rates on offer. No measurement counts as 60, and 59.94 rounds to 60, so both offer up to 60. The
// second row also shows that the correction ignores the display: 200 becomes 120. In the third, 10
// becomes 30 and not the lower 15.
test.each([
  [45, null, 30, [15, 30, 60]],
  [200, 59.94, 120, [15, 30, 60]],
  [10, 144, 30, [15, 30, 60, 90, 120]],
])('a stored rate of %d on a display of %d becomes %d', async (stored, detected, shown, offered) => {
  useConfigStore.setState({ recordingFrameRate: stored, lastDetectedDisplayFrameRate: detected })
  await show(<SettingRecordingAndSave />)
  // The store is read after the page has been shown, when the effect has written the corrected
  // rate back, and before the select is opened.
  expect([config().recordingFrameRate, await rates()]).toEqual([shown, offered])
})

test('a folder that cannot take recordings is refused with its reason', async () => {
  await show(<SettingRecordingAndSave />)
  await userEvent.click(screen.getByTestId('settings-general-audio-modify-button'))
  await screen.findByText('There is too little free space for a recording')
  expect(config().audioSaveLocation).toBe('/music')
  // Calls the action directly with another folder, to show that the refusal depended on the
  // location and that an accepted one is stored.
  expect(await config().actions.setAudioSaveLocation('/fine')).toEqual({ success: true })
  expect(config().audioSaveLocation).toBe('/fine')
})

test('echo reduction is offered only where the microphone is turned up by itself', async () => {
  const bridge = installBridge({ 'captureEngine.shouldUseCaptureEngine': () => false })
  const { unmount } = await show(<SettingRecordingAndSave />)
  const offer = 'Reduce the echo of the loudspeakers'
  await screen.findByText(offer)
  unmount()
  bridge.answers['captureEngine.shouldUseCaptureEngine'] = () => true
  await show(<SettingRecordingAndSave />)
  // The switch is hidden before the answer arrives as well, so its absence proves nothing until
  // the question has been asked again. Two calls are expected because both mounts use the same
  // bridge.
  await waitFor(() => expect(bridge.callsTo('captureEngine.shouldUseCaptureEngine')).toHaveLength(2))
  expect(screen.queryByText(offer)).toBeNull()
})

test('opening the settings at a section highlights it, and uses the anchor up', async () => {
  const anchor = 'recording-and-save-capture-audio'
  // Sets the anchor before the page mounts. The page then clears it in the store, yet the
  // highlight must outlast that, which is why the ring is checked after the wait.
  useWindowsStore.getState().actions.openSettingModal(SettingTabType.RecordingAndSave, anchor)
  const { container } = await show(<SettingRecordingAndSave />)
  await waitFor(() => expect(useWindowsStore.getState().settingAnchor).toBeNull())
  expect(container.querySelector('.ring-2')?.getAttribute('data-setting-anchor')).toBe(anchor)
})
