import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { CaptionFormat } from '@shared/export/formats'
import { expect, onTestFinished, test, vi } from 'vitest'
import { segmentsOf } from '../../../tests/support/library'
import { exportToFile } from './task-export'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', async (importOriginal) => ({
  ...(await importOriginal<typeof import('node:fs/promises')>()),
  link: async () => {
    throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' })
  },
}))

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
