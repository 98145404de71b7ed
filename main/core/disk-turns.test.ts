/*
 * Plays a hanging disk with a promise that settles only on the test's word, and moves a fake clock
 * past the 15 seconds of patience. The steps build on each other, since the module keeps its
 * queues and its set of hanging disks between them: the disk hangs, comes back, is busy with a
 * long read, then hangs again.
 */
import { symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { isAnswering, lookInTurn, lookUnlessHanging } from './disk-turns'
import { pathExists } from './files'

vi.mock('./files', { spy: true })

afterEach(() => void vi.useRealTimers())

test('of all who ask a disk that hangs, one keeps a thread busy; other disks answer', async () => {
  vi.useFakeTimers()
  let answer = (_text: string) => {}
  const ask = vi.fn(() => new Promise<string>((resolve) => (answer = resolve)))
  const link = join(CONFIG.dirs.appDir, 'network')
  symlinkSync('/dev/shm', link)
  const asked = Array.from({ length: 9 }, (_, file) =>
    lookUnlessHanging(join(file % 2 ? link : '/dev/shm', `${file}`), ask),
  )
  // Handlers must be attached before the clock moves, or the rejections would count as unhandled.
  const answers = Promise.allSettled(asked)
  const patient = lookInTurn('/dev/shm/watched', async () => 'there')
  await vi.advanceTimersByTimeAsync(60_000)
  expect((await answers).map(({ status }) => status)).toEqual(Array(9).fill('rejected'))
  await expect(lookUnlessHanging('/dev/shm/10', ask)).rejects.toThrow('/dev/shm')
  expect(ask).toHaveBeenCalledOnce()
  expect(await Promise.all(['/dev/shm/11', link, CONFIG.dirs.appDir].map(isAnswering))).toEqual([false, false, true])
  expect(await lookUnlessHanging(CONFIG.dirs.appDir, async () => 'there')).toBe('there')

  // Eight looks have timed out but still queue ahead of `patient`. Each calls `ask` in its turn,
  // and with the old promise would block the rest.
  ask.mockResolvedValue('there')
  answer('late')
  expect(await patient).toBe('there')
  expect(await lookUnlessHanging('/dev/shm/10', ask)).toBe('there')
  // Somebody else reads there.
  void lookInTurn('/dev/shm/folder', () => new Promise(() => {}))
  // The last answer is under a second old, so this goes through `quickTurns`, past the endless
  // read. A missing file is an answer too.
  expect(await isAnswering('/dev/shm/no-such-file')).toBe(true)
  // A moment later, the disk hangs again.
  vi.mocked(pathExists).mockReturnValueOnce(new Promise(() => {}))
  const late = isAnswering('/dev/shm/film.mp4')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await late).toBe(false)
})
