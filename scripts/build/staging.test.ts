/*
 * Runs the launcher that `stageFfmpeg` writes against two fake ffmpegs, to show that it prefers
 * the one found at build time and otherwise searches the PATH.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { execa } from 'execa'
import { expect, onTestFinished, test, vi } from 'vitest'
import { stageFfmpeg } from './staging'

test.skipIf(process.platform === 'win32')('the ffmpeg of the build is used until it goes, then another', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-ffmpeg-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const pathTo = (name: string) => {
    mkdirSync(join(folder, name))
    // Echoes its own name and arguments. The two spaces in "a  b" survive only if the launcher
    // passes that argument on unsplit.
    writeFileSync(join(folder, name, 'ffmpeg'), `#!/bin/sh\necho "${name}: $*"\n`, { mode: 0o755 })
    return [join(folder, name), process.env.PATH].join(delimiter)
  }
  // The apostrophe in the folder's name also tests the launcher's quoting.
  vi.stubEnv('PATH', pathTo("the build's"))
  await stageFfmpeg({ folder })
  const launcher = join(folder, 'ffmpeg', 'ffmpeg')
  const env = { PATH: pathTo('another') }
  expect((await execa(launcher, ['-i', 'a  b'], { env })).stdout).toBe("the build's: -i a  b")
  rmSync(join(folder, "the build's"), { recursive: true })
  expect((await execa(launcher, ['-i', 'a  b'], { env })).stdout).toBe('another: -i a  b')
})
