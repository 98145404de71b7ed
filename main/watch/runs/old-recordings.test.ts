import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { runMigrations } from '@main/core/database/migrate'
import { readMarks } from '@main/core/same-file'
import { fieldsOf } from '@main/watch/intake/known-files'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { beforeAll, expect, test, vi } from 'vitest'
import { ffmpeg, recordSpeech, SENTENCES } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'
import { listenToOld, mayBeOld } from './old-recordings'

vi.mock('@platform', () => import('@platform/testing'))

const folder = mkdtempSync(join(tmpdir(), 'old-recordings-'))
const [one, two, three, four, five] = SENTENCES
let watchConfigId = 0

beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg()])
  return () => rmSync(folder, { recursive: true })
})

async function addTask(filePath: string, status: WatchTaskStatus) {
  const fields = { ...fieldsOf({ path: filePath, ...(await readMarks(filePath))! }), watchConfigId, status }
  return watchTaskDb.findById(watchTaskDb.create(fields).id)!
}

test.each<[string, string, string[], boolean]>([
  ['a declined one in another format', 'new.mp3', ['-b:a', '24k', '-ar', '22050'], true],
  ['a declined one without its noise, and louder', 'new.wav', ['-af', 'afftdn,loudnorm', '-ar', '16000'], true],
  ['a declined one without its first seconds', 'new.m4a', ['-ss', '5'], true],
  ['the next one of the same length', 'new.wav', [], false],
  ['the next one of the same name', 'old.wav', [], false],
])('whether a source may be an old recording: %s', async (_what, name, changes, isOld) => {
  watchConfigId++
  const path = await recordSpeech(join(folder, 'old.wav'), [one, two, three], '-t', '14')
  await addTask(path, WatchTaskStatus.Skipped)
  await listenToOld(watchConfigId)
  const next = await recordSpeech(join(folder, 'next.wav'), [four, five, four], '-t', '14')
  const source = join(folder, `source${extname(name)}`)
  await ffmpeg('-i', isOld ? path : next, ...changes, source)
  await ffmpeg('-i', source, '-c', 'copy', join(folder, name))
  const task = await addTask(join(folder, name), WatchTaskStatus.Completed)
  // A copy may go as long as the recording is there.
  if (name !== 'old.wav') expect(await mayBeOld(task)).toBe(false)
  if (name !== 'old.wav') rmSync(path)
  expect(await mayBeOld(task)).toBe(isOld)
})
