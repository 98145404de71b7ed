/*
 * Plays another account that meddles with folders and links while `hold`, and what is built on it,
 * works on them. The cases need real Linux paths and owners, and those that give things to account
 * 4321 run only as root.
 */
import { execFileSync } from 'node:child_process'
import { chmodSync, lchownSync, mkdirSync, readdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import koffi from 'koffi'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { hold, readText } from './open-folder'
import { removeTree } from './remove'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', { spy: true })

test.runIf(CONFIG.isLinux)(
  'a folder that turns into a link while it is removed costs nothing behind that link',
  async () => {
    const [model, papers] = ['model', 'papers'].map((name) => join(CONFIG.dirs.appDir, name)) as [string, string]
    for (const folder of [model, papers]) {
      mkdirSync(folder)
      writeFileSync(join(folder, 'a.txt'), 'a')
    }
    // The swap happens at the moment of listing, when the folder has been found but nothing in it
    // removed. The entry must then go from the folder that was moved away, while the file of the
    // same name behind the new link stays.
    vi.mocked(readdir).mockImplementationOnce(async () => {
      renameSync(model, `${model}-away`)
      symlinkSync(papers, model)
      return ['a.txt'] as never
    })
    await expect(removeTree(model)).rejects.toThrow('ENOTDIR')
    expect([readdirSync(papers), readdirSync(`${model}-away`)]).toEqual([['a.txt'], []])
  },
)

test.runIf(CONFIG.isLinux && process.getuid?.() === 0)(
  'a link of others is followed on the way that the user has chosen, but not at its end; no pipe is waited for',
  async () => {
    const top = join(CONFIG.dirs.appDir, 'top')
    mkdirSync(join(top, 'notes/today'), { recursive: true })
    writeFileSync(join(top, 'notes/today/a.txt'), 'words')
    symlinkSync('notes', join(top, 'own'))
    symlinkSync(join(top, 'own'), join(top, 'foreign'))
    // A link has an owner of its own, and `lchownSync` changes that one rather than the owner of
    // the folder it leads to.
    lchownSync(join(top, 'foreign'), 4321, 4321)
    expect(await readText(join(top, 'own/today/a.txt'))).toBe('words')
    const path = join(top, 'foreign/today/a.txt')
    // Names are still left after 'foreign' and the path starts at the root, so the link counts as
    // the user's choice. It leads on through 'own' to 'notes'.
    expect(await readText(path)).toBe('words')
    // The same path is refused once guarded, since then no foreign link on the way is accepted.
    await expect(hold(path, async () => {}, { isGuarded: true })).rejects.toThrow('pathNotAllowed')
    // Here the foreign link is the last name, which is refused even without a guard.
    await expect(hold(join(top, 'foreign'), async () => {})).rejects.toThrow('pathNotAllowed')
    await hold(top, async ({ place }) => {
      // `place` starts with a descriptor under /proc, not at the root, so links below it are no
      // longer the user's choice.
      await expect(readText(join(place, 'foreign/today/a.txt'))).rejects.toThrow('pathNotAllowed')
    })

    execFileSync('mkfifo', [join(top, 'pipe')])
    // The type is checked on a handle that does not open the pipe for reading; otherwise this
    // would hang.
    await expect(readText(join(top, 'pipe'))).rejects.toThrow('not a file')
  },
)

/** Lets account 4321 write, as `setfacl -m u:4321:rwx` does: version 2, then a kind, its rights and an id each. */
function letAnotherWrite(folder: string): void {
  const rows = [
    [1, 7],
    [2, 7, 4321],
    [4, 7],
    [16, 7],
    [32, 5],
  ]
  // Four bytes of version, then eight for each row: 44 in all.
  const list = Buffer.from([2, 0, 0, 0, ...new Uint8Array(8 * rows.length)])
  for (const [index, [kind = 0, rights = 0, id = 0xffffffff]] of rows.entries()) {
    // The inner calls run first, and each returns the offset after what it wrote. For the second
    // row the kind goes to 12, the rights to 14 and the id to 16; a row without an id gets
    // 0xffffffff.
    list.writeUInt32LE(id, list.writeUInt16LE(rights, list.writeUInt16LE(kind, 4 + 8 * index)))
  }
  const setxattr = koffi.load('libc.so.6').func('int setxattr(const char *, const char *, void *, size_t, int)')
  expect(setxattr(folder, 'system.posix_acl_access', list, list.length, 0)).toBe(0)
}

// Each row has mode, owner, group and the expected answer. The last has the same mode and owners
// as the one about the account's own group, so only the added access list can turn its answer to
// true.
test.runIf(CONFIG.isLinux && process.getuid?.() === 0).each([
  ['a folder of ours', 0o755, 0, 0, false],
  ['one in which all may write', 0o777, 0, 0, true],
  ['one in which each may change only what is their own', 0o1777, 0, 0, false],
  ["one in which the account's own group may write", 0o775, 0, 0, false],
  ['one in which another group may write', 0o775, 0, 4321, true],
  ["somebody else's", 0o755, 4321, 4321, true],
  ['one in which a colleague may write', 0o775, 0, 0, true, letAnotherWrite],
] as const)('others may replace a file in %s, or not', async (name, mode, owner, group, isOpen, share?) => {
  const folder = join(CONFIG.dirs.appDir, name)
  mkdirSync(folder)
  writeFileSync(join(folder, 'a.txt'), '')
  // Set separately, because the umask would cut write rights from a mode given to `mkdirSync`.
  chmodSync(folder, mode)
  lchownSync(folder, owner, group)
  share?.(folder)
  // `hold` adds up the answer over the whole way, so false also requires that nobody else can
  // replace a folder above this one.
  expect(await hold(join(folder, 'a.txt'), async ({ isOpenToOthers }) => isOpenToOthers)).toBe(isOpen)
})
