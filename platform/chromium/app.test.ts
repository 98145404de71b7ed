import { execFileSync, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { open, readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChromiumApp } from './app'
import { PageRoutes } from './serving/routes'

vi.mock('node:child_process', async (load) => ({
  ...(await load<typeof import('node:child_process')>()),
  spawn: vi.fn(() => ({ unref() {} })),
}))
afterEach(() => void vi.restoreAllMocks())

test('the application starts anew only when all that waited for the exit is done, such as an update', async () => {
  const atExit: (() => void)[] = []
  vi.spyOn(process, 'once').mockImplementation((_event, listener) => {
    atExit.push(listener)
    return process
  })
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never)
  const install = vi.fn()
  const app = new ChromiumApp(new PageRoutes(), () => {})
  process.once('exit', install)
  app.relaunch({ args: ['new'] })
  app.exit()
  await expect.poll(() => exit.mock.calls).toEqual([[0]])
  for (const listener of atExit) listener()
  expect(spawn).toHaveBeenCalledExactlyOnceWith(process.execPath, ['new'], expect.anything())
  expect(install).toHaveBeenCalledBefore(vi.mocked(spawn))
})

test('it ends although a disk hangs', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'qm-hanging-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // Whoever opens a pipe waits for its writer.
  const pipe = join(folder, 'pipe')
  execFileSync('mkfifo', [pipe])
  const reading = readFile(pipe)
  const atExit: (() => void)[] = []
  vi.spyOn(process, 'once').mockImplementation((_event, listener) => {
    atExit.push(listener)
    return process
  })
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never)
  const kill = vi.spyOn(process, 'kill').mockReturnValue(true)
  new ChromiumApp(new PageRoutes(), () => {}).exit()
  await expect.poll(() => exit.mock.calls, { timeout: 60_000 }).toEqual([[0]])
  for (const listener of atExit) listener()
  expect(kill).toHaveBeenCalledExactlyOnceWith(process.pid, 'SIGKILL')
  await (await open(pipe, 'w')).close()
  await reading
})
