/*
 * Checks that `prepareSourceAudio` gives audio only of the very file that its task was made for.
 * `taskOf` notes the marks of `talk.wav`, and what a test does to that file comes after this. The
 * tests share the one file, so those that move or cut it put it back at their end. At first its
 * folder lets other accounts write into it, later only its owner.
 */
import { execFileSync } from 'node:child_process'
import { chmodSync, mkdirSync, readFileSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { readMarks } from '@main/core/same-file'
import { fieldsOf } from '@main/watch/intake/known-files'
import type { KnownFile } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'
import { beforeAll, expect, test, vi } from 'vitest'
import { ffmpeg } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'
import { prepareSourceAudio } from './source-audio'

vi.mock('@platform', () => import('@platform/testing'))
// Keeps the real functions, but lets a single call of `symlink` be made to fail.
vi.mock('node:fs/promises', { spy: true })

const { appDir, cacheDir } = CONFIG.dirs
const folder = join(appDir, 'card')
const filePath = join(folder, 'talk.wav')

beforeAll(async () => {
  await installFfmpeg()
  for (const path of [cacheDir, folder]) mkdirSync(path)
  await ffmpeg('-f', 'lavfi', '-i', 'anoisesrc=d=3', '-ar', '16000', '-c:a', 'pcm_s16le', filePath)
  // Set apart from `mkdirSync`, whose mode the umask would narrow.
  chmodSync(folder, 0o777)
})

const taskOf = async (id: number) => {
  const file = { path: filePath, ...(await readMarks(filePath))! }
  return { id, ...fieldsOf(file), status: WatchTaskStatus.Pending } as Partial<KnownFile> as KnownFile
}

// Each row has an id of its own, and so another name for its copy in the cache.
test.runIf(CONFIG.isLinux).each([
  ['is ordinary', 1, () => {}],
  ['knows no links', 2, () => void vi.mocked(symlink).mockRejectedValueOnce(new Error('EPERM'))],
])('a file that others could replace is heard from a copy, also when the disk %s', async (_kind, id, prepare) => {
  await prepare()
  const wav = await prepareSourceAudio(await taskOf(id), new AbortController().signal)
  expect(wav).toEqual({ path: join(cacheDir, `${buildWatchTaskWavCacheName(id)}.wav`), duration: 3 })
})

test.runIf(CONFIG.isLinux).each([
  ['a link to a private recording', (diary: string) => symlinkSync(diary, filePath)],
  ['a private recording', (diary: string) => renameSync(diary, filePath)],
  ['a pipe', () => execFileSync('mkfifo', [filePath])],
])('%s that others put in the place of a file is not heard', async (_what, replace) => {
  const diary = join(folder, 'diary.wav')
  writeFileSync(diary, 'my words')
  // Has to come before the exchange, so that the marks are those of the real file.
  const task = await taskOf(3)
  renameSync(filePath, `${filePath}.away`)
  replace(diary)
  await expect(prepareSourceAudio(task, new AbortController().signal)).rejects.toThrow('fileNotFound')
  // Renaming also replaces the link, the diary or the pipe that lies there, so the next row starts
  // with the same file.
  renameSync(`${filePath}.away`, filePath)
})

test('a file that is just being copied to its place once more is not heard', async () => {
  chmodSync(folder, 0o700)
  const task = await taskOf(5)
  const sound = readFileSync(filePath)
  writeFileSync(filePath, sound.subarray(0, sound.length / 2))
  await expect(prepareSourceAudio(task, new AbortController().signal)).rejects.toThrow('fileNotFound')
  writeFileSync(filePath, sound)
})

// Writing the same bytes gives the file a new modification date, while `chmod` leaves that date as
// it was.
test.each([
  ['it does not count as heard', 'fileNotFound', (path: string) => writeFileSync(path, readFileSync(path))],
  ['with its old date, it is converted again', 'talk.wav', (path: string) => chmodSync(path, 0o600)],
])('when a file is copied to its place once more while it is converted, %s', async (_what, expected, copy) => {
  chmodSync(folder, 0o700)
  // Only the first conversion changes the file and answers `/half.wav`. A further call reaches the
  // real one.
  vi.spyOn(ffmpegAction, 'ensureWhisperFormat').mockImplementationOnce(async (path) => {
    copy(path)
    return { path: '/half.wav', isOriginal: false }
  })
  const wav = prepareSourceAudio(await taskOf(4), new AbortController().signal)
  // `String` turns an error into its text, so that one expectation fits both rows.
  expect(await wav.then(({ path }) => path, String)).toContain(expected)
})
