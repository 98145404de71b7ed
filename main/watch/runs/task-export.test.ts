import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runMigrations } from '@main/core/database/migrate'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { CaptionFormat } from '@shared/export/formats'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { segmentsOf } from '../../../tests/support/library'
import { exportAutomatically, exportToFile } from './task-export'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', async (importOriginal) => {
  const actual = await importOriginal<typeof import('node:fs/promises')>()
  const link = async () => {
    throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' })
  }
  return { ...actual, link, writeFile: vi.fn(actual.writeFile) }
})

beforeAll(runMigrations)

test('a transcript is also written to a memory card, where a file has one name only, and replaces nothing there', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'memory-card-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const write = (text: string) => {
    const task = { filePath: join(folder, 'talk.mp3'), fileName: 'talk.mp3', transcripts: segmentsOf(text) }
    return exportToFile(task, CaptionFormat.Text, folder, false)
  }
  expect([(await write('first')).type, (await write('second')).type]).toEqual(['written', 'conflict'])
  expect([readdirSync(folder), readFileSync(join(folder, 'talk.txt'), 'utf8')]).toEqual([['talk.txt'], 'first\n'])
})

test.runIf(process.platform !== 'win32')('a pipe under the name of a transcript holds up nobody', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pipe-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  execFileSync('mkfifo', [join(folder, 'talk.txt')])
  const fields = { watchConfigId: 1, filePath: join(folder, 'talk.mp3'), fileName: 'talk.mp3', fileHash: '' }
  const { id } = watchTaskDb.create({ ...fields, transcripts: segmentsOf('hello') })
  const { exportedFilePath } = await exportAutomatically(watchTaskDb.findById(id)!, CaptionFormat.Text, folder, false)
  expect(exportedFilePath).toBe(join(folder, 'talk (1).txt'))
})

test.each([
  ['stays', false, { 'REC0.txt': 'third', 'REC0 (1).txt': 'first', 'REC0 (2).txt': 'second' }],
  ['is deleted', true, { 'REC0.txt': 'first', 'REC0 (1).txt': 'second', 'REC0 (2).txt': 'third' }],
])('each recording of one name keeps its text where the source %s', async (_what, isSourceDeleted, texts) => {
  const folder = mkdtempSync(join(tmpdir(), 'recorder-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = { filePath: join(folder, 'REC0.mp3'), fileName: 'REC0.mp3', fileHash: '' }
  for (const [index, said] of ['first', 'second', 'third'].entries()) {
    const words = { transcripts: segmentsOf(said), fileOrigin: index }
    const { id } = watchTaskDb.create({ watchConfigId: 1, ...file, ...words })
    // The second time, as after a crash.
    for (const _time of [1, 2]) {
      const task = watchTaskDb.findById(id)!
      watchTaskDb.update(id, await exportAutomatically(task, CaptionFormat.Text, folder, isSourceDeleted))
    }
  }
  const written = readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8').trim()])
  expect(Object.fromEntries(written)).toEqual(texts)
})

test.runIf(process.platform === 'linux')('a private file that others put in the place of an export stays', async () => {
  const team = mkdtempSync(join(tmpdir(), 'team-'))
  onTestFinished(() => rmSync(team, { recursive: true }))
  const [folder, moved] = [join(team, 'exports'), join(team, 'moved')]
  mkdirSync(folder)
  const fields = { watchConfigId: 1, filePath: join(team, 'talk.mp3'), fileName: 'talk.mp3', fileHash: '' }
  const { id } = watchTaskDb.create({ ...fields, transcripts: segmentsOf('first') })
  const write = () => exportAutomatically(watchTaskDb.findById(id)!, CaptionFormat.Text, folder, false)
  watchTaskDb.update(id, { ...(await write()), transcripts: segmentsOf('second') })
  vi.mocked(writeFile).mockImplementationOnce(async (...call) => {
    renameSync(folder, moved)
    mkdirSync(folder)
    writeFileSync(join(folder, 'talk.txt'), 'mine')
    await writeFile(...call)
  })
  await write()
  expect([folder, moved].map((each) => readFileSync(join(each, 'talk.txt'), 'utf8'))).toEqual(['mine', 'second\n'])
})
