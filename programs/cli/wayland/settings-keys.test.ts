/*
 * Calls the Press method that SettingsKeys offers on the bus, as GNOME's command would, and counts
 * the reports. The fake connection hands the exported interface to the test, and time is fake.
 */
import type { Bus } from '@platform/linux/bus'
import { addToSettings, readKeyRepeat } from '@platform/linux/desktop-keys'
import { expect, test, vi } from 'vitest'
import { SettingsKeys } from './settings-keys'

vi.mock('@platform/linux/desktop-keys')
vi.mock('dbus-native', () => ({ default: { defineInterface: (ours: object) => ours } }))

interface Ours {
  methods: { Press: { handler(call: { id: string }): void } }
}

// Calls that are closer than the longer of delay and interval, plus 200 ms, are one press. The
// first case allows 1200, so 1100 is a repetition; by the 700 from bind() it would be a second
// press. Where none is repeated the limit is 0, and 250 counts anew.
test.each([
  ['held keys, which are repeated late, are one press', { delay: 1000, interval: 30 }, [0, 1100, 1130], 1],
  ['two taps are two where none is repeated', undefined, [0, 250], 2],
])('GNOME calls for each repetition: %s', async (_rule, repeat, calls, presses) => {
  vi.useFakeTimers()
  vi.mocked(addToSettings).mockResolvedValue(['<Control><Alt>v'])
  // Its user has changed that since dictation was switched on.
  vi.mocked(readKeyRepeat).mockResolvedValueOnce({ delay: 500, interval: 30 }).mockResolvedValue(repeat)
  const offered: Ours[] = []
  const connect = async () => ({ export: async (_path: string, ours: Ours) => void offered.push(ours) })
  const report = vi.fn()
  const keys = new SettingsKeys({ connect, call: async () => {} } as unknown as Bus, report)
  await keys.bind([{ id: 'toggle', key: '', longPress: 0, doubleClick: 0, enabled: true, interception: true }], {})
  const start = Date.now()
  for (const at of calls) {
    await vi.advanceTimersByTimeAsync(start + at - Date.now())
    offered[0]?.methods.Press.handler({ id: 'toggle' })
  }
  expect(report).toHaveBeenCalledTimes(presses)
  vi.useRealTimers()
})
