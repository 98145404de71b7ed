/*
 * Drives the download center from outside: tasks are queued, the test decides when and how each
 * download ends, and the store, the calls over the bridge and the notifications are then compared
 * with what should have come of it. A new center is started before each test, while the
 * notifications are mocked for the whole file. Together the tests cover the order of the queue,
 * the steps after a download, the texts of errors, batched progress, and what is kept for a retry
 * or for the next page.
 */
import { getDownloadStoreState as store, useDownloadStore } from '@renderer/store/download.store'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { refuse } from '@renderer/testing/answers'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { DownloadResult } from '@shared/types/download'
import { act } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startDownloadCenter, taskOf } from '../testing'

vi.mock('@renderer/utils/notification')

const { Finish, Failed, Cancel } = DownloadResult
let center: ReturnType<typeof startDownloadCenter>
const runningTags = () => store().running.map(({ tag }) => tag)

beforeEach(() => {
  // Mocked notifications keep their calls from test to test, and toHaveBeenCalledOnce would count
  // the earlier ones too.
  vi.clearAllMocks()
  center = startDownloadCenter()
})
// One test switches to fake timers, and must not leave a stopped clock to the next even when it
// fails halfway.
afterEach(() => vi.useRealTimers())

test('runs two at a time, or as many as one wants by now, in order, each once and under a cancel id of its own, however the last one ended', async () => {
  await center.queue(...['a', 'a', 'b', 'c', 'c', 'd', 'e'].map((tag) => taskOf(tag)))
  expect(runningTags()).toEqual(['a', 'b'])
  act(() => useDownloadConfigStore.setState({ concurrentDownloads: 3 }))
  expect(runningTags()).toEqual(['a', 'b', 'c'])
  // Lowering the limit stops nothing that runs. With a, b and c under way, the end of a leaves two
  // and starts none; the end of b lets in d, and that of c lets in e.
  act(() => useDownloadConfigStore.setState({ concurrentDownloads: 2 }))
  await center.end('a', Failed)
  await center.end('b', Cancel)
  await center.end('c', Finish)
  expect(runningTags()).toEqual(['d', 'e'])
  // Seven tasks were queued but five requests went out, as the second a and the second c were
  // dropped.
  expect(center.requests().map(({ tag }) => tag)).toEqual(['a', 'b', 'c', 'd', 'e'])
  expect(new Set(center.requests().map(({ cancelId }) => cancelId)).size).toBe(5)
  expect(center.requests()[0]).toMatchObject({ path: '/models/a', sources: ['https://example.com/a'] })
  expect(center.bridge.callsTo('file.remove')).toEqual([])
})

// The columns are the rule, the fields of the task, what the download answers, and how often an
// archive is unpacked and removed. Removal belongs to unpacking, so where nothing is unpacked
// nothing is removed, whatever isRemoveZip says.
test.each([
  ['an archive is unpacked and removed', { isZip: true, isRemoveZip: true }, {}, 1, 1],
  ['an archive may be kept', { isZip: true }, {}, 1, 0],
  ['a plain file is never removed', { isRemoveZip: true }, {}, 0, 0],
  ['a model that came as single files has no archive', { isZip: true, isRemoveZip: true }, { isUnpacked: true }, 0, 0],
])('%s', async (_rule, fields, answer, unpacked, removed) => {
  // An assertion that fails in here throws into the code under test, which records a failed task;
  // the check for 'completed' below then brings it to light.
  const finishCallback = vi.fn(async () => expect(store().taskPhaseMap.a).toBe('postProcessing'))
  await center.queue(taskOf('a', { ...fields, hasMessage: true, finishCallback }))
  await center.end('a', Finish, answer)
  expect(center.bridge.callsTo('utils.unpackZip')).toEqual(Array(unpacked).fill(['/models/a', '/models']))
  expect(center.bridge.callsTo('file.remove')).toHaveLength(removed)
  expect(finishCallback).toHaveBeenCalledOnce()
  expect(store()).toMatchObject({ running: [], history: [{ status: 'completed', progress: 100 }] })
  expect(sendSuccess).toHaveBeenCalledOnce()
})

// The columns are the call that goes wrong, its answer, the error kept in the history and the
// notice for the user. Only an error that is itself a translation key is shown as it is; 'damaged'
// gets the general text.
test.each([
  ['utils.unpackZip', refuse('damaged'), 'damaged', 'error.downloadFailed'],
  ['utils.unpackZip', refuse('error.diskFull'), 'error.diskFull', 'error.diskFull'],
  ['file.remove', () => false, 'Could not remove /models/a', 'error.downloadFailed'],
])('a failure of %s is no success', async (path, answer, error, notice) => {
  center.bridge.answers[path] = answer
  await center.queue(taskOf('a', { isZip: true, isRemoveZip: true, hasMessage: true }))
  await center.end('a')
  expect(store()).toMatchObject({ running: [], history: [{ status: 'failed', error }] })
  expect(sendError).toHaveBeenCalledWith(notice, expect.anything())
  expect(sendSuccess).not.toHaveBeenCalled()
})

// The dot doesn't match a line break and $ here means the very end, so each pattern also rules out
// extra paragraphs: no proxy hint while the proxy is off, and neither details nor hint when the
// disk is full.
test.each([
  ['proxyError', 'ECONNREFUSED', true, /^The proxy.*\n\nTechnical details: ECONNREFUSED\n\nA proxy is switched on.*$/],
  ['networkError', '404 Not Found', false, /^The download source.*\n\nTechnical details: 404 Not Found$/],
  ['insufficientSpace', 'ENOSPC', true, /^There is not enough room.*$/],
])('explains %s', async (key, error, enabled, text) => {
  useDownloadConfigStore.setState(({ proxy }) => ({ proxy: { ...proxy, enabled } }))
  await center.queue(taskOf('a'))
  await center.end('a', Failed, { errorKey: `download.errors.${key}`, error })
  expect(sendError).toHaveBeenCalledWith(expect.stringMatching(text), expect.anything())
})

test('a refused request is explained in words', async () => {
  // The call itself is rejected here, so the test needs no center.end, and there is no errorKey:
  // the text is the general one, a colon and the translated reason.
  center.bridge.answers['download.file'] = refuse('error.pathNotAllowed')
  await center.queue(taskOf('a'))
  expect(sendError).toHaveBeenCalledWith(
    expect.stringMatching(/^Download failed.*: Quillmere has no access/),
    expect.anything(),
  )
  expect(runningTags()).toEqual([])
})

test('progress arrives in batches, 100 % at once, and none after the end', async () => {
  await center.queue(taskOf('a'), taskOf('b'))
  vi.useFakeTimers()
  center.report('a', 10)
  center.report('a', 20)
  center.report('b', 90)
  center.report('b', 100)
  // The 10 and 20 of a still wait for the 200 ms timer, while the 100 of b has skipped it.
  expect(store().progress).toMatchObject({ a: { percentage: 0 }, b: { percentage: 100 } })
  vi.advanceTimersByTime(200)
  expect(store().progress).toMatchObject({ a: { percentage: 20 }, b: { percentage: 100 } })
  expect(store().taskPhaseMap).toEqual({ a: 'downloading', b: 'postProcessing' })

  center.report('a', 30)
  await center.end('a', Cancel)
  // By now a is no longer running, so neither the waiting 30 nor this late 31 may bring its entry
  // back.
  center.report('a', 31)
  vi.advanceTimersByTime(200)
  expect(Object.keys(store().progress)).toEqual(['b'])
})

// Only a task whose size is known keeps its 37 for the retry; the other begins from nothing.
test.each([
  [{ sizeBytes: 5 }, 37, 'downloading'],
  [{}, 0, 'preparing'],
])('a task with %o that failed at 37 starts again at %i', async (fields, percentage, phase) => {
  await center.queue(taskOf('a', fields))
  center.report('a', 37)
  await center.end('a', Failed)
  await center.queue(taskOf('a', fields))
  expect(store()).toMatchObject({ progress: { a: { percentage } }, taskPhaseMap: { a: phase } })
})

test('what a page leaves behind goes on with the next one, in its order and once there is a connection', async () => {
  await center.queue(...['a', 'b', 'c', 'd-COREML'].map((tag) => taskOf(tag, { finishCallback: async () => {} })))
  const left = localStorage.getItem('download-storage')!
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  center = startDownloadCenter(() => {
    localStorage.setItem('download-storage', left)
    void useDownloadStore.persist.rehydrate()
  })
  expect(center.requests()).toEqual([])
  // The real getter is back before the event, so whoever asks navigator.onLine on hearing it finds
  // a connection.
  online.mockRestore()
  act(() => void window.dispatchEvent(new Event('online')))
  expect(runningTags()).toEqual(['a', 'b'])
  await center.end('a')
  // Only b and c are left after a, with nothing waiting: d-COREML was not taken over from the
  // earlier page.
  expect([runningTags(), store().waiting]).toEqual([['b', 'c'], []])
  // Stored text can't carry a finishCallback, so the restored a ends with the general reload of
  // models, seen here as one reading of the folder.
  expect(center.bridge.callsTo('file.readModelFolder')).toHaveLength(1)
})

test('the history keeps the newest 200 starts', () => {
  // Starts 0 to 200 make 201 entries, so the oldest, 0, has to go and 1 comes first.
  for (let start = 0; start <= 200; start++) store().actions.addHistoryStart(taskOf(String(start)))
  expect([store().history.length, store().history[0]?.task.tag]).toEqual([200, '1'])
})
