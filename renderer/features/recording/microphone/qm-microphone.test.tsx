import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useDeviceStore } from '@renderer/store/devices.store'
import { installBridge } from '@renderer/testing/bridge'
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { QmMicrophone } from './qm-microphone'

const microphone = (uid: string, isDefault = false) => ({ uid, name: uid, manufacturer: '', isDefault })
const list = [microphone('desk', true)]
const state = () => useDeviceStore.getState()
const status = () => screen.getAllByRole('img').at(-1)?.getAttribute('aria-label')

beforeEach(() => {
  installBridge({
    'recording.checkMicrophonePermission': () => true,
    'captureEngine.shouldUseCaptureEngine': () => true,
    'captureEngine.getMicrophoneDevices': () => [...list],
  })
  useDeviceStore.setState(useDeviceStore.getInitialState())
})

test('a microphone that was plugged in unnoticed is there when the list opens', async () => {
  render(<QmMicrophone />, { wrapper: AlertDialogProvider })
  await expect.poll(() => state().inputDevice).toBe('desk')
  list.push(microphone('headset'))
  await userEvent.click(screen.getByRole('combobox'))
  await userEvent.click(await screen.findByRole('option', { name: 'headset' }))
  expect(state().actions.getCurrentDeviceId()).toBe('headset')
})

test('the switch turns the microphone off for all films, but not where a voice is recorded', async () => {
  const { unmount } = render(<QmMicrophone isDisplayVoice />, { wrapper: AlertDialogProvider })
  expect(status()).toBe('Listening')
  await userEvent.click(screen.getByRole('button', { name: 'Turn microphone off' }))
  expect([status(), state().isCloseMicrophone]).toEqual(['Stopped', true])
  unmount()
  render(<QmMicrophone isDisplayToggleBtn={false} />, { wrapper: AlertDialogProvider })
  expect(status()).toBe('Ready')
})
