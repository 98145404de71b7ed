import { app, dialog, ipc } from '@platform/testing'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { beforeEach, expect, test, vi } from 'vitest'
import { openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { PENDING_SAVES_TIMEOUT_MS } from './pending-saves'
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

test('closing again while the question is open brings no second box', async () => {
  dialog.showMessageBox.mockResolvedValue({ response: 1 })
  expect(await Promise.all([quitGuard.confirmCloseApp(), quitGuard.confirmCloseApp()])).toEqual([false, false])
  expect(dialog.showMessageBox).toHaveBeenCalledOnce()
  dialog.showMessageBox.mockResolvedValue({ response: 0 })
  expect(await quitGuard.confirmCloseApp()).toBe(true)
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

test('a quit is called off until the main window has stored its last saves', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const preventDefault = vi.fn()
  app.quit.mockClear()
  const waiting = [...app.emit('before-quit', { preventDefault }), ...app.emit('before-quit', { preventDefault })]
  expect([preventDefault.mock.calls.length, receivedOn(window, IpcMainSendType.PendingSavesRequest).length]).toEqual([
    2, 1,
  ])

  ipc.deliver(openMemoryWindow(Windows.CaptionWindow).sender, IpcMainSendType.PendingSavesResponse)
  await vi.advanceTimersByTimeAsync(PENDING_SAVES_TIMEOUT_MS - 1)
  expect(app.quit).not.toHaveBeenCalled()
  ipc.deliver(window.sender, IpcMainSendType.PendingSavesResponse)
  await Promise.all(waiting)
  expect(app.quit).toHaveBeenCalledOnce()

  await Promise.all(app.emit('before-quit', { preventDefault }))
  expect([preventDefault.mock.calls.length, stop.mock.calls.length]).toEqual([2, 1])
})

test('a window that never answers does not keep the user from leaving', async () => {
  openMemoryWindow(Windows.MainWindow)
  const interrupted = interrupt()
  await vi.advanceTimersByTimeAsync(PENDING_SAVES_TIMEOUT_MS - 1)
  expect(app.exit).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1001)
  await interrupted
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(0)
})
