/*
 * Checks that stored page data survives a failed write and that a damaged file reads as empty,
 * using a temporary folder.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { PageStorage } from './page-storage'

test('what found no room is saved later, and half a file counts as none', async () => {
  const root = mkdtempSync(join(tmpdir(), 'qm-stored-'))
  onTestFinished(() => rmSync(root, { recursive: true }))
  const file = join(root, 'later', 'stored.json')
  const storage = new PageStorage(file)
  storage.change('page', { theme: 'dark', language: 'de' })
  storage.change('page', { language: null })
  await storage.save()

  // Until now the folder was missing, so the earlier writes failed without rejecting.
  mkdirSync(join(root, 'later'))
  await storage.save()
  expect(new PageStorage(file).get('page')).toEqual({ theme: 'dark' })

  // The whole text takes 25 bytes, so 20 end inside "dark".
  writeFileSync(file, readFileSync(file).subarray(0, 20))
  expect(new PageStorage(file).get('page')).toEqual({})
})
