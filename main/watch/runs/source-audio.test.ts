import { chmodSync, mkdirSync } from 'node:fs'
import { readlink, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { ffmpeg } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'
import { prepareSourceAudio } from './source-audio'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', { spy: true })

const { appDir, cacheDir } = CONFIG.dirs
const folder = join(appDir, 'card')
const filePath = join(folder, 'talk.wav')

beforeAll(async () => {
  await installFfmpeg()
  for (const path of [cacheDir, folder]) mkdirSync(path)
  await ffmpeg('-f', 'lavfi', '-i', 'anoisesrc=d=3', '-ar', '16000', '-c:a', 'pcm_s16le', filePath)
  chmodSync(folder, 0o777)
})

test.runIf(CONFIG.isLinux).each([
  ['is ordinary', 1, () => {}],
  ['knows no links', 2, () => void vi.mocked(symlink).mockRejectedValueOnce(new Error('EPERM'))],
  [
    'knows no capitals, and spells a folder as others did',
    3,
    async () => {
      const actual = await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises')
      const asOthersDid = async (path: string) => (await actual.readlink(path)).replace(folder, join(appDir, 'CARD'))
      vi.mocked(readlink).mockImplementation(asOthersDid as typeof readlink)
      onTestFinished(() => void vi.mocked(readlink).mockReset())
    },
  ],
])('a file that others could replace is heard from a copy, also when the disk %s', async (_kind, id, prepare) => {
  await prepare()
  const wav = await prepareSourceAudio({ id, filePath }, folder, new AbortController().signal)
  expect(wav).toEqual({ path: join(cacheDir, `${buildWatchTaskWavCacheName(id)}.wav`), duration: 3 })
})
