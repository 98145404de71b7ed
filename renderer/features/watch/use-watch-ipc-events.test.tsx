/*
 * Sends events of the main process through a fake bridge into `useWatchIpcEvents` and checks what
 * the user is told, and where. For a finished file that depends on the window's focus, the current
 * page and the folder's own setting, so the tests set these up before they emit. Notices inside
 * the window are mocked; system notifications and analytics are read from the calls the bridge
 * recorded.
 */
import '@renderer/testing/texts'
import { useWatchStore } from '@renderer/store/watch.store'
import { installBridge } from '@renderer/testing/bridge'
import { sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig, WatchTask } from '@shared/types/watch'
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { useWatchIpcEvents } from './use-watch-ipc-events'

vi.mock('@renderer/utils/notification')

/**
 * The base of the task events; the failure tests spread it and add their own id, folder or times.
 */
const DONE = { id: 1, watchConfigId: 1, fileName: 'a.mp3', status: WatchTaskStatus.Completed } as WatchTask
const SAID = 'a.mp3 has been transcribed successfully.'

// The checks count calls, so none may be left over from the test before.
beforeEach(() => vi.resetAllMocks())

// The columns are the page, whether the window has focus, the folder's setting and the kind of
// notice expected. The last case stays silent although the folder asks for notifications, because
// the user is looking at the watch page.
test.each([
  ['on another page', '/', true, false, 'toast'],
  ['behind other windows, where the folder asks for it', '/', false, true, 'notification'],
  ['behind other windows, where it does not', '/', false, false, undefined],
  ['on the page that shows it anyway', '/watch', true, true, undefined],
])('a finished file %s', async (_case, path, isFocused, systemNotification, expected) => {
  const bridge = installBridge({ 'utils.systemNotification': () => {} })
  useWatchStore.setState({ configs: [{ id: 1, systemNotification } as WatchConfig], tasks: [] })
  navigate(path)
  renderHook(useWatchIpcEvents)
  // Sent after the hook is mounted, which is what listens, and before the task event, which is
  // judged by the focus known at that time.
  act(() => bridge.emit(IpcMainSendType.WindowFocus, isFocused))
  act(() => bridge.emit(IpcMainSendType.WatchTaskCompleted, DONE))

  const title = 'Transcription Completed'
  // The task reaches the store in each case, also where nothing is said.
  expect(useWatchStore.getState().tasks).toMatchObject([{ id: 1 }])
  expect(vi.mocked(sendSuccess).mock.calls).toEqual(expected === 'toast' ? [[SAID, { title }]] : [])
  const shown = expected === 'notification' ? [[{ title, body: SAID }]] : []
  expect(bridge.callsTo('utils.systemNotification')).toEqual(shown)
})

test('a folder full of waiting files that goes makes one notice, in the window and outside', () => {
  const bridge = installBridge({ 'utils.systemNotification': () => {} })
  // Only folder 1 asks for system notifications.
  const configs = [1, 2].map((id) => ({ id, systemNotification: id === 1 }) as WatchConfig)
  useWatchStore.setState({ configs, tasks: [] })
  navigate('/')
  renderHook(useWatchIpcEvents)
  // The first round runs with the window in focus, the second without. Each sends 1 failure from
  // folder 2 and 100 from folder 1, so 202 in all.
  for (const isFocused of [true, false]) {
    act(() => bridge.emit(IpcMainSendType.WindowFocus, isFocused))
    // The other folder on the same disk makes none outside, and takes none away.
    act(() => bridge.emit(IpcMainSendType.WatchTaskFailed, { ...DONE, id: 101, watchConfigId: 2 }))
    for (let id = 1; id <= 100; id++) act(() => bridge.emit(IpcMainSendType.WatchTaskFailed, { ...DONE, id }))
  }
  // Counts distinct ids, not calls, as toasts with the same id take one another's place. A call
  // without an id adds a new `{}`, which a `Set` holds as an entry of its own, so it would push
  // the size above 1.
  expect(new Set(vi.mocked(sendError).mock.calls.map(([, options]) => options?.id ?? {})).size).toBe(1)
  expect(bridge.callsTo('utils.systemNotification')).toHaveLength(1)
})

test('what is wrong with a folder is told wherever the user is', () => {
  const bridge = installBridge()
  // The very page on which a finished file makes no notice.
  navigate('/watch')
  renderHook(useWatchIpcEvents)
  const file = { configId: 1, filePath: '/in/a.txt', fileName: 'a.txt' }
  const error = { configId: 1, folderPath: '/in', errorType: 'UNKNOWN', errorMessage: 'watch.fsErrors.folderNotFound' }
  act(() => {
    bridge.emit(IpcMainSendType.WatchFolderError, error)
    bridge.emit(IpcMainSendType.WatchFileUnsupported, file)
    bridge.emit(IpcMainSendType.WatchFileHiddenFiltered, file)
  })
  // The errors come in the order of the events: the folder, whose message key arrives translated,
  // then the unsupported file. The hidden file gives the one warning instead.
  expect(vi.mocked(sendError).mock.calls.map(([text]) => text)).toEqual([
    'Watch folder does not exist or was removed',
    expect.stringMatching(/^a\.txt is not a supported/),
  ])
  expect(sendWarning).toHaveBeenCalledOnce()
})

test("why a file failed is counted, but never in words that name the user's files", () => {
  const bridge = installBridge({ 'utils.trackAnalyticsEvent': () => {} })
  useWatchStore.setState({ configs: [], tasks: [] })
  renderHook(useWatchIpcEvents)
  const times = { startedAt: '2026-01-01T00:00:00Z', completedAt: '2026-01-01T00:00:02Z' }
  // A known text key, a raw system message with a path in it, and no message at all. Only the
  // first may be passed on as it is; the other two are counted as `unknown`.
  for (const errorMessage of ['watch.fsErrors.fileLocked', 'ENOENT: /home/me/secret.mp3', null]) {
    act(() => bridge.emit(IpcMainSendType.WatchTaskFailed, { ...DONE, ...times, errorMessage }))
  }
  const params = bridge.callsTo('utils.trackAnalyticsEvent').map(([event]) => (event as { params: object }).params)
  // The two times lie 2 seconds apart, hence 2000. On arrays `toMatchObject` compares the length
  // too, so each failure has to be counted exactly once.
  expect(params).toMatchObject(
    ['watch.fsErrors.fileLocked', 'unknown', 'unknown'].map((end_reason) => ({ end_reason, duration_ms: 2000 })),
  )
})
