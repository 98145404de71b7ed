/*
 * Stubs the browser's devices and checks which constraints `openMicrophone` asks for. In the first
 * test the store lists system ids and the stub has the browser's, so some ids must be found by
 * name and place. Ids once found stay remembered across tests, so the second test needs a device
 * that the first has not opened.
 */
import { useDeviceStore } from '@renderer/store/devices.store'
import { afterEach, expect, test, vi } from 'vitest'
import { openMicrophone } from './open-microphone'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['by the id that the browser gave it', 'b1', 'b1'],
  ["by the name behind the system's id", 'alsa.desk', 'b1'],
  ['by its place among others of that name', 'alsa.usb-2', 'b3'],
  ['as the default one when it has gone', 'alsa.gone', undefined],
])('a microphone is opened %s', async (_case, device, exact) => {
  // With no tracks, the watchers of this stream unsubscribe at the next change of the store.
  const getUserMedia = vi.fn(async () => ({ getAudioTracks: () => [] }))
  const input = (deviceId: string, label: string) => ({ kind: 'audioinput', deviceId, label })
  const inputs = [
    input('default', 'Default'),
    input('b1', 'Desk'),
    input('b2', 'USB (0a:0b)'),
    input('b3', 'USB (0a:0b)'),
  ]
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices: async () => inputs, getUserMedia } })
  const listed = (value: string, label: string) => ({ value, label, default: false, isVirtual: false })
  // "alsa.usb-2" is the second entry called USB, and the second browser input of that name,
  // without its suffix, is b3.
  useDeviceStore.setState({
    inputDevices: [listed('alsa.desk', 'Desk'), listed('alsa.usb-1', 'USB'), listed('alsa.usb-2', 'USB')],
  })
  await openMicrophone(device, { channelCount: 1 }, () => {})
  const audio = exact ? { channelCount: 1, deviceId: { exact } } : { channelCount: 1 }
  expect(getUserMedia.mock.calls).toEqual([[{ audio, video: false }]])
})

test('a microphone that was opened before is opened without a look at the list, unless it has gone', async () => {
  const inputs = [{ kind: 'audioinput', deviceId: 'h1', label: 'Headset' }]
  const enumerateDevices = vi.fn(async () => inputs)
  const getUserMedia = vi.fn(async ({ audio }: { audio: { deviceId?: { exact: string } } }) => {
    const wanted = audio.deviceId?.exact
    if (wanted && !inputs.some(({ deviceId }) => deviceId === wanted)) throw new Error('OverconstrainedError')
    return { getAudioTracks: () => [] }
  })
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices, getUserMedia } })
  const open = () => openMicrophone('h1', {}, () => {})
  await open()
  await open()
  expect(enumerateDevices).toHaveBeenCalledOnce()
  // Emptied in place, since the stubs read this very array. The remembered id is now refused, a
  // new look finds nothing, and the microphone is asked for without an id.
  inputs.length = 0
  await open()
  expect(getUserMedia).toHaveBeenLastCalledWith({ audio: {}, video: false })
})
