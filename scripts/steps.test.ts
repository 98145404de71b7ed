import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { listProcesses } from '../tests/support/processes'
import { cacheFolder, ROOT } from './setup/folders.mjs'
import { runNpm, runQuietly } from './setup/steps.mjs'

/** Ctrl+C, and what leaves us no time to end anything. */
const ENDINGS = process.platform === 'linux' ? (['SIGINT', 'SIGKILL'] as const) : (['SIGINT'] as const)

test.each(ENDINGS)('%s ends what a step has started, also a program that would go on', async (signal) => {
  // Ignores SIGINT and stays alive through its timer, so a Ctrl+C that merely reached it would not
  // end it.
  const stubborn = `process.on('SIGINT', () => {}); console.log('ready'); setInterval(() => {}, 1000)`
  const step = `import { runQuietly } from './scripts/setup/steps.mjs'
    await runQuietly(process.execPath, ['-e', ${JSON.stringify(stubborn)}], { onOutput: (text) => process.stdout.write(text) })`
  const ours = spawn(process.execPath, ['--input-type=module', '-e', step], { cwd: ROOT })
  // The first output is the inner "ready", passed on by onOutput, so the signal comes after the
  // handler is in place.
  await once(ours.stdout, 'data')
  ours.kill(signal)
  await once(ours, 'close')
  // The source given with -e stands in the command line, which is how a survivor is recognized.
  await expect.poll(() => listProcesses().filter(({ command }) => command.includes(stubborn))).toEqual([])
})

test.skipIf(process.platform === 'win32')('where npm may not write to its cache, it gets one of ours', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-npm-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const npm = join(folder, 'npm')
  // Succeeds only when npm_config_cache is our own folder; with /nowhere it fails as npm does
  // without write access.
  writeFileSync(
    npm,
    `#!/bin/sh\n[ "$npm_config_cache" = "${cacheFolder('npm')}" ] || { echo "npm error code EACCES"; exit 243; }`,
  )
  chmodSync(npm, 0o755)
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
  vi.stubEnv('npm_config_cache', '/nowhere')
  await runNpm(['ci'])
})

test.skipIf(process.platform === 'win32')('a step also runs where setpriv knows less, as with BusyBox', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-setpriv-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(join(folder, 'setpriv'), '#!/bin/sh\nexit 1', { mode: 0o755 })
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
  await runQuietly('true', [])
})
