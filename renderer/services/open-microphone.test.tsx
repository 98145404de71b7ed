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
  useDeviceStore.setState({
    inputDevices: [listed('alsa.desk', 'Desk'), listed('alsa.usb-1', 'USB'), listed('alsa.usb-2', 'USB')],
  })
  await openMicrophone(device, { channelCount: 1 }, () => {})
  const audio = exact ? { channelCount: 1, deviceId: { exact } } : { channelCount: 1 }
  expect(getUserMedia.mock.calls).toEqual([[{ audio, video: false }]])
})
