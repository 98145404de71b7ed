/*
 * Runs `useExportToNote` against a fake bridge and checks which exports, page changes and notices
 * follow. The question to the user and the notices are mocked, while the address is the real one
 * of the test window.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { installBridge } from '@renderer/testing/bridge'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import type { WatchTaskBrief } from '@shared/types/watch'
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { useExportToNote } from './use-export-to-note'

vi.mock('@renderer/utils/notification')
vi.mock('@renderer/components/dialog/alert-dialog-provider')

const TASK = { id: 7, filePath: '/in/a.mp3' } as WatchTaskBrief

beforeEach(() => {
  vi.resetAllMocks()
  // Exports start from here; a path left at `/media` by an earlier case would spoil the checks
  // that the user stays put.
  navigate('/watch')
})

// The last column is the number of exports, and the other checks follow from it: 1 also means
// `/media` and one success notice, 0 means still `/watch` and none.
test.each([
  ['is there', true, false, 1],
  ['is gone, which the user accepts', false, true, 1],
  ['is gone, which the user does not accept', false, false, 0],
])('a transcript becomes a note while its source %s', async (_case, exists, accepts, exports) => {
  // The user's answer, should the hook ask. It does not while the file exists, so `false` in the
  // first case stops nothing.
  vi.mocked(useConfirm).mockReturnValue(async () => accepts)
  const bridge = installBridge({
    'file.exists': () => exists,
    'watch.taskExportToNote': () => ({ type: 'created', mediaId: 3, runHistoryId: 4 }),
    'media.getLightRows': () => [],
  })
  const { result } = renderHook(() => useExportToNote())
  await act(() => result.current.exportToNote(TASK))
  expect(bridge.callsTo('watch.taskExportToNote').length).toBe(exports)
  expect(window.location.pathname).toBe(exports ? '/media' : '/watch')
  expect(sendSuccess).toHaveBeenCalledTimes(exports)
  expect(sendError).not.toHaveBeenCalled()
})

test('a transcript that is a note already waits for an answer, and a failure leaves the user where they are', async () => {
  installBridge({
    'file.exists': () => true,
    'watch.taskExportToNote': () => ({ type: 'conflict', mediaId: 3, runHistoryId: 4 }),
  })
  const { result } = renderHook(() => useExportToNote())
  await act(() => result.current.exportToNote(TASK))
  expect(result.current.conflict).toEqual({ taskId: 7, mediaId: 3 })
  // Replaces the bridge with one that has no handler for the export, so the overwrite fails.
  installBridge()
  await act(() => result.current.resolveConflict('overwrite'))
  expect(sendError).toHaveBeenCalledOnce()
  expect(window.location.pathname).toBe('/watch')
})
