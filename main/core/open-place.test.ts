/*
 * Tests `writeAsideByProgram` with a callback in the place of the other program. What counts is
 * which path the callback is handed and in which folder its words end up, both when links can be
 * made and when they cannot, and when the folder is moved during the write.
 */
import { chmodSync, mkdirSync, readdirSync, readFileSync, renameSync } from 'node:fs'
import { symlink, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { writeAsideByProgram } from './open-place'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', { spy: true })

test.runIf(CONFIG.isLinux)('a program can write into a shared folder, also when our own has no links', async () => {
  const shared = join(CONFIG.dirs.appDir, 'shared')
  mkdirSync(shared)
  // The umask would have taken the others' right to write from `mkdirSync`, and without it the
  // folder would not count as shared.
  chmodSync(shared, 0o777)
  const folders: string[] = []
  for (const hasLinks of [true, false]) {
    // Fails a single call, so `underOwnName` falls back to handing out the aside path itself.
    if (!hasLinks) vi.mocked(symlink).mockRejectedValueOnce(new Error('EPERM'))
    await writeAsideByProgram(join(shared, `${hasLinks}.txt`), async (aside) => {
      folders.push(basename(dirname(aside)))
      await writeFile(aside, 'words')
    })
    expect(readFileSync(join(shared, `${hasLinks}.txt`), 'utf8')).toBe('words')
  }
  // With a link, the program sees a path in the user's output folder. Without one, it sees the
  // path through the open folder, whose last part is a descriptor number.
  expect(folders).toEqual(['output-json', expect.stringMatching(/^\d+$/)])
  expect(readdirSync(shared).sort()).toEqual(['false.txt', 'true.txt'])
  const replacing = writeAsideByProgram(join(shared, 'true.txt'), (aside) => writeFile(aside, 'new'), { isNew: true })
  await expect(replacing).rejects.toThrow('already exists')
  expect(readFileSync(join(shared, 'true.txt'), 'utf8')).toBe('words')
})

test.runIf(CONFIG.isLinux)(
  "what a program writes stays in the user's own folder, also when others move that",
  async () => {
    const team = join(CONFIG.dirs.appDir, 'team')
    const [mine, moved] = [join(team, 'mine'), join(team, 'moved')]
    mkdirSync(mine, { recursive: true })
    chmodSync(team, 0o777)
    await writeAsideByProgram(join(mine, 'talk.m4a'), async (aside) => {
      // `mine` is not open itself, but `team` above it is, so it counts as shared. The words
      // follow the folder that was opened, not the new one under its old name.
      renameSync(mine, moved)
      mkdirSync(mine)
      await writeFile(aside, 'sound')
    })
    expect([readdirSync(mine), readdirSync(moved)]).toEqual([[], ['talk.m4a']])
  },
)
