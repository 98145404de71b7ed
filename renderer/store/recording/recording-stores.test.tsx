/*
 * Tests how a window selection survives a new list, when the main process is told of it, and how
 * interrupted recordings are recovered, put off or discarded. The bridge answers in place of the
 * main process and records the calls, which the tests then compare. The recovery tests share
 * `waiting`, the list of what is pending: recovering and discarding shorten it, so the store's
 * next look sees the outcome. Stores live as long as the module, so the recovery store is set back
 * before each test.
 */
import '@renderer/testing/texts'
import { NotificationProvider } from '@renderer/components/notification/notification-provider'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { useMediaStore } from '@renderer/store/media.store'
import { useHomePermissionGuideStore } from '@renderer/store/permission-guide.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { dismissAllNotifications } from '@renderer/utils/notification'
import { RecordingStatus } from '@shared/types/enums'
import { act, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useQmRecordingAppStore } from './app.store'
import { useQmRecordingMicrophoneStore } from './microphone.store'
import { type RecordableWindow, reconcileRecordableWindowSelection } from './recordable-windows'
import { useRecordingRecoveryStore } from './recovery.store'

/**
 * The engine's id follows from the id: 'window:2' gets 'engine-window:2'.
 */
const source = (id: string, name: string, isScreen = false) =>
  ({
    id,
    name,
    isScreen,
    isApp: !isScreen,
    captureEngineSourceId: `engine-${id}`,
    isImgEmpty: false,
  }) as RecordableWindow

const talk = source('window:1', 'Talk')
const notes = source('window:2', 'Notes')
/**
 * Alone beside `notes` this is `talk` under a new id; together with `namesake` the name fits two
 * windows and decides nothing.
 */
const moved = source('window:9', 'Talk')
const namesake = source('window:8', 'Talk')

// An expected `undefined` means the first entry of the list, here a screen built in place that no
// constant holds; `null` means that nothing is selected.
test.each([
  ['nothing was chosen yet', null, [notes, talk], notes, 'default-first'],
  ['the window is still there', talk, [notes, talk], talk, 'exact'],
  ['it has another id now', talk, [notes, moved], moved, 'remapped'],
  ['two are called the same', talk, [notes, moved, namesake], notes, 'fallback-first'],
  ['a screen of that name is no window', talk, [source('screen:1', 'Talk', true), notes], undefined, 'fallback-first'],
  ['nothing can be recorded', talk, [], null, 'none'],
])('the choice of a window when %s', (_case, selectedWindow, windowList, expected, resolution) => {
  const selection = reconcileRecordableWindowSelection({ selectedWindow, windowList })
  expect(selection).toEqual({
    windowList,
    resolution,
    selectedWindow: expected === undefined ? windowList[0] : expected,
  })
  // Without the fallback both 'default-first' and 'fallback-first' turn into 'none', while the
  // other resolutions stay as they are.
  const strict = reconcileRecordableWindowSelection({ selectedWindow, windowList, fallbackToFirst: false })
  expect(strict.resolution).toBe(resolution.endsWith('first') ? 'none' : resolution)
})

test('the main process hears of a new choice only, and a list that cannot be read opens the guide', async () => {
  // `talk` has an empty image and is filtered out, so `notes` is the only window left to select.
  const bridge = installBridge({
    'recording.getAllScreenAndWindows': () => [notes, { ...talk, isImgEmpty: true }],
    'recording.selectRecordApp': () => {},
    'recording.checkScreenCaptureAccess': () => false,
  })
  const { refreshWindowsList } = useQmRecordingAppStore.getState().actions
  await refreshWindowsList()
  // The same window is found again with both ids unchanged, so the single call below must come
  // from the first look.
  await refreshWindowsList()
  expect(bridge.callsTo('recording.selectRecordApp')).toEqual([['window:2', 'engine-window:2']])

  delete bridge.answers['recording.getAllScreenAndWindows']
  await refreshWindowsList()
  expect(useHomePermissionGuideStore.getState().missingPermissions).toEqual(['screenRecording'])
  // A failed look keeps the earlier list and still ends the loading.
  expect(useQmRecordingAppStore.getState()).toMatchObject({ windowList: [notes], refreshAppListLoading: false })
})

const pendingIds = () => useRecordingRecoveryStore.getState().pendingSessions.map(({ sessionId }) => sessionId)
const recovery = () => useRecordingRecoveryStore.getState()
let bridge: BridgeDouble
let waiting: string[]

beforeEach(() => {
  waiting = ['a', 'b', 'c']
  const success = (value: unknown) => ({ type: 'success', value })
  bridge = installBridge({
    'recordingRecovery.listPending': () =>
      success(waiting.map((sessionId) => ({ sessionId, saveLocation: `/${sessionId}` }))),
    'recordingRecovery.recoverSelected': () => {
      // Only the failed one is still pending, as the store finds when it asks again after the
      // action.
      waiting = ['b']
      const one = (sessionId: string, mediaId: number) => ({ sessionId, mediaId, outputDirectoryPath: '/out' })
      return success({ recovered: [one('a', 7), one('c', 8)], failed: [{ sessionId: 'b', message: 'ENOSPC' }] })
    },
    'recordingRecovery.discardSelected': (ids: string[]) => {
      waiting = waiting.filter((id) => !ids.includes(id))
      return success({ discarded: ids, failed: [] })
    },
    'utils.openPath': () => {},
  })
  // The initial state includes the actions, so they remain usable after this.
  useRecordingRecoveryStore.setState(useRecordingRecoveryStore.getInitialState())
})

test('recovering opens the note, and leaves what failed selected', async () => {
  const { checkPendingSessions, recoverSelected, discardSelected } = recovery().actions
  expect(await checkPendingSessions()).toBe(true)
  // No session was preferred, so all three are selected.
  expect(recovery()).toMatchObject({ hasCheckedStartup: true, isDialogOpen: true, selectedSessionIds: ['a', 'b', 'c'] })
  const loadList = vi.spyOn(useMediaStore.getState().actions, 'loadList').mockResolvedValue(undefined as never)
  const { setRealtimeMicrophoneModal, setRecordMicroModal, setRecordAppModal } = useWindowsStore.getState().actions
  setRealtimeMicrophoneModal(true)
  setRecordMicroModal(true)
  useQmRecordingMicrophoneStore.setState({ recordingStatus: RecordingStatus.Recording })
  // Not awaited yet: the state of the dialogs is taken as the call starts, so the one opened on
  // the next line is missing from it and must stay open.
  const recovering = recoverSelected()
  setRecordAppModal(true)
  await recovering
  // The dialog of what was recovered would hide it; another recording still runs, and one is about to.
  const open = { recordMicroModal: true, recordAppModal: true }
  expect(useWindowsStore.getState()).toMatchObject({ realtimeMicrophoneModal: false, ...open })
  // Two were recovered, but only the first, 'a' with media id 7, is opened.
  expect([loadList.mock.lastCall, location.pathname]).toEqual([[7], ROUTER_PATH.Media])
  // 'b' failed and is still pending, which keeps the dialog open with 'b' selected for another
  // try.
  expect(recovery()).toMatchObject({ isDialogOpen: true, selectedSessionIds: ['b'], actionLoading: undefined })
  // No folder is opened, since that belongs to recovering to a chosen directory.
  expect([pendingIds(), bridge.callsTo('utils.openPath')]).toEqual([['b'], []])
  await discardSelected()
  expect([pendingIds(), recovery().isDialogOpen]).toEqual([[], false])
})

test('a choice that is put off stays, and a folder that is not chosen changes nothing', async () => {
  const { checkPendingSessions, toggleSelectedSession, recoverSelectedToDirectory, deferHandling } = recovery().actions
  await checkPendingSessions({ preferredSessionIds: ['c', 'gone'] })
  // 'gone' isn't pending and drops out; had 'c' been missing too, all would be selected.
  expect(recovery().selectedSessionIds).toEqual(['c'])
  bridge.answers['file.selectFiles'] = () => undefined
  await recoverSelectedToDirectory()
  // The folder dialog starts at the save location of the first selected session, '/c'.
  expect(bridge.callsTo('file.selectFiles')).toEqual([[expect.objectContaining({ defaultPath: '/c' })]])
  // This empties the selection, so `recoverSelected` returns before it asks the main process.
  toggleSelectedSession('c')
  await recovery().actions.recoverSelected()
  deferHandling()
  expect([pendingIds(), recovery().isDialogOpen]).toEqual([['a', 'b', 'c'], false])
  expect(bridge.callsTo('recordingRecovery.recoverSelected')).toEqual([])
})

test('what comes while a folder is chosen is not recovered to it', async () => {
  const { checkPendingSessions, recoverSelectedToDirectory } = recovery().actions
  await checkPendingSessions({ preferredSessionIds: ['c'] })
  bridge.answers['file.selectFiles'] = async () => {
    // This look names no preference and selects all three in the store, while the ids for the
    // recovery were read before the folder was asked for.
    await checkPendingSessions()
    return ['/elsewhere']
  }
  await recoverSelectedToDirectory()
  // The default lets a call that never came fail at the comparison rather than while
  // destructuring.
  const [[recovered] = []] = bridge.callsTo('recordingRecovery.recoverSelectedToDirectory')
  expect(recovered).toEqual(['c'])
})

test('a look that fails is told, and holds no other start-up dialog up', async () => {
  render(<NotificationProvider />)
  delete bridge.answers['recordingRecovery.listPending']
  expect(await act(() => recovery().actions.checkPendingSessions())).toBe(false)
  await screen.findByText('Something went wrong, please try again later.')
  // The first look counts as done even when it fails, because the flags are set in `finally`.
  expect(recovery()).toMatchObject({ hasCheckedStartup: true, isDialogOpen: false, loading: false })
  act(dismissAllNotifications)
})
