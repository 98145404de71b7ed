/*
 * Checks how the printed registry answer becomes a microphone status, and which settings pages
 * open. A fake runner stands in for the system's programs.
 */
import { expect, test, vi } from 'vitest'
import { createPrivacy } from './privacy'

test.each([
  ['    Value    REG_SZ    Deny\r\n', 'denied'],
  ['    Value    REG_SZ    Allow\r\n', 'granted'],
  [undefined, 'unknown'],
])('Windows printing %j means a microphone that is %s', async (output, status) => {
  // Without output the runner rejects, as a failing query would, and that must end as "unknown".
  const privacy = createPrivacy('win32', async () => output ?? Promise.reject(new Error('No such key')))
  expect(await privacy.getMediaAccessStatus('microphone')).toBe(status)
  expect(await privacy.getMediaAccessStatus('screen')).toBe('unknown')
})

test('settings open only where the system has such a page', async () => {
  const run = vi.fn(async () => '')
  await createPrivacy('linux', run).openSettings('microphone')
  await createPrivacy('win32', run).openSettings('screen')
  await createPrivacy('darwin', run).openSettings('screen')
  // Exactly one call: Linux has no pages, and Windows has none for the screen.
  expect(run.mock.calls).toEqual([['open', [expect.stringMatching(/Privacy_ScreenCapture$/)]]])
})
