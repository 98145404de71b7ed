import { app } from '@platform/testing'
import { beforeEach, expect, test, vi } from 'vitest'
import { quitGuard } from './quit-guard'
import { installQuitHandlers } from './quit-handlers'
import { RUNNING_WORK } from './running-work'

vi.mock('@platform', () => import('@platform/testing'))

const stop = vi.fn(async () => {})
RUNNING_WORK.test = { isRunning: () => true, stop }
const listen = vi.spyOn(process, 'on').mockReturnValueOnce(process)
installQuitHandlers()
const interrupt = listen.mock.lastCall![1]

beforeEach(() => {
  vi.useFakeTimers()
  stop.mockReset()
  app.exit.mockClear()
})

test('a quit that the desktop begins lets the main window close at once, and stops the work', async () => {
  const cleanUp = app.emit('before-quit', { preventDefault() {} })
  expect(quitGuard.isCloseApp).toBe(true)
  await Promise.all(cleanUp)
  expect(stop).toHaveBeenCalledOnce()
})

test('an interrupt stops the work and leaves a second for storing it', async () => {
  await interrupt()
  expect([stop.mock.calls, app.exit.mock.calls]).toEqual([[[]], []])
  vi.advanceTimersByTime(1000)
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(0)
})

test('an interrupt whose stop fails exits at once, as a failure', async () => {
  stop.mockRejectedValue(new Error('stuck'))
  await interrupt()
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(1)
})
