/*
 * Runs the real fetch script against a local server, with a temporary home in which two versions
 * are already installed. Small shell scripts stand in for the browser, and the test follows which
 * versions are left after each run.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { findBrowser } from '@platform/chromium/browser/command'
import { executableIn, fetchedBrowsers, fetchedVersions } from '@platform/chromium/browser/installed.mjs'
import { execa } from 'execa'
import { expect, onTestFinished, test } from 'vitest'
import { sendFile, serve } from '../tests/support/file-server'
import { writeZip } from './build/zip'
import { ROOT } from './setup/folders.mjs'

/**
 * Hands its arguments on to the browser that this machine has, so that it really starts.
 */
const WORKS = `#!/bin/sh\nexec '${findBrowser()}' "$@"\n`
const FAILS = '#!/bin/sh\nexit 1\n'

test.skipIf(process.platform !== 'linux')('a fetched browser makes way for a newer one that starts', async () => {
  const home = mkdtempSync(join(tmpdir(), 'quillmere-fetched-'))
  onTestFinished(() => rmSync(home, { recursive: true }))
  const machine = { platform: process.platform, env: {}, home }
  const folder = fetchedBrowsers(machine)
  for (const version of ['99.0.0.1', '100.0.0.9']) {
    const executable = executableIn(join(folder, version))
    mkdirSync(dirname(executable), { recursive: true })
    writeFileSync(executable, WORKS, { mode: 0o755 })
  }

  let version = ''
  // Version and archive are looked up at each request, so one server does for all the runs.
  const site = await serve((request, response) => {
    const answer = request.url?.endsWith('.json')
      ? Buffer.from(JSON.stringify({ channels: { Stable: { version } } }))
      : readFileSync(join(home, 'archive.zip'))
    sendFile(answer)(request, response)
  })
  const renewTo = async (newest: string, program: string) => {
    version = newest
    const content = Buffer.from(program)
    await writeZip(join(home, 'archive.zip'), [{ name: 'chrome-linux64/chrome', content, mode: 0o100755 }])
    const script = join(ROOT, 'scripts', 'setup', 'fetch-browser.ts')
    const env = { HOME: home, XDG_CACHE_HOME: '', QM_BROWSER_MIRROR: site.url }
    // A failing run is expected too, so its exit code comes back as a value instead of an
    // exception.
    const { exitCode } = await execa('node', ['--import', 'tsx', script, '--renew'], { cwd: ROOT, env, reject: false })
    return [exitCode, ...fetchedVersions(machine)]
  }

  // What was the newest may still be in use. It goes the next time.
  expect(await renewTo('100.0.0.10', WORKS)).toEqual([0, '100.0.0.10', '100.0.0.9'])
  expect(await renewTo('101.0.0.1', FAILS)).toEqual([1, '100.0.0.10'])
  expect(existsSync(join(folder, '101.0.0.1.new'))).toBe(false)
  const asked = site.requests.length
  // A version that has failed once is not downloaded again: the run succeeds after asking for the
  // list of versions alone.
  expect(await renewTo('101.0.0.1', FAILS)).toEqual([0, '100.0.0.10'])
  expect(site.requests.slice(asked).map(({ url }) => url)).toEqual(['/last-known-good-versions.json'])
})
