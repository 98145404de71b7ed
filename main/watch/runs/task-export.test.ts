import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { runMigrations } from '@main/core/database/migrate'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { CaptionFormat } from '@shared/export/formats'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { segmentsOf } from '../../../tests/support/library'
import { exportAutomatically, exportToFile } from './task-export'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', async (importOriginal) => ({
  ...(await importOriginal<typeof import('node:fs/promises')>()),
  link: async () => {
    throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' })
  },
}))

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
  const { exportedFilePath } = await exportAutomatically(watchTaskDb.findById(id)!, CaptionFormat.Text, folder)
  expect(exportedFilePath).toBe(join(folder, 'talk (1).txt'))
})
