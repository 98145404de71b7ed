/*
 * Runs the real runner against small shell scripts put in the downloader's place, to check how
 * runs end, what is left of their processes and how their output is read. Each script must be
 * installed before its run starts. The last test starts its processes directly, as it is about
 * those that an earlier program left behind.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, writeFile } from 'node:fs/promises'
import { CONFIG } from '@main/core/config'
import { expect, test, vi } from 'vitest'
import { descendantsOf } from '../../../tests/support/processes'
import { runDownloader, sweepDownloaders } from './run-downloader'

vi.mock('@platform', () => import('@platform/testing'))

/** For what the real one does only with a live stream. */
async function installScript(script: string): Promise<void> {
  await mkdir(CONFIG.dirs.binDir, { recursive: true })
  await writeFile(CONFIG.libs.ytdlBin, `#!/bin/sh\n${script}`, { mode: 0o755 })
}

/**
 * The last test sleeps for 62 seconds, so its processes are not counted here.
 */
const sleepers = () => descendantsOf(process.pid).filter(({ command }) => command === 'sleep 61')

test.each([
  ['a stop', 60, true],
  ['the time limit', 1, false],
])('%s ends all that the downloader started, also what does not listen', async (_cause, timeoutSeconds, isStopped) => {
  // An ignored TERM is inherited by the sleeper, so a polite signal ends neither of them.
  // "started" is printed only after the sleeper has been launched, so the stop cannot come too
  // early.
  await installScript("trap '' TERM\nsleep 61 &\necho started\nwait\nwait")
  const stopper = new AbortController()
  const onOutput = () => isStopped && stopper.abort()
  const run = runDownloader({ args: [], signal: stopper.signal, timeoutSeconds, onOutput })
  if (isStopped) await expect(run).rejects.toThrow('Download cancelled')
  else expect(await run).toMatchObject({ hasTimedOut: true })
  expect(sleepers()).toEqual([])
})

test('a run that gets on may take as long as it needs', async () => {
  await installScript('sleep 61')
  let size = 0
  // The measure grows up to 20 and then stands still, so the run must outlast the growth and still
  // end by its limit.
  const call = { args: [], signal: new AbortController().signal, timeoutSeconds: 0.5 }
  // Ten looks without a change would have ended it.
  const measure = async () => Math.min(size++, 20)
  expect(await runDownloader({ ...call, measure })).toMatchObject({ hasTimedOut: true })
  expect(size).toBeGreaterThan(20)
})

test('what was said in the encoding of a Chinese Windows can be read', async () => {
  // The same character goes out in three bytes on stdout and in two on stderr, so both encodings
  // must be read within one run.
  await installScript("printf '\\344\\275\\240'\nprintf '\\304\\343' >&2\nexit 1")
  const ended = await runDownloader({ args: [], signal: new AbortController().signal, timeoutSeconds: 60 })
  expect(ended).toMatchObject({ exitCode: 1, stdout: '你', stderr: '你' })
})

test.runIf(process.platform === 'linux')(
  "a crash's downloaders are ended at the next start, a live copy's are not",
  async () => {
    // A process that has already exited supplies the number of an owner that is gone.
    const gone = spawn('true')
    await once(gone, 'exit')
    const start = (owner = 0) => spawn('sleep', ['62'], { env: { QM_DOWNLOADER_OWNER: String(owner) } })
    const [abandoned, owned] = [start(gone.pid), start(process.pid)]
    // Listening starts before the sweep, or the exit could be missed.
    const ended = once(abandoned, 'exit')
    await Promise.all([abandoned, owned].map((child) => once(child, 'spawn')))
    await sweepDownloaders()
    expect(await ended).toEqual([null, 'SIGKILL'])
    // Both stay null as long as the process runs.
    expect(owned.exitCode ?? owned.signalCode).toBeNull()
    owned.kill()
  },
)
