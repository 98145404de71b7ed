import { spawn } from 'node:child_process'
import { expect, test, vi } from 'vitest'
import { ChromiumApp } from './app'
import { PageRoutes } from './serving/routes'

vi.mock('node:child_process', () => ({ spawn: vi.fn(() => ({ unref() {} })) }))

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
