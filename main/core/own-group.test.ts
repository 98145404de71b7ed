/*
 * Feeds `isWritableByOthers` made-up account and group lists, to see whether it finds another
 * member behind the group that may write.
 */
import { readFileSync, type Stats, statSync } from 'node:fs'
import { userInfo } from 'node:os'
import { afterEach, expect, test, vi } from 'vitest'
import { isWritableByOthers } from './own-group'
// It reads files of its own when it is loaded.
import 'koffi'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs', { spy: true })
afterEach(() => void vi.restoreAllMocks())

const OURS = 4242
const place = process.env.QM_APP_USER_DATA_DIR as string

// In the last row a second name shares the number 4242, so looking only at the group called 'ann'
// would miss bob.
test.runIf(process.platform === 'linux').each([
  ['is their own alone', 'ann:x:4242:', false],
  ['has another member', 'ann:x:4242:bob', true],
  ['has another name, with a member of its own', 'ann:x:4242:\nteam:x:4242:bob', true],
])('what the group of an account may write is open to others when it %s', async (_case, groups, isOpen) => {
  const lists: Record<string, string> = {
    '/etc/passwd': `ann:x:${userInfo().uid}:${OURS}:::`,
    '/etc/group': groups,
  }
  // The group may write but the rest may not, so the answer hangs on the lists alone.
  const stats = { ...statSync(place), mode: 0o775, gid: OURS } as Stats
  // Paths other than these two read as empty.
  vi.mocked(readFileSync).mockImplementation((path) => lists[String(path)] ?? '')
  // Another stamp, or what was read before would count.
  vi.mocked(statSync).mockReturnValue({ mtimeMs: Math.random() } as Stats)
  expect(await isWritableByOthers(place, stats)).toBe(isOpen)
})
