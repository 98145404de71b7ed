/*
 * Drives the quit question, the `before-quit` and `second-instance` events and the interrupt
 * listener against the in-memory platform with a faked clock. A fake piece of work stands among
 * the running work, so its `stop` shows whether and when work is ended. The tests share one
 * `quitGuard`, whose `isCloseApp` and `isStopping` never go back to false, so their order matters:
 * the first one needs a guard that has not begun to stop.
 */
import { app, dialog, ipc } from '@platform/testing'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { beforeEach, expect, test, vi } from 'vitest'
import { openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { awaitPendingSaves, PENDING_SAVES_TIMEOUT_MS } from './pending-saves'
import { quitGuard } from './quit-guard'
import { installQuitHandlers } from './quit-handlers'
import { RUNNING_WORK, STOP_TIMEOUT_MS } from './running-work'

vi.mock('@platform', () => import('@platform/testing'))

const stop = vi.fn(async () => {})
// It claims to be running all the time, so `confirmCloseApp` has a reason to ask in each test.
RUNNING_WORK.test = { isRunning: () => true, stop }
/**
 * The first `process.on` call is answered without registering anything, so the test process gets
 * no real listener. The spy keeps the arguments, and the listener is taken from them after the
 * installation to be called by hand.
 */
const listen = vi.spyOn(process, 'on').mockReturnValueOnce(process)
installQuitHandlers()
const interrupt = listen.mock.lastCall![1]

beforeEach(() => {
  vi.useFakeTimers()
  // A reset also drops behaviour that a test has set, such as a lasting rejection; `mockClear`
  // would forget only the calls.
  stop.mockReset()
  app.exit.mockClear()
})

test('closing again while the question is open brings no second box', async () => {
  dialog.showMessageBox.mockResolvedValue({ response: 1 })
  // Response 1 is `CANCEL_QUIT`. Both calls wait for the same pending question, so one answer
  // gives false twice.
  expect(await Promise.all([quitGuard.confirmCloseApp(), quitGuard.confirmCloseApp()])).toEqual([false, false])
  expect(dialog.showMessageBox).toHaveBeenCalledOnce()
  const startAgain = () => app.emit('second-instance', ['node', 'main.js'])
  startAgain()
  expect(app.relaunch).not.toHaveBeenCalled()
  dialog.showMessageBox.mockResolvedValue({ response: 0 })
  // The second start now arrives while the work is being stopped, when `isStopping` is already
  // true. The relaunch gets the arguments without the first one, the executable.
  stop.mockImplementationOnce(async () => void startAgain())
  expect(await quitGuard.confirmCloseApp()).toBe(true)
  expect(app.relaunch).toHaveBeenCalledExactlyOnceWith({ args: ['main.js'] })
})

test.each([
  ['edits', /^Your last edits or an AI answer could not be saved/],
  ['words', /^Some of what was said could not be saved/],
])('the question says when a quit would lose %s', async (what, warning) => {
  // Once is enough, since each piece of work is asked a single time per question. The pattern is
  // anchored because the warning comes before the general question in the message.
  vi.spyOn(RUNNING_WORK[what]!, 'isRunning').mockReturnValueOnce(true)
  dialog.showMessageBox.mockResolvedValue({ response: 1 })
  expect(await quitGuard.confirmCloseApp()).toBe(false)
  const { message } = dialog.showMessageBox.mock.lastCall![0]
  expect(message).toMatch(warning)
})

test('a quit that the desktop begins lets the main window close at once, and stops the work', async () => {
  const cleanUp = app.emit('before-quit', { preventDefault() {} })
  // Checked before anything is awaited: the flag must be set by the time the event returns, or the
  // main window would veto its own close.
  expect(quitGuard.isCloseApp).toBe(true)
  await Promise.all(cleanUp)
  expect(stop).toHaveBeenCalledOnce()
  // Somebody who starts it again meanwhile gets it back.
  app.relaunch.mockClear()
  app.emit('second-instance', ['node', 'main.js'])
  expect(app.relaunch).toHaveBeenCalledExactlyOnceWith({ args: ['main.js'] })
})

test('an interrupt stops the work, has the main window store what it leaves, and exits a second later', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const requests = () => receivedOn(window, IpcMainSendType.PendingSavesRequest).length
  // Runs inside the stop and proves the order: the page is not asked to save until the work has
  // ended, as that work may leave something to store.
  stop.mockImplementationOnce(async () => expect(requests()).toBe(0))
  const interrupted = interrupt()
  // Moves no time, but lets the promises that are already settled run on.
  await vi.advanceTimersByTimeAsync(0)
  expect([stop.mock.calls.length, requests()]).toEqual([1, 1])
  ipc.deliver(window.sender, IpcMainSendType.PendingSavesResponse)
  await interrupted
  expect(app.exit).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(0)
  window.destroy()
})

test('work that hangs does not keep the user from leaving', async () => {
  dialog.showMessageBox.mockResolvedValue({ response: 0 })
  stop.mockReturnValueOnce(new Promise(() => {}))
  // Not awaited yet, because the stop never settles and only the faked clock can end the wait.
  const mayQuit = quitGuard.confirmCloseApp()
  await vi.advanceTimersByTimeAsync(STOP_TIMEOUT_MS)
  expect(await mayQuit).toBe(true)
})

test('an interrupt whose stop fails exits at once, as a failure', async () => {
  stop.mockRejectedValue(new Error('stuck'))
  await interrupt()
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(1)
})

test('a quit is called off until the work has ended and the main window has stored its last saves', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const preventDefault = vi.fn()
  app.quit.mockClear()
  const requests = () => receivedOn(window, IpcMainSendType.PendingSavesRequest).length
  stop.mockImplementation(async () => expect(requests()).toBe(0))
  const waiting = [...app.emit('before-quit', { preventDefault }), ...app.emit('before-quit', { preventDefault })]
  await vi.advanceTimersByTimeAsync(0)
  expect([preventDefault.mock.calls.length, stop.mock.calls.length, requests()]).toEqual([2, 1, 1])
  expect(quitGuard.isSaving).toBe(true)
  // The old implementation expects no request, which no longer holds for the stop that follows.
  // The reset also sets the call count back to zero.
  stop.mockReset()

  // An answer from another window does not count. The wait goes on to 4999 ms, one short of giving
  // up.
  ipc.deliver(openMemoryWindow(Windows.CaptionWindow).sender, IpcMainSendType.PendingSavesResponse)
  await vi.advanceTimersByTimeAsync(PENDING_SAVES_TIMEOUT_MS - 1)
  expect(app.quit).not.toHaveBeenCalled()
  ipc.deliver(window.sender, IpcMainSendType.PendingSavesResponse)
  await Promise.all(waiting)
  expect([app.quit.mock.calls.length, quitGuard.isSaving]).toEqual([1, false])

  await Promise.all(app.emit('before-quit', { preventDefault }))
  // Still two vetoes, so the third event passed. The one stop was counted after the reset and
  // belongs to that last quit.
  expect([preventDefault.mock.calls.length, stop.mock.calls.length]).toEqual([2, 1])
})

test('a save that holds this process up, as on a slow disk, costs none of those after it', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const saved = vi.fn()
  const waiting = awaitPendingSaves().then(saved)
  // Whatever is due by then comes once.
  await vi.advanceTimersToNextTimerAsync()
  // The next timer due is one look, which counts 100 of the 5000 ms. If the limit were a single
  // timeout, that would have fired here and ended the wait.
  expect(saved).not.toHaveBeenCalled()
  ipc.deliver(window.sender, IpcMainSendType.PendingSavesResponse)
  await waiting
})

test('a window that never answers does not keep the user from leaving', async () => {
  openMemoryWindow(Windows.MainWindow)
  const interrupted = interrupt()
  await vi.advanceTimersByTimeAsync(PENDING_SAVES_TIMEOUT_MS - 1)
  expect(app.exit).not.toHaveBeenCalled()
  // One millisecond completes the 5000 after which the page is given up; the other 1000 are the
  // delay before the exit.
  await vi.advanceTimersByTimeAsync(1001)
  await interrupted
  expect(app.exit).toHaveBeenCalledExactlyOnceWith(0)
})
