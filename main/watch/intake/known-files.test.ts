import type { KnownFile } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { expect, test, vi } from 'vitest'
import { fieldsOf, isAbout } from './known-files'

vi.mock('@platform', () => import('@platform/testing'))

test.each([
  ['a declined recording that has grown is the same', Date.UTC(2026), true],
  ['one of another card is not, though their recorder sets no date of birth', Date.UTC(1980), false],
])('%s', (_rule, fileOrigin, isSame) => {
  const file = { path: '/card/REC0.wav', size: 9, hash: 'now', fileOrigin, fileModifiedAt: 2 }
  const known = { ...fieldsOf({ ...file, size: 5, hash: 'then' }), status: WatchTaskStatus.Skipped } as KnownFile
  expect(isAbout(file, known)).toBe(isSame)
})
