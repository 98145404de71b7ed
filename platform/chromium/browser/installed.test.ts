/*
 * Runs the browser search with a temporary folder as both PATH and home, rewriting one script
 * between two searches so that its text alone decides.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { installedBrowser } from './installed.mjs'

test.skipIf(process.platform !== 'linux')('a snap is no browser for us, whatever starts it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-browsers-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'chromium')
  const found = () => installedBrowser({ platform: 'linux', env: { PATH: folder }, home: folder })
  writeFileSync(file, '#!/bin/sh\nexec /usr/lib/chromium/chromium "$@"\n')
  expect(found()).toBe(file)
  writeFileSync(file, '#!/bin/sh\n[ -x /snap/bin/chromium ] || exit 1\nexec /snap/bin/chromium "$@"\n')
  // Not compared with undefined, because the search also looks in /usr/bin and may find a browser
  // there.
  expect(found()).not.toBe(file)
})
