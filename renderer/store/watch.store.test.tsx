/*
 * Tests the watch store through its real actions, with a double in place of the bridge to the main
 * process. Each test sets the answers it needs in `bridge.answers`, calls actions or plays events
 * into the store, and then compares the state and the recorded calls. The store is shared by the
 * whole module, so it is reset before each test.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { CaptionFormat } from '@shared/export/formats'
import { WatchConfigStatus, WatchTaskStatus } from '@shared/types/record-status'
import { FileSystemErrorType, type WatchConfig, type WatchTask, type WatchTaskFilter } from '@shared/types/watch'
import { act, render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { useWatchStore } from './watch.store'

const { Pending, Transcribing, Completed, Cancelled } = WatchTaskStatus
const state = useWatchStore.getState
const { actions } = state()
const success = (value?: unknown) => ({ type: 'success', value })
const failure = { type: 'error', message: 'watch.configNotFound' }

/**
 * `second` fills a single digit of the time, so it must stay between 0 and 9. A higher one makes
 * the task's news more recent.
 */
const task = (id: number, status: WatchTaskStatus, second = 1) =>
  ({
    id,
    status,
    watchConfigId: 1,
    updatedAt: `2026-01-01T00:00:0${second}Z`,
  }) as WatchTask
const folder = (id: number, status = WatchConfigStatus.Active) => ({ id, status, name: `Folder ${id}` }) as WatchConfig
const file = (name: string) => ({ path: `/in/${name}`, name, size: 1 })
/**
 * The active list comes first and the finished one second, each task as its id and status, such as
 * '3 pending'.
 */
const lists = () => [state().activeTasks, state().tasks].map((list) => list.map(({ id, status }) => `${id} ${status}`))

let bridge: BridgeDouble
beforeEach(() => {
  bridge = installBridge({ 'watch.taskListBrief': () => ({ active: [], finished: [] }) })
  // The initial state carries the same `actions` object, so the `actions` taken at the top stay
  // valid after the reset.
  useWatchStore.setState(useWatchStore.getInitialState())
})

test('a task is in one list, and keeps its place there', () => {
  for (const id of [1, 2, 3]) actions.onTaskCreated(task(id, Pending))
  actions.onTaskUpdated(task(2, Transcribing))
  // New tasks go to the front, so 1, 2, 3 are listed as 3, 2, 1. The update of task 2 changes it
  // in place.
  expect(lists()).toEqual([['3 pending', '2 transcribing', '1 pending'], []])
  actions.onTaskUpdated(task(1, Completed))
  actions.onTaskUpdated({ ...task(3, Pending), deleted: true })
  expect(lists()).toEqual([['2 transcribing'], ['1 completed']])
})

test('a list that was read before the latest news takes none of it back, and a second request is not lost', async () => {
  let answer = (_lists: unknown) => {}
  // `answer` is replaced at each call, so it settles the newest request alone.
  bridge.answers['watch.taskListBrief'] = () => new Promise((resolve) => (answer = resolve))
  const loaded = actions.loadTasks()
  const loadedAgain = actions.loadTasks()
  actions.onTaskUpdated(task(1, Completed, 2))
  actions.onTaskUpdated(task(3, Pending))
  // This answer is older than the news. It has task 1 transcribing at second 1, but the news said
  // completed at second 2, and the news stands. Task 3 is not in the answer and stays all the
  // same, while task 2 is added from it.
  answer({ active: [task(1, Transcribing), task(2, Pending)], finished: [] })
  await loaded
  expect(lists()).toEqual([['3 pending', '2 pending'], ['1 completed']])
  // The second answer is empty, so tasks 3 and 2 leave the active list. The finished task 1 stays,
  // although it is not in the answer either.
  answer({ active: [], finished: [] })
  await loadedAgain
  expect(lists()).toEqual([[], ['1 completed']])
})

test('the finished tasks are read piece by piece, and only while somebody looks at them', async () => {
  const all = Array.from({ length: 1500 }, (_, index) => task(1500 - index, Completed))
  // Ids run from 1500 down to 1, and `after` cuts the list: after id 1001 come 1000 and lower, up
  // to `limit`.
  bridge.answers['watch.taskListBrief'] = ({ mode, after, limit }: WatchTaskFilter) => ({
    active: [],
    finished: mode === 'finished' ? all.filter(({ id }) => !after || id < after.id).slice(0, limit) : [],
  })
  await actions.loadTasks()
  expect(state().tasks).toHaveLength(0)
  actions.openHistory()
  // `openHistory` is not awaited here, so the test polls until all pieces are in, in their order
  // and without duplicates.
  await expect.poll(() => state().tasks.map(({ id }) => id)).toEqual(all.map(({ id }) => id))
  actions.closeHistory()
  await actions.loadTasks()
  // Five requests cover both loads and the reading of the history between them. Closing the
  // history keeps the 1500 tasks already read.
  expect([state().tasks.length, bridge.callsTo('watch.taskListBrief').length]).toEqual([1500, 5])
})

test.each([
  [undefined, 'pending'],
  [Transcribing, 'transcribing'],
])('a task that is tried again, with the news "%s" before the answer', async (news, shown) => {
  useWatchStore.setState({ tasks: [task(1, Cancelled)] })
  // The event comes in while the request is still open. A status of 'transcribing' that it brought
  // must not fall back to 'pending' when the answer arrives.
  bridge.answers['watch.taskAction'] = () => {
    if (news) actions.onTaskCreated(task(1, news))
    return success()
  }
  await actions.retryTask(1)
  expect(lists()).toEqual([[`1 ${shown}`], []])
})

test.each([
  [true, '/in/talk .md', [false, true]],
  [false, undefined, [false]],
])('a file that an export would replace is named to the user, who agrees: %s', async (agrees, written, calls) => {
  // The first attempt never allows replacing and meets a conflict. Only a yes leads to a second
  // call with `mayReplace` true; a no ends with one call and no path.
  bridge.answers['watch.taskExport'] = (_id: number, _format: string, _folder: string, mayReplace: boolean) =>
    success({ type: mayReplace ? 'written' : 'conflict', path: '/in/talk .md' })
  const ask = vi.fn(async () => agrees)
  expect(await actions.exportTask(1, CaptionFormat.Markdown, ask, 1, '/in')).toBe(written)
  expect(ask.mock.calls).toEqual([['talk .md']])
  expect(bridge.callsTo('watch.taskExport').map(([, , , mayReplace]) => mayReplace)).toEqual(calls)
})

test('a folder with new files is watched again once the user has chosen, and then has no error any more', async () => {
  useWatchStore.setState({ configs: [folder(1)] })
  actions.onFolderError({
    configId: 1,
    folderPath: '/in',
    errorType: FileSystemErrorType.Unknown,
    errorMessage: 'Gone',
  })
  bridge.answers['watch.configPreResumeCheck'] = () => ({ newFiles: [file('a'), file('b')], deletedTasks: [] })
  // Success here means that the request was handled. The folder itself is still paused, because
  // two new files wait for a choice.
  expect(await actions.resumeConfig(1)).toMatchObject({ type: 'success' })
  expect(state()).toMatchObject({ isResumeDialogOpen: true, configs: [{ status: 'paused' }] })

  actions.selectAllResumeFiles()
  // Both files were selected, so toggling the first leaves only '/in/b'.
  actions.toggleResumeFileSelection('/in/a')
  bridge.answers['watch.configResume'] = () => failure
  expect(await actions.confirmResumeConfig()).toEqual(failure)
  expect(state().isResumeDialogOpen).toBe(true)
  bridge.answers['watch.configResume'] = () => success(folder(1))
  await actions.confirmResumeConfig()
  // The last call still has the same choice, which shows that the selection outlived the failure
  // before it. All offered files go along, not just the chosen one.
  expect(bridge.callsTo('watch.configResume').at(-1)).toEqual([1, ['/in/b'], [file('a'), file('b')]])
  expect(state()).toMatchObject({ isResumeDialogOpen: false, configs: [{ status: 'active' }], folderErrors: {} })
})

test('the folders that got files while nobody watched come one after another, and closing decides nothing', async () => {
  const pending = [1, 2, 3].map((id) => ({ config: folder(id), newFiles: [file(`${id}`)] }))
  bridge.answers['watch.getStartupPendingConfigs'] = () => pending
  bridge.answers['watch.confirmStartupConfig'] = () => {}
  await actions.checkStartupPendingConfigs()
  actions.selectAllStartupFiles()
  await actions.confirmCurrentStartupConfig()
  expect(bridge.callsTo('watch.confirmStartupConfig')).toEqual([[1, ['/in/1']]])
  expect(state()).toMatchObject({ currentStartupConfigIndex: 1, startupSelectedFilePaths: [] })

  // No answer is set for skipping, and the test counts on that as a failure: the index stays at 1,
  // on folder 2.
  expect(await actions.skipCurrentStartupConfig()).toEqual({ type: 'error', message: 'error.pleaseTryAgain' })
  expect(state().currentStartupConfigIndex).toBe(1)
  // A disk is plugged in while the user chooses.
  bridge.answers['watch.getStartupPendingConfigs'] = () => [{ config: folder(4), newFiles: [file('4')] }]
  await actions.checkStartupPendingConfigs(4)
  expect(state()).toMatchObject({ currentStartupConfigIndex: 1, startupPendingConfigs: { length: 4 } })
  actions.closeStartupDialog()
  // The one recorded call is the failed skip of folder 2. Closing the dialog has added none.
  expect(bridge.callsTo('watch.skipStartupConfig')).toEqual([[2]])
  expect(state()).toMatchObject({ isStartupDialogOpen: false, startupPendingConfigs: [] })
})

test.each([
  ['resumeConfig', 'configPreResumeCheck', 'isResumeDialogOpen'],
  ['checkCreatedConfigExistingFiles', 'configPostCreateCheck', 'isCreateExistingFilesDialogOpen'],
] as const)('what %s has found waits until an open question is answered', async (look, request, isOpen) => {
  bridge.answers[`watch.${request}`] = () => ({ newFiles: [file('a')], deletedTasks: [] })
  render(<AlertDialogProvider />)
  act(() => void showConfirm('Question'))
  // Not awaited yet: the action cannot end before the question is answered, so waiting here would
  // block the test.
  const looking = actions[look](1)
  const cancel = await screen.findByRole('button', { name: 'Cancel' })
  expect(state()[isOpen]).toBe(false)
  await user.click(cancel)
  await looking
  expect(state()[isOpen]).toBe(true)
})
