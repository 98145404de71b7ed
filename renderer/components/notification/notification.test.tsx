/*
 * Runs the toasts through the real provider and library on fake timers, and checks the drag locks
 * by themselves. Most tests go through `toastsAfter`, which performs an action, lets time pass in
 * four steps and returns the texts on screen.
 */
import '@renderer/testing/texts'
import {
  dismissAllNotifications,
  notifyIpcResultError,
  sendInfo,
  sendLoading,
  sendSuccess,
  updateNotification,
} from '@renderer/utils/notification'
import { act, render, renderHook, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { QmModal } from '../dialog/qm-modal'
import { acquireDragLock, getDragLockSnapshot, releaseDragLocksByPrefix, subscribeDragLockSnapshot } from './drag-lock'
import { NotificationProvider } from './notification-provider'
import { useNotification } from './use-notification'

beforeEach(() => {
  vi.useFakeTimers()
  render(<NotificationProvider />)
})
// Toasts are dismissed while the timers are still fake, since `toastsAfter` advances them; real
// timers return afterwards.
afterEach(async () => {
  await toastsAfter(dismissAllNotifications)
  vi.useRealTimers()
})

/** In several steps, because each timer of a toast starts only when the one before has been drawn. */
async function toastsAfter(action: () => unknown, waitMs = 100) {
  act(() => void action())
  for (let step = 0; step < 4; step++) await act(() => vi.advanceTimersByTimeAsync(waitMs))
  return [...document.querySelectorAll('[data-sonner-toast] [data-content]')].map((toast) => toast.textContent)
}

test('toasts of the same millisecond all show, translated and titled, and go by themselves', async () => {
  const shown = await toastsAfter(() => {
    sendInfo('C:\\file.mp3: done')
    notifyIpcResultError({ message: 'common.fileNotFound' }, { level: 'warning' })
    sendSuccess('common.done', { variant: 'hud' })
  })
  // The newest toast of a toaster comes first. The HUD one has its own toaster, drawn second, and
  // gets no default title.
  expect(shown).toEqual(['WarningFile not found', 'InfoC:\\file.mp3: done', 'Done'])
  // Four steps of 2000 ms make 8000, beyond the default 5000 ms.
  expect(await toastsAfter(() => {}, 2000)).toEqual([])
})

test('a loading toast stays, can be closed, and is replaced whole by an update', async () => {
  // After 12000 ms the toast is still there: `sendLoading` ignores the `autoClose` of 300.
  expect(await toastsAfter(() => sendLoading('Working', { id: 'job', autoClose: 300 }), 3000)).toEqual([
    'ProcessingWorking',
  ])
  expect(document.querySelector('[data-close-button]')).not.toBeNull()
  // An update adds no default title, so 'Processing' disappears as well.
  expect(await toastsAfter(() => updateNotification('job', 'Finished'))).toEqual(['Finished'])
  expect(await toastsAfter(() => {}, 2000)).toEqual([])
})

test("a long operation's toast turns into its outcome, once", async () => {
  const toast = renderHook(() => useNotification({ title: 'Job', start: ' starts', success: ' is done' })).result
    .current
  expect(await toastsAfter(toast.sendStartMessage)).toEqual(['Job starts'])
  expect(await toastsAfter(toast.sendSuccessMessage)).toEqual(['Job is done'])
  // The success already gave up the toast's id, so the warning sends nothing.
  expect(await toastsAfter(toast.sendWarningMessage)).toEqual(['Job is done'])
  // The missing text is looked up before the id is checked, so this throws even with no toast
  // open.
  expect(toast.sendFailedMessage).toThrow('failed message not set')
})

test('a toast stays within reach of screen readers while a modal hides the rest of the page', async () => {
  render(<QmModal opened title="Modal" />)
  await toastsAfter(() => sendInfo('Heard'))
  // `getByRole` passes over elements hidden from assistive technology, so finding the item proves
  // that it is exposed.
  expect(screen.getByRole('listitem').textContent).toBe('InfoHeard')
})

test('drag locks count each key once and tell their listeners only of changes', () => {
  const totals: number[] = []
  const stop = subscribeDragLockSnapshot(() => totals.push(getDragLockSnapshot().total))
  for (const key of ['dialog:1', 'dialog:1', 'dialog:2']) acquireDragLock(key)
  releaseDragLocksByPrefix('dialog:')
  stop()
  // The repeated 'dialog:1' reports nothing, and releasing both keys by prefix reports once.
  expect(totals).toEqual([1, 2, 0])
})
