/*
 * Runs the transcription queue hook against a fake bridge and fake timers, and checks what reaches
 * the stores, the database calls and the notifications. Before each test the bridge, the task
 * store and the limit are set afresh and the hook is mounted; tests then replace single answers,
 * emit engine events and let time pass. The limiter is imitated by the shared slots object, so a
 * slot that is not given back shows up as a wrong count. The groups cover the order of the queue,
 * the life of a run and the ways to stop one.
 */
import { lateAnswer, refuse } from '@renderer/testing/answers'
import '@renderer/testing/texts'
import { initConfig } from '@renderer/config/config'
import { flushBeforeLeaving } from '@renderer/services/pending-saves'
import { useConfigStore } from '@renderer/store/config.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aMedia, aRun, rowOf } from '@renderer/testing/records'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { dismissNotification, sendError, sendInfo, sendWarning, updateNotification } from '@renderer/utils/notification'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { startTask } from './use-task'
import { useTaskRunning } from './use-task-running'

// Replaces the exported functions with mocks, so the tests can read which notices were sent.
vi.mock('@renderer/utils/notification')

let bridge: BridgeDouble
/**
 * Unmounts the hook that is mounted at the moment. A test that mounts it anew has to assign this
 * again, or the cleanup would miss the new one.
 */
let endQueue: () => void
/** The limiter's slots: ours, and how many other sources hold. */
let slots: { ours: Set<number>; foreign: number; max: number }

/**
 * With 0 no time passes, yet pending promises and timers already due are worked off. That is
 * enough wherever no real delay is involved.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const tasks = useTaskStore.getState
/**
 * Reads the store and the slots at the moment of the call, so one comparison shows whether tasks
 * and slots agree.
 */
const queue = () => ({
  running: tasks().computed.runningTasksId,
  waiting: tasks().computed.waitingTasksId,
  slots: slots.ours.size,
})
const IDLE = { running: [], waiting: [], slots: 0 }
/**
 * Gathers the argument lists of both ways to store a run, finished ones first. A length of 1
 * therefore proves that a run was stored once and by one way only. A failRun entry reads as id,
 * words, stopped by the user, message.
 */
const stores = () => [...bridge.callsTo('runHistory.finishRun'), ...bridge.callsTo('runHistory.failRun')]
const word = (start: number, text: string) => ({ start, stop: start + 50, text })
/**
 * Sends the words as one batch and always for run 1, so tests that use it need that run to be
 * going.
 */
const hear = (...words: object[]) =>
  bridge.emit(
    Channel.WhisperRunData,
    words.map((one) => ({ ...one, runningId: 1 })),
  )
/**
 * Not awaited, so a test can act while the stop is still under way.
 */
const stop = (runId: number) => void GlobalEvent.instance.emit(TaskRunningAction.STOP_TASK, runId)
const fail = refuse('No space left on device')

async function add(...ids: number[]) {
  tasks().actions.addWaitingTasks(ids.map((id) => aRun(id)))
  await settle()
}

async function emit(channel: Channel, payload?: object) {
  bridge.emit(channel, payload)
  await settle()
}

beforeEach(async () => {
  // Has to come before the hook is mounted, so that the timers it sets are the fake ones.
  vi.useFakeTimers()
  vi.clearAllMocks()
  slots = { ours: new Set(), foreign: 0, max: 5 }
  // Counted up before use, so the first slot is 1. The number 0 is kept for a refusal.
  let lastSlot = 0
  // With max 5 and foreign 5 nothing is free, and acquireSlot answers 0.
  const free = () => slots.max - slots.foreign - slots.ours.size
  bridge = installBridge({
    'transcriptionLimiter.getStatus': () => ({ fileAvailable: free(), bySource: { batch: slots.ours.size } }),
    'transcriptionLimiter.acquireSlot': () => (free() > 0 && slots.ours.add(++lastSlot) ? lastSlot : 0),
    'transcriptionLimiter.releaseSlot': (id: number) => slots.ours.delete(id),
    'file.join': (...parts: string[]) => parts.join('/'),
    'file.exists': () => true,
    'media.hasOwnFile': () => true,
    'media.ensureWavCache': () => '/cache/sound.wav',
    'media.cancelWavCache': () => {},
    'media.getLightRows': () => [aMedia(1)].map(rowOf),
    'media.getOne': aMedia,
    'runHistory.addOne': (mediaId: number) => aRun(10 + mediaId, { mediaId }),
    'runHistory.takeUpQueue': () => [],
    'runHistory.findHeldUp': () => ({}),
    'runHistory.run': aRun,
    'runHistory.cancelWaiting': () => {},
    'runHistory.finishRun': (id: number) => aRun(id, { isFinished: true }),
    'runHistory.failRun': (id: number) => aRun(id, { isFailed: true }),
    'fileTranscribe.runWithParams': () => true,
    'fileTranscribe.stop': () => true,
    'fileTranscribe.clearRunningInfo': () => {},
  })
  await initConfig()
  // The store is a module-level object shared by the tests; tasks left by one would otherwise take
  // part in the next.
  useTaskStore.setState(useTaskStore.getInitialState())
  // One at a time unless a test says otherwise, which is why of several added tasks the first runs
  // and the others wait.
  useConfigStore.setState({ defaultBatchConcurrentLimit: 1 })
  endQueue = renderHook(useTaskRunning).unmount
})

afterEach(() => {
  // Unmounts while the fake clock is still in place, so that the hook clears its timers on the
  // clock that made them.
  endQueue()
  vi.useRealTimers()
})

describe('the queue', () => {
  test('keeps to the limit and the order, and does not wait for a slow start', async () => {
    // The start of run 1 is never answered. If the queue waited for it, raising the limit would
    // not get run 2 going.
    bridge.answers['fileTranscribe.runWithParams'] = (id: number) => (id === 1 ? lateAnswer().promise : true)
    await add(1, 2, 3, 4)
    expect(queue()).toEqual({ running: [1], waiting: [2, 3, 4], slots: 1 })
    useConfigStore.setState({ defaultBatchConcurrentLimit: 2 })
    await settle()
    // Run 2 took the second place when the limit rose. Its end hands the place to 3, the next in
    // order, and 4 keeps waiting.
    await emit(Channel.WhisperRunClose, { runId: 2 })
    expect(queue()).toEqual({ running: [1, 3], waiting: [4], slots: 2 })
  })

  test('lets the application quit only once the words heard are stored, and starts nothing more', async () => {
    flushBeforeLeaving()
    // The answer to the request for pending saves is what lets the application quit.
    const mayQuit = () => bridge.sent.some(([channel]) => channel === Channel.PendingSavesResponse)
    await add(1, 2)
    hear(word(0, 'a'))
    await emit(Channel.PendingSavesRequest)
    expect(mayQuit()).toBe(false)
    // Added after the request to quit, so it must stay in line although a place becomes free.
    await add(3)
    await emit(Channel.WhisperRunError, { runId: 1, isManualStop: true })
    const later = { ...IDLE, waiting: [3] }
    // Run 1 is stored once with its word and as stopped. Run 2, which waited when the request
    // came, is no longer in line, and nothing was stored for it.
    expect([stores(), queue(), mayQuit()]).toEqual([[[1, [word(0, 'a')], true, undefined]], later, true])
  })

  test('takes up once what an earlier page has left in line, however late its disk answers', async () => {
    // Ends the hook mounted by the common setup, so that the answers set below are there when a
    // new one takes up the queue.
    endQueue()
    const takeUp = vi.fn(() => [aRun(1), aRun(2)])
    bridge.answers['runHistory.takeUpQueue'] = takeUp
    bridge.answers['runHistory.findHeldUp'] = () => new Promise((resolve) => setTimeout(resolve, 25_000, {}))
    endQueue = renderHook(useTaskRunning).unmount
    await settle(20_000)
    // Asked 20 seconds in, while the check for held-up runs is still open. The call is accepted,
    // yet the line below shows that no second entry came of it.
    expect(await startTask(aMedia(1), aRun(1).params)).toBe(true)
    expect(queue()).toEqual({ ...IDLE, waiting: [1, 2] })
    // Brings the clock to 25 seconds, when findHeldUp answers and the first run may start.
    await settle(5000)
    expect(queue()).toEqual({ running: [1], waiting: [2], slots: 1 })
    expect(takeUp).toHaveBeenCalledOnce()
  })

  test('wakes when another source gives its slot back', async () => {
    // All five slots are taken elsewhere, so the task waits although our own limit would allow it.
    slots.foreign = 5
    await add(1)
    expect(queue().running).toEqual([])
    slots.foreign = 4
    await emit(Channel.TranscriptionSlotAvailable)
    expect(queue().running).toEqual([1])
  })

  test('what misses its file lets the others go first, and goes on once that is back', async () => {
    // The run comes back without the isFailed mark that the usual answer sets.
    bridge.answers['runHistory.failRun'] = (id: number) => aRun(id)
    bridge.answers['runHistory.findHeldUp'] = () => ({ 1: 'file', 2: 'file' })
    await add(1, 2, 3)
    // Runs 1 and 2 keep their places in line, but 3 passes them. One warning covers both.
    expect(queue()).toEqual({ running: [3], waiting: [1, 2], slots: 1 })
    expect(sendWarning).toHaveBeenCalledExactlyOnceWith('task.waitsFor.file.hint', { title: 'Waiting for its file' })
    await emit(Channel.WhisperRunClose, { runId: 3 })
    expect(queue()).toEqual({ ...IDLE, waiting: [1, 2] })
    // The file of run 2 is back and that of run 1 is not. No event tells of it, so the queue has
    // to find out by itself within the ten seconds below.
    bridge.answers['runHistory.findHeldUp'] = () => ({ 1: 'file' })
    await settle(10_000)
    expect(queue()).toEqual({ running: [2], waiting: [1], slots: 1 })
    expect(sendError).not.toHaveBeenCalled()
  })

  test('stores a failed start as failed, names the file, and goes on', async () => {
    const refuseFirst = refuse('damaged')
    bridge.answers['media.ensureWavCache'] = (id: number) => (id === 1 ? refuseFirst() : '/cache/sound.wav')
    await add(1, 2)
    // No words, not stopped by the user, and the engine-side reason kept as the message. The user
    // gets a general text with the note's name instead.
    expect(stores()).toEqual([[1, [], false, 'damaged']])
    expect(sendError).toHaveBeenCalledExactlyOnceWith('error.transcribeFailed', { title: 'Note 1' })
    expect(queue()).toEqual({ running: [2], waiting: [], slots: 1 })
  })

  test('takes one run of a media at a time', async () => {
    // With no slot free, the run asked for stays in line and the second request meets it there.
    slots.foreign = 5
    const ask = () => startTask(aMedia(1), aRun(1).params)
    expect(await Promise.all([ask(), ask()])).toEqual([true, true])
    // Both calls return true, but only one run exists: 11, from the double's rule of 10 plus the
    // media id. The second request brings an info notice.
    expect([queue().waiting, vi.mocked(sendInfo).mock.calls]).toEqual([[11], [['error.alreadyInQueue']]])
    bridge.answers['file.exists'] = () => false
    expect(await ask()).toBe(false)
    expect(sendError).toHaveBeenCalledWith(expect.stringContaining('/media/1.mp3'), expect.anything())
    // Moves the run to running in the store alone, to reach the refusal for a media that is
    // already being worked on.
    tasks().actions.runWaitingTask(aRun(11, { mediaId: 1 }))
    expect(await ask()).toBe(false)
    expect(sendWarning).toHaveBeenCalledWith('error.taskAlreadyRunning')
  })
})

describe('a run', () => {
  test('shows its words in order, and is stored once, after its output file has come', async () => {
    await add(1)
    // Sent out of order on purpose. Words are sorted by start, and 'a' and 'b', which both start
    // at 0, keep the order in which they came.
    hear(word(200, 'c'), word(0, 'a'))
    hear(word(0, 'b'))
    await emit(Channel.WhisperRunProgress, { runningId: 1, progress: 40, stage: 'transcribing', messageKey: 'slow' })
    await emit(Channel.WhisperRunMeta, {
      runningId: 1,
      segmentationFinalizationMode: 'vad-merge',
      effectiveProcessors: 0,
    })
    // Words, progress and the rest are gathered and written together, so nothing is in the store
    // before the half second has passed.
    expect(tasks().runningTaskSegment).toEqual({})
    await settle(500)
    const words = [word(0, 'a'), word(0, 'b'), word(200, 'c')]
    // Two values differ from what was sent: the mode is marked as provisional while the run goes
    // on, and 0 processors are raised to 1.
    expect(tasks()).toMatchObject({
      runningTaskSegment: { 1: words },
      runningTaskProgress: { 1: 40 },
      runningTaskStageMessageKey: { 1: 'slow' },
      runningTaskSegmentationMode: { 1: 'provisional-vad-merge' },
      runningTaskEffectiveProcessors: { 1: 1 },
    })

    const closedAt = Date.now()
    // The output file shows up a little more than 700 ms after the engine closes. The run is still
    // unstored at 999 ms and stored at 1000, when the file is next looked for.
    bridge.answers['file.exists'] = () => Date.now() > closedAt + 700
    await emit(Channel.WhisperRunClose, { runId: 1 })
    // A second end for the same run, which must not store it again.
    await emit(Channel.WhisperRunError, { runId: 1 })
    await settle(999)
    expect(stores()).toEqual([])
    await settle(1)
    // A late report for a run that has ended. The store has to stay in its initial state, without
    // an entry for run 1.
    await emit(Channel.WhisperRunProgress, { runningId: 1, progress: 100 })
    expect(stores()).toEqual([[1, words, '/data/json/1.json']])
    expect(tasks()).toEqual(useTaskStore.getInitialState())
    expect(queue()).toEqual(IDLE)
  })

  test.each([
    ['storing fails', 'runHistory.finishRun', fail, ['task.saveFailed']],
    ['its output is unreadable', 'runHistory.finishRun', () => aRun(1, { isFailed: true }), ['error.transcribeFailed']],
    ['the list cannot be reloaded', 'media.getLightRows', fail, []],
  ])('ends, unstored a second time, when %s', async (_trouble, path, answer, notices) => {
    await add(1)
    bridge.answers[path] = answer
    await emit(Channel.WhisperRunClose, { runId: 1 })
    // One call in total means that a refused finishRun is neither repeated nor followed by
    // failRun. The slot is free again in all three cases.
    expect([stores().length, queue()]).toEqual([1, IDLE])
    expect(vi.mocked(sendError).mock.calls.map(([text]) => text)).toEqual(notices)
  })

  test('says what it waits for when the library is held by another program', async () => {
    await add(1)
    bridge.answers['runHistory.finishRun'] = refuse('database is locked')
    await emit(Channel.WhisperRunClose, { runId: 1 })
    // After a minute of refusals the run still counts as running, and the user has been told once,
    // not at each attempt.
    await settle(60_000)
    // The notice does not close by itself, so it has to be dismissed once the library answers, as
    // the end of the test checks.
    const notice = { id: expect.any(String), autoClose: false }
    expect([queue().running, vi.mocked(sendError).mock.calls]).toEqual([[1], [['error.libraryHeld', notice]]])
    expect(dismissNotification).not.toHaveBeenCalled()
    bridge.answers['runHistory.finishRun'] = (id: number) => aRun(id, { isFinished: true })
    await settle(5000)
    expect(dismissNotification).toHaveBeenCalledTimes(1)
  })

  test.each([
    ['room', () => settle(5000), IDLE, []],
    ['the user gives it up', async () => stop(1), IDLE, ['task.saveFailed']],
  ])('holds what a full disk refuses until there is %s', async (_end, end, then, notices) => {
    await add(1)
    bridge.answers['runHistory.finishRun'] = refuse('error.diskFull')
    await emit(Channel.WhisperRunClose, { runId: 1 })
    await settle(60_000)
    expect([queue().running, vi.mocked(sendWarning).mock.calls.length]).toEqual([[1], 1])
    // Only the case without notices gets room on the disk. In the other the disk goes on refusing,
    // so giving up is reported as a failed save.
    if (notices.length === 0) bridge.answers['runHistory.finishRun'] = (id: number) => aRun(id, { isFinished: true })
    await end()
    // The stop is sent without waiting, so its work is let through before the result is read.
    await settle()
    expect([queue(), vi.mocked(sendError).mock.calls.map(([text]) => text)]).toEqual([then, notices])
  })

  test('keeps its words when the engine fails', async () => {
    await add(1)
    hear(word(0, 'a'))
    const messageKey = 'error.invalidModel'
    await emit(Channel.WhisperRunError, { runId: 1, isManualStop: false, message: 'crashed', messageKey })
    // The raw message goes into the record, while the user is shown the text of messageKey.
    expect([stores(), queue()]).toEqual([[[1, [word(0, 'a')], false, 'crashed']], IDLE])
    expect(sendError).toHaveBeenCalledExactlyOnceWith(messageKey, { title: 'Note 1' })
  })

  test('says that memory is short, though it goes on', async () => {
    // Without the isFailed mark in the answer the run is not over: it holds its slot and goes on,
    // although the error is shown.
    bridge.answers['runHistory.failRun'] = (id: number) => aRun(id)
    await add(1)
    const messageKey = 'error.memoryFull'
    await emit(Channel.WhisperRunError, { runId: 1, isManualStop: false, messageKey })
    expect(queue()).toEqual({ running: [1], waiting: [], slots: 1 })
    expect(sendError).toHaveBeenCalledExactlyOnceWith(messageKey, { title: 'Note 1' })
  })
})

describe('a stop', () => {
  // The outcome of a stop is written into a notice that is already showing, so it is looked for
  // among the updates and not among new notices.
  const saidStopped = () =>
    vi.mocked(updateNotification).mock.calls.some(([, text]) => text === 'transcription.status.stopped')

  test('of a waiting task brings the earlier run back', async () => {
    await add(1, 2)
    stop(2)
    await settle()
    // A waiting task has nothing to store. It only leaves the line through cancelWaiting, and run
    // 1 is not touched.
    expect([bridge.callsTo('runHistory.cancelWaiting'), stores(), queue().waiting]).toEqual([[[2]], [], []])
    expect(saidStopped()).toBe(true)
  })

  test.each(['media.ensureWavCache', 'runHistory.run'])('during %s never starts the engine', async (step) => {
    // Holds one step of the start open, so that the stop arrives in the middle of it. The answer
    // comes only afterwards, when the start must not be carried further.
    const late = lateAnswer<unknown>()
    bridge.answers[step] = () => late.promise
    await add(1)
    stop(1)
    late.resolve(aRun(1))
    await settle()
    expect(bridge.callsTo('fileTranscribe.runWithParams')).toEqual([])
    // The preparation of the sound is called off in both cases, also when the stop comes during
    // the later step.
    expect(bridge.callsTo('media.cancelWavCache')).toEqual([[1]])
    expect([stores(), queue(), saidStopped()]).toEqual([[[1, [], true, undefined]], IDLE, true])
  })

  test.each([
    ['says that it has gone', () => emit(Channel.WhisperRunError, { runId: 1, isManualStop: true })],
    ['stays silent for three seconds', () => settle(3000)],
  ])('holds the slot until the engine %s, and keeps the words', async (_end, end) => {
    await add(1)
    hear(word(0, 'a'))
    stop(1)
    // A second press while the first is under way. The single stored entry below shows that it
    // adds nothing.
    stop(1)
    await settle()
    // The engine has not yet said that it is gone. Giving the slot back now could let another run
    // start beside it.
    expect([queue().slots, saidStopped()]).toEqual([1, false])
    await end()
    // Waits past the three seconds of silence, so that in the first case, too, a leftover timer
    // would show itself by storing the run twice.
    await settle(5000)
    expect([stores(), queue(), saidStopped()]).toEqual([[[1, [word(0, 'a')], true, undefined]], IDLE, true])
    expect(sendError).not.toHaveBeenCalled()
  })

  test('that fails says so, and the run goes on to its own end', async () => {
    bridge.answers['fileTranscribe.stop'] = fail
    await add(1)
    stop(1)
    // Longer than the three seconds after which a silent engine counts as gone. A refused stop
    // must not set that off, so the run keeps its slot.
    await settle(5000)
    expect(vi.mocked(updateNotification).mock.lastCall?.[1]).toBe('transcription.actions.stopFailed')
    expect(queue()).toEqual({ running: [1], waiting: [], slots: 1 })
  })
})
