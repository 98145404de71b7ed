/*
 * Tries the writing and sweeping of files on a real disk, above all where others may write to the
 * same folder. Each test sets up what another user or a running save could leave there, runs one
 * of the helpers, and then looks at which files survive.
 */
import {
  chmodSync,
  chownSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { sweepAside, writeAside, writeProbe } from './files'

vi.mock('@platform', () => import('@platform/testing'))

// Only root may give a folder to another user. Where `getuid` does not exist, the comparison is
// false and the test is skipped.
test.runIf(process.getuid?.() === 0)('what others have aside in a shared folder stays', async () => {
  const folder = join(CONFIG.dirs.appDir, 'shared')
  // Needs exactly twelve hex digits to match `ASIDE_NAME`; with any other name the sweep would
  // pass it by, whoever owns it.
  const left = join(folder, '.partial-0123456789ab')
  mkdirSync(join(left, 'inner'), { recursive: true })
  chmodSync(folder, 0o775)
  chownSync(left, 4321, 4321)
  await sweepAside(folder)
  expect(existsSync(left)).toBe(true)
  chownSync(left, 0, 0)
  await sweepAside(folder)
  expect(existsSync(left)).toBe(false)
})

test('what is still being written is no leftover, whatever its date', async () => {
  const film = join(CONFIG.dirs.appDir, 'film.mp4')
  await writeAside(film, async (aside) => {
    writeFileSync(aside, 'whole')
    // Without a time, the sweep spares nothing for its date, so only the name noted in
    // `beingWritten` protects this file. Were it removed, the save would fail.
    await sweepAside(CONFIG.dirs.appDir)
  })
  expect(readFileSync(film, 'utf8')).toBe('whole')
})

test('trying out a folder harms no file behind a planted link', async () => {
  const [mine, planted] = ['mine.txt', 'planted'].map((name) => join(CONFIG.dirs.appDir, name)) as [string, string]
  writeFileSync(mine, 'my words')
  symlinkSync(mine, planted)
  // `O_NOFOLLOW` makes the opening fail at the link. The probe is removed even then, so the file
  // behind it must survive both steps.
  await expect(writeProbe(planted, 'ok')).rejects.toThrow('ELOOP')
  expect(readFileSync(mine, 'utf8')).toBe('my words')
})

test.runIf(CONFIG.isLinux)(
  'a failed save in a shared folder empties nothing that others have put in its place',
  async () => {
    const [shared, diary] = [join(CONFIG.dirs.appDir, 'team'), join(CONFIG.dirs.appDir, 'team/diary')]
    mkdirSync(diary, { recursive: true })
    writeFileSync(join(diary, 'secret.txt'), '')
    chmodSync(shared, 0o777)
    const saving = writeAside(join(shared, 'a.txt'), async (aside) => {
      // Nothing exists under the aside name yet, so the diary can take it. The cleanup after the
      // error then meets a folder that `writeAside` never made.
      renameSync(diary, aside)
      throw new Error('ENOSPC')
    })
    await expect(saving).rejects.toThrow('ENOSPC')
    // Searches by file name at any depth, since the diary no longer has its old name.
    expect(readdirSync(shared, { recursive: true }).join()).toContain('secret.txt')
  },
)
