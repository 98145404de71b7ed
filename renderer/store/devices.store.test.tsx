/*
 * Runs the real device store against a stubbed `navigator.mediaDevices` and the page's local
 * storage. Each `plugIn` replaces the connected devices and lists them anew, and its answer is the
 * notification that `init` gives. The tests share one store, which is reset before each of them,
 * and within a test the steps build on each other.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useDeviceStore } from './devices.store'

/**
 * Kept as a function, since every call has to read the state of that moment.
 */
const state = useDeviceStore.getState
const input = (deviceId: string, groupId: string, label = deviceId) => ({
  kind: 'audioinput',
  deviceId,
  groupId,
  label,
})
const SYSTEM = [input('default', 'B'), input('communications', 'A'), { ...input('speaker', 'A'), kind: 'audiooutput' }]
/**
 * The part in brackets is expected to be gone from the listed label.
 */
const HEADSET = input('headset', 'A', 'Headset (046d:0825)')
const LOOP = input('loop', 'B', 'Virtual Cable (0001:0002)')

/**
 * The arguments are all the microphones there are, not additional ones. With none, only the system
 * entries remain.
 */
function plugIn(...inputs: object[]) {
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices: async () => [...SYSTEM, ...inputs] } })
  return state().actions.init()
}

async function restart() {
  const saved = localStorage.getItem('device-storage') ?? ''
  // Resetting the state also writes it to storage, so the saved text is read before this and put
  // back after it. Otherwise the rehydration would find only the initial state.
  useDeviceStore.setState(useDeviceStore.getInitialState(), true)
  localStorage.setItem('device-storage', saved)
  await useDeviceStore.persist.rehydrate()
}

beforeEach(() => void useDeviceStore.setState(useDeviceStore.getInitialState()))

test('lists real inputs after the entry that follows the system, and starts with the default one', async () => {
  expect(await plugIn(HEADSET, LOOP)).toBeNull()
  expect(state()).toMatchObject({
    inputDevice: 'loop',
    inputDevices: [
      { value: 'follow-system', isFollowSystem: true },
      { value: 'headset', label: 'Headset', default: false, isVirtual: false },
      { value: 'loop', label: 'Virtual Cable', default: true, isVirtual: true },
    ],
  })
  state().actions.setAudioDevice('follow-system')
  // The unknown value leaves 'follow-system' chosen, which resolves to the default input, 'loop'.
  state().actions.setAudioDevice('not listed')
  expect(state().actions.getCurrentDeviceId()).toBe('loop')
  expect(await plugIn()).toBeNull()
  // Following the system is kept without any microphone, but there is no device to open.
  expect([state().inputDevice, state().actions.getCurrentDeviceId()]).toEqual(['follow-system', ''])
})

test('falls back when the chosen microphone goes, and is switched off only while none is left', async () => {
  await plugIn(HEADSET, LOOP)
  expect(await plugIn(HEADSET)).toEqual({
    type: 'fallback-to-default',
    previousDeviceLabel: 'Virtual Cable',
    nextDeviceLabel: 'Headset',
  })
  // The store switches the microphone off by itself here, and that has to survive the restart and
  // end once a headset is found.
  expect(await plugIn()).toEqual({ type: 'disable-microphone', previousDeviceLabel: 'Headset' })
  await restart()
  expect(state()).toMatchObject({ inputDevice: '', isCloseMicrophone: true })
  expect(await plugIn(HEADSET)).toBeNull()
  expect(state()).toMatchObject({ inputDevice: 'headset', isCloseMicrophone: false })
  // The one that was chosen is back.
  expect(await plugIn(HEADSET, LOOP)).toBeNull()
  // 'loop' went two listings and a restart ago, so the store must have remembered it all that
  // time.
  expect(state().inputDevice).toBe('loop')

  // What the user has switched off stays off.
  state().actions.closeMicrophone(true)
  await plugIn()
  await plugIn(HEADSET)
  expect(state()).toMatchObject({ inputDevice: 'headset', isCloseMicrophone: true })
})

test('whoever chooses to follow the system while there is no microphone is heard once there is one', async () => {
  await plugIn()
  state().actions.setAudioDevice('follow-system')
  expect(await plugIn(HEADSET)).toBeNull()
  expect(state()).toMatchObject({ inputDevice: 'follow-system', isCloseMicrophone: false })
})

test('a microphone that only has another id stays chosen', async () => {
  await plugIn(HEADSET, LOOP)
  state().actions.setAudioDevice('headset')
  // Only the id differs from the earlier headset; label and group are the same. The order is
  // changed too, so position cannot explain the match.
  expect(await plugIn(LOOP, { ...HEADSET, deviceId: 'alsa.headset' })).toBeNull()
  expect(state().inputDevice).toBe('alsa.headset')
})

test('a microphone chosen while the list is being made stays chosen', async () => {
  await plugIn(HEADSET, LOOP)
  // Not awaited, so the choice below falls between the request for the list and its arrival. An
  // `init` that read the state too early would write 'loop' back.
  const listing = plugIn(HEADSET, LOOP)
  state().actions.setAudioDevice('headset')
  await listing
  expect(state().inputDevice).toBe('headset')
})
