/*
 * Runs `LogFile` against a real folder under a set clock, and checks which files are left and how
 * large they are.
 */
import { readdirSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { LogFile } from './log-file'

afterEach(() => vi.useRealTimers())

test('begins anew at 5 MiB and at local midnight, and keeps a month', async () => {
  const log = new LogFile(CONFIG.dirs.logDir)
  vi.setSystemTime(new Date(2030, 0, 1, 23, 59, 59))
  // With its newline each line is 1 MiB. Five fill the file to exactly the limit, which is still
  // allowed; the sixth moves it to `.old.log` and starts a new one.
  for (let line = 0; line < 6; line++) log.write('x'.repeat(1024 * 1024 - 1))
  vi.setSystemTime(new Date(2030, 0, 2, 0, 0, 1))
  log.write('x')
  const sizes = readdirSync(CONFIG.dirs.logDir).map((name) => [name, statSync(join(CONFIG.dirs.logDir, name)).size])
  expect(sizes).toEqual([
    ['2030-01-01-quillmere.log', 2 ** 20],
    ['2030-01-01-quillmere.old.log', 5 * 2 ** 20],
    ['2030-01-02-quillmere.log', 2],
  ])

  writeFileSync(join(CONFIG.dirs.logDir, '2020-notes.log'), '')
  // Thirty days before is January 2, so that day's file just stays and those of January 1 go. The
  // notes stay because their name does not fit the pattern.
  vi.setSystemTime(new Date(2030, 1, 1))
  log.write('a month later')
  const kept = ['2020-notes.log', '2030-01-02-quillmere.log', '2030-02-01-quillmere.log']
  // Old files are removed without waiting, hence the polling.
  await expect.poll(() => readdirSync(CONFIG.dirs.logDir)).toEqual(kept)
})

test('a folder that cannot be made fails nobody', () => {
  writeFileSync(join(CONFIG.dirs.appDir, 'file'), '')
  expect(() => new LogFile(join(CONFIG.dirs.appDir, 'file', 'logs')).write('x')).not.toThrow()
})
