/*
 * Checks what offerDictation writes into config.json: it adds the flag where there is none, and
 * keeps the user's own choice and a file it cannot parse.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { offerDictation } from './setup/dictation-flag.mjs'

test.runIf(process.platform === 'linux').each([
  ['a first start', undefined, '{"features":{"dictation":true}}'],
  ['an older folder', '\uFEFF{"theme":"dark"}', '{"theme":"dark","features":{"dictation":true}}'],
  ['a choice of the user', '{"features":{"dictation":false}}', '{"features":{"dictation":false}}'],
  ['a damaged file', '{"theme":', '{"theme":'],
])('what `npm start` makes of %s', (_case, before, after) => {
  const userData = mkdtempSync(join(tmpdir(), 'qm-flag-'))
  onTestFinished(() => rmSync(userData, { recursive: true }))
  const file = join(userData, 'data', 'config.json')
  // On a first start even the data folder is missing.
  if (before) {
    mkdirSync(join(userData, 'data'))
    writeFileSync(file, before)
  }
  offerDictation(userData)
  expect(readFileSync(file, 'utf8').replace(/\s/g, '')).toBe(after)
})
