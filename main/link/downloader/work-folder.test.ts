import { chmodSync, mkdirSync, readdirSync } from 'node:fs'
import { open, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { I18nKey } from '@shared/i18n/keys'
import { expect, test, vi } from 'vitest'
import { inWorkFolder } from './work-folder'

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
    if (isForeign(basename(String(path)))) file.stat = async () => Object.assign(state, { uid: SOMEBODY }) as never
    return file
  })
}

test.runIf(CONFIG.isLinux)(
  'a shared folder takes downloads also on a disk that gives all files to one owner',
  async () => {
    const folder = join(CONFIG.dirs.appDir, 'network drive')
    mkdirSync(folder)
    chmodSync(folder, 0o777)
    await giveAway(() => true)
    expect(await inWorkFolder('task', folder, download)).toBe(join(folder, 'talk.mp3'))
    expect(readdirSync(folder)).toEqual(['talk.mp3'])

    await giveAway((name) => name.startsWith('.quillmere-download'))
    const { permissionDenied } = I18nKey.linkTranscription.errorMessages
    await expect(inWorkFolder('task', folder, download)).rejects.toThrow(permissionDenied)
  },
)
