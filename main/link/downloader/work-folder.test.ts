/*
 * Checks on Linux, with real folders under the application's directory, what happens to a work
 * folder when others may write beside it. The first test puts a private folder in its place and
 * looks at what the removal leaves. The second fakes the owner that opened files report, first for
 * all names and then only for work folders, so that a disk without owners can be told from a
 * stranger's folder.
 */
import { chmodSync, mkdirSync, readdirSync, renameSync } from 'node:fs'
import { open, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { I18nKey } from '@shared/i18n/keys'
import { expect, test, vi } from 'vitest'
import { inWorkFolder, removeWorkFolder } from './work-folder'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', { spy: true })

const SOMEBODY = 65_534

async function download(folder: string): Promise<string> {
  await writeFile(join(folder, 'talk.mp3'), 'sound')
  return join(folder, 'talk.mp3')
}

/** Has the folder's disk say that what is opened under these names belongs to somebody else. */
async function giveAway(isForeign: (name: string) => boolean) {
  const actual = await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises')
  vi.mocked(open).mockImplementation(async (path, ...how) => {
    const file = await actual.open(path, ...how)
    const state = await file.stat()
    // Only the owner is changed. The mode stays as the disk gives it, so openPrivate turns the
    // folder down for its owner alone.
    if (isForeign(basename(String(path)))) file.stat = async () => Object.assign(state, { uid: SOMEBODY }) as never
    return file
  })
}

test.runIf(CONFIG.isLinux)(
  'a private folder that somebody puts in the place of a work folder keeps its files',
  async () => {
    const shared = join(CONFIG.dirs.appDir, 'shared')
    const diaries = join(shared, 'diaries')
    mkdirSync(diaries, { recursive: true, mode: 0o700 })
    chmodSync(shared, 0o777)
    await writeFile(join(diaries, 'monday.txt'), 'mine')
    await writeFile(join(diaries, 'talk-task.mp3.part'), '')
    // The name is what workFolderOf builds for the id "task", so the removal takes this folder for
    // its own.
    const place = join(shared, '.quillmere-download-task')
    renameSync(diaries, place)
    await removeWorkFolder('task', shared)
    expect(readdirSync(place)).toEqual(['monday.txt'])
  },
)

test.runIf(CONFIG.isLinux)(
  'a shared folder takes downloads also on a disk that gives all files to one owner',
  async () => {
    const folder = join(CONFIG.dirs.appDir, 'network drive')
    mkdirSync(folder)
    // Unlike the mode given to mkdir, this one is not cut by the umask.
    chmodSync(folder, 0o777)
    await giveAway(() => true)
    expect(await inWorkFolder('task', folder, download)).toBe(join(folder, 'talk.mp3'))
    expect(readdirSync(folder)).toEqual(['talk.mp3'])

    // Now the work folder alone looks foreign, so the disk does keep owners and the download must
    // fail instead of going straight into the shared folder.
    await giveAway((name) => name.startsWith('.quillmere-download'))
    const { permissionDenied } = I18nKey.linkTranscription.errorMessages
    await expect(inWorkFolder('task', folder, download)).rejects.toThrow(permissionDenied)
  },
)
