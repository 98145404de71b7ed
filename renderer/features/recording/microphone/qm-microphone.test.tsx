/*
 * Tests the microphone picker and the routing hook against a fake bridge and the real device
 * store. The first three render the component and check what the user sees or what the store
 * holds; the last runs the hook alone and checks which calls reach the capture engine. Before each
 * test the bridge is installed anew and the store gets its initial state back.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { useDeviceStore } from '@renderer/store/devices.store'
import { installBridge } from '@renderer/testing/bridge'
import { act, render, renderHook, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { QmMicrophone } from './qm-microphone'
import { useMicrophoneRouting } from './use-microphone-routing'

const microphone = (uid: string, isDefault = false) => ({
  ...{ uid, name: uid, manufacturer: '', isDefault, isMuted: false },
})
/**
 * The fake bridge hands out a fresh copy at each call, so a change made here reaches the store
 * only when it reads the devices again. The array lives as long as the file, and the headset
 * pushed by the first test is still there for the later ones.
 */
const list = [microphone('desk', true)]
const state = () => useDeviceStore.getState()
/**
 * The status dot is taken as the last element with the img role, and its label names the status.
 */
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
  // The store still says that the microphone is off here, so Ready shows that the flag is ignored
  // where no switch is drawn.
  render(<QmMicrophone isDisplayToggleBtn={false} />, { wrapper: AlertDialogProvider })
  expect(status()).toBe('Ready')
})

test('that the microphone is muted is said for as long as a recording gets nothing but silence', async () => {
  const [desk] = list
  const mute = async (isMuted: boolean) => {
    // Spreads the entry saved at the start, so only isMuted differs between calls.
    list[0] = { ...desk!, isMuted }
    await act(() => state().actions.init())
  }
  const notice = () => screen.queryByText(/The microphone is muted/)
  const views = [<NotificationProvider key="notices" />, <QmMicrophone key="microphone" isDisplayVoice />]
  render(views, { wrapper: AlertDialogProvider })
  await mute(true)
  await expect.poll(notice).not.toBeNull()
  await mute(false)
  await expect.poll(notice).toBeNull()
})

test('a running capture gets the next microphone when the one that the system had chosen is unplugged', async () => {
  const bridge = installBridge({
    'captureEngine.unmuteMicrophone': () => {},
    'captureEngine.switchMicrophone': () => {},
  })
  // The getter closes over `current`, which is declared further down. That works because it is
  // first called when the hook renders, after the assignment.
  const [recorderApp, getCurrentDeviceId] = [{ switchMicrophone() {} }, () => current]
  const shared = { active: true, audioPath: 'capture-engine', isCloseMicrophone: false, inputDevice: 'follow-system' }
  let current = 'headset'
  const routing = () => useMicrophoneRouting({ ...shared, recorderApp, getCurrentDeviceId, scope: 'app' })
  const { rerender } = renderHook(routing)
  // The chosen entry stays follow-system while the device behind it changes, so only the current
  // id can make the hook route again.
  current = 'desk'
  rerender()
  expect(bridge.callsTo('captureEngine.switchMicrophone')).toEqual([
    ['app', 'headset'],
    ['app', 'desk'],
  ])
})
