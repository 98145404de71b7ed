/*
 * Exercises the store of active links and the store of the link history together, with a bridge
 * double in the place of the main process. A test sets `bridge.answers` by channel name, runs
 * store actions, and then checks the state and the recorded calls. Answers that the test releases
 * by hand make it possible to change the space or start a second request while the first is
 * pending. The stores are shared by the whole module, so they are reset before each test.
 */
import { lateAnswer, refuse } from '@renderer/testing/answers'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { aLink, aStoredLink } from '@renderer/testing/links'
import { sendError } from '@renderer/utils/notification'
import type { LinkHistoryFilter } from '@shared/link/history'
import type { LinkTask } from '@shared/link/task'
import { LinkTranscriptionErrorType } from '@shared/link/task-error'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { useLinkTranscriptionStore } from './link.store'
import { useLinkTranscriptionHistoryStore } from './link-history.store'
import { useSpaceStore } from './space.store'

// Replaces the module by mocks, so `sendError` can be checked for calls and shows nothing.
vi.mock('@renderer/utils/notification')

/**
 * Kept as functions, because a state that was read once does not follow later changes. The actions
 * can be taken out once, since resets bring back the same object.
 */
const links = useLinkTranscriptionStore.getState
const { actions } = links()
const history = useLinkTranscriptionHistoryStore.getState
const task = (id = 'a') => actions.getTask(id)

let bridge: BridgeDouble
beforeEach(() => {
  vi.clearAllMocks()
  useLinkTranscriptionStore.setState(useLinkTranscriptionStore.getInitialState())
  useLinkTranscriptionHistoryStore.setState(useLinkTranscriptionHistoryStore.getInitialState())
  useSpaceStore.setState({ currentSpaceId: 1 })
  // Answers that many tests need without caring about them. A test adds its own or replaces these.
  bridge = installBridge({
    'linkTranscription.recognizeTask': () => {},
    'linkTranscriptionHistory.getTasks': () => [],
    'linkTranscriptionHistory.getStats': () => null,
  })
})

describe('creating', () => {
  const create = 'linkTranscription.createTask'

  test('makes one task of each distinct link, and begins to read them', async () => {
    // Answers with one task for each link it receives, so the length of 2 shows that blanks and
    // repeats were removed before the request.
    bridge.answers[create] = ({ urls }: { urls: string[] }) => urls.map((url, index) => aLink(`new ${index}`, { url }))
    // The first and last entries are the same link once the spaces are trimmed, and the empty one
    // is dropped: four entries become two.
    expect(
      await actions.createTask([' https://a.example ', '', 'https://b.example', 'https://a.example']),
    ).toHaveLength(2)
    // One call with two arguments, the request and the id of the current space.
    expect(bridge.callsTo(create)).toEqual([
      [{ urls: ['https://a.example', 'https://b.example'], deduplicate: false }, 1],
    ])
    // The nesting is calls, arguments, ids: a single call asks for both tasks to be read.
    expect(bridge.callsTo('linkTranscription.recognizeTask')).toEqual([[['new 0', 'new 1']]])
    expect(links().activeTasks).toHaveLength(2)
    await expect(actions.createTask([' '])).rejects.toThrow('No valid URLs provided')
  })

  test('an answer for a space that was left shows no task there, but the link is read', async () => {
    const answer = lateAnswer<LinkTask[]>()
    bridge.answers[create] = () => answer.promise
    // Not awaited yet, because the space has to change while the answer is pending.
    const creating = actions.createTask(['https://a.example'])
    useSpaceStore.setState({ currentSpaceId: 2 })
    answer.resolve([aLink('a')])
    await creating
    expect([links().activeTasks, bridge.callsTo('linkTranscription.recognizeTask')]).toEqual([[], [[['a']]]])
  })
})

describe('reading again', () => {
  // Status, attempts and title must all be back after the refusal, not just the status.
  const before = { status: Status.Error, retryAttempts: 2, recognition: { supported: true, title: 'Talk' } }

  test('leaves a task as it was when it is refused, and says so', async () => {
    actions.addTasks([aLink('a', before)])
    bridge.answers['linkTranscription.recognizeTask'] = refuse('database is locked')
    await actions.recognizeTask('a')
    // The message may come after the action has resolved, hence the polling.
    await expect.poll(() => sendError).toHaveBeenCalled()
    expect(task()).toMatchObject(before)
  })
})

describe('transcribing', () => {
  const start = 'linkTranscription.startTranscription'
  const ready = aLink('a', { status: Status.PrepareTranscription, downloadedFilePath: '/a.mp3' })
  // Unlike `ready`, this one has a transcript, which a refused start must not cost it.
  const done = aLink('a', { status: Status.Completed, downloadedFilePath: '/a.mp3', transcriptId: 't' })

  test('a first start that is refused fails the task; a later one leaves it its transcript', async () => {
    bridge.answers[start] = refuse('Downloaded file not found')
    actions.addTasks([ready])
    await expect(actions.startTranscription('a')).rejects.toThrow()
    expect(task()).toMatchObject({ status: Status.Error, error: { stage: 'transcription' } })
    // Turns the failed task into a finished one, so that the same refusal now meets a task with
    // something to lose.
    actions.updateTask('a', done)
    await expect(actions.startTranscription('a')).rejects.toThrow()
    expect(task()).toMatchObject({ status: Status.Completed, transcriptId: 't', retranscriptionState: undefined })
  })

  test('a second start leaves the run under way as it is', async () => {
    actions.addTasks([ready])
    // The main process reports a run under the attempt `first`. After the refusal the task must
    // match that report and not show an error.
    const running = { ...ready, status: Status.Transcribing, transcriptionAttemptId: 'first' }
    bridge.answers[start] = refuse('Transcription already running')
    bridge.answers['linkTranscription.getTask'] = () => running
    await expect(actions.startTranscription('a')).rejects.toThrow()
    expect(task()).toMatchObject(running)
  })

  test('a run that fails later takes nothing from its successor', async () => {
    actions.addTasks([ready])
    const ends = lateAnswer()
    // The start is refused only once `ends` is resolved, which leaves room for another attempt to
    // take over.
    bridge.answers[start] = () => ends.promise.then(refuse('The model is damaged'))
    const starting = actions.startTranscription('a')
    actions.updateTask('a', { transcriptionAttemptId: 'second' })
    ends.resolve()
    // Would throw if the start rejected: a failure that belongs to a replaced attempt is not
    // raised to the caller.
    await starting
    expect(task()).toMatchObject({ status: Status.Transcribing, transcriptionAttemptId: 'second' })
  })

  test('a link that was cancelled is shown as the main process left it', async () => {
    actions.addTasks([aLink('a', { ...done, retranscriptionState: { status: 'running' } })])
    bridge.answers['linkTranscription.cancelTask'] = () => {}
    // This answer carries no running retranscription, so the local one has to disappear.
    bridge.answers['linkTranscription.getTask'] = () => done
    await actions.cancelTask('a')
    expect([task()?.status, task()?.retranscriptionState]).toEqual([Status.Completed, undefined])
  })

  test('a stopped download shows the format that was chosen for it', async () => {
    const [status, selectedFormat] = [Status.PrepareDownload, { formatId: 'sound' }]
    bridge.answers['linkTranscription.cancelCurrentOperation'] = () => ({ outcome: 'cancelled', status })
    // The format is missing from the answer to the cancellation, so it can reach the task only
    // through this second request.
    bridge.answers['linkTranscription.getTask'] = () => ({ ...aLink('a', { status }), selectedFormat })
    actions.addTasks([aLink('a', { status: Status.Downloading })])
    await actions.cancelCurrentOperation('a')
    expect(task()).toMatchObject({ status, selectedFormat })
  })

  test('there is nothing to cancel while a link is read, or once its download has ended', async () => {
    actions.addTasks([aLink('a')])
    // No answer is set for the cancel channel yet; a link that is still being read gives a noop.
    expect(await actions.cancelCurrentOperation('a')).toEqual({ outcome: 'noop', status: Status.Recognizing })
    actions.updateTask('a', { status: Status.Downloading })
    const tooLate = { outcome: 'alreadyCompleted', status: Status.PrepareTranscription, reason: 'downloadCompleted' }
    bridge.answers['linkTranscription.cancelCurrentOperation'] = () => tooLate
    bridge.answers['linkTranscription.getTask'] = () => ready
    // The caller gets the late outcome unchanged, while the task moves on to the status that the
    // main process holds.
    expect(await actions.cancelCurrentOperation('a')).toEqual(tooLate)
    expect(task()?.status).toBe(Status.PrepareTranscription)
  })
})

// Status and error must both survive, so the user still sees why the task failed.
test('a refused retry leaves the failure on show', async () => {
  const error = { type: LinkTranscriptionErrorType.Unknown, message: 'x', stage: 'transcription' } as const
  actions.addTasks([aLink('a', { status: Status.Error, error })])
  bridge.answers['linkTranscription.retryDownload'] = refuse('database is locked')
  await expect(actions.retryDownload('a')).rejects.toThrow()
  expect(task()).toMatchObject({ status: Status.Error, error })
})

describe('coming back', () => {
  // What the main process still holds, by id. `waits` and `gone` are left out on purpose: they
  // exist only as stored rows.
  const held: Record<string, LinkTask> = {
    downloading: aLink('downloading', { status: Status.Downloading }),
    again: aLink('again', { status: Status.Completed, retranscriptionState: { status: 'running' } }),
    planless: aLink('planless', { status: Status.Error, pendingInitialTranscriptionConfig: true }),
    finished: aLink('finished', { status: Status.Completed }),
  }

  beforeEach(() => {
    const waiting = { status: Status.PrepareDownload }
    const stored = [
      ...Object.keys(held).map((id) => aStoredLink(id)),
      aStoredLink('waits', waiting),
      aStoredLink('gone', waiting),
    ]
    useLinkTranscriptionHistoryStore.setState({ tasks: stored })
    // Ids that are not held are left out of the answer, not returned as null.
    bridge.answers['linkTranscription.getTasks'] = (ids: string[]) => ids.flatMap((id) => held[id] ?? [])
    // `refuse` makes a function that fails, so it is called on the spot to fail for this one id.
    bridge.answers['linkTranscription.retryHistoryTask'] = (id: string) =>
      id === 'gone' ? refuse('Task not found')() : aLink(id, waiting)
  })

  test('what is at work or waits is shown again, and one failure stops nothing', async () => {
    // The two scanned are `waits` and `gone`: the first is restored, the second fails. Of the held
    // ones, `finished` is not shown, since nothing is running or pending in it.
    expect(await actions.restoreManualInputTasks()).toEqual({ scanned: 2, restored: 1, skippedActive: 0, failed: 1 })
    expect(links().activeTasks.map(({ id }) => id)).toEqual(['downloading', 'again', 'planless', 'waits'])
  })

  test('nothing of a space that was left meanwhile', async () => {
    const restoring = actions.restoreManualInputTasks()
    // The space changes after the restoring has begun and before it has ended.
    useSpaceStore.setState({ currentSpaceId: 2 })
    await restoring
    expect(links().activeTasks).toEqual([])
  })
})

test('the history shows each answer for the current space, but none after a later one', async () => {
  // Handed out in the order of the requests: three for the competing loads, the fourth for the one
  // that outlives its space.
  const answers = Array.from({ length: 4 }, () => lateAnswer<unknown>())
  let asked = 0
  bridge.answers['linkTranscriptionHistory.getTasks'] = () => answers[asked++]!.promise
  const { loadList, refresh } = history().actions
  const loads = [loadList(), refresh(), refresh()]
  answers[0]!.resolve([aStoredLink('first')])
  await loads[0]
  // The first answer is shown although two later loads are pending, and the list still counts as
  // loading.
  expect(history()).toMatchObject({ tasks: [{ id: 'first' }], isLoading: true })
  // The newest load answers before the middle one, whose rows must then be ignored.
  answers[2]!.resolve([aStoredLink('new')])
  answers[1]!.resolve([aStoredLink('old')])
  await Promise.all(loads)
  expect(history()).toMatchObject({ tasks: [{ id: 'new' }], isLoading: false })

  const late = loadList()
  useSpaceStore.setState({ currentSpaceId: 2 })
  answers[3]!.resolve([aStoredLink('elsewhere')])
  await late
  // The answer belonged to space 1, so the list stays as it was.
  expect(history().tasks).toMatchObject([{ id: 'new' }])
})

test('a long history comes in pieces, and a deletion between them hides nothing', async () => {
  const stored = Array.from({ length: 1200 }, (_, index) => aStoredLink(`${index}`))
  bridge.answers['linkTranscriptionHistory.getTasks'] = ({ offset = 0, limit }: LinkHistoryFilter) => {
    const piece = stored.slice(offset, offset + (limit ?? 0))
    // One row goes after each piece, which moves the rest forward by one. The pieces hold rows 0
    // to 499, 481 to 980 and 962 to 1199, so the overlap covers the shift.
    stored.splice(0, 1)
    return piece
  }
  await history().actions.loadList()
  expect(history().tasks.map(({ id }) => id)).toEqual(Array.from({ length: 1200 }, (_, index) => `${index}`))
})

test('a task that has changed, come or gone is read alone, but not into a list that is on its way', async () => {
  const { loadList, refreshTask } = history().actions
  useSpaceStore.setState({ currentSpaceId: 1 })
  useLinkTranscriptionHistoryStore.setState({ tasks: [aStoredLink('a'), aStoredLink('b')], filter: {} })
  const rows = { a: aStoredLink('a', { title: 'New' }), c: aStoredLink('c') } as Record<string, unknown>
  bridge.answers['linkTranscriptionHistory.getTask'] = (id: string) => rows[id] ?? null
  // In turn: `a` is replaced in its place, `b` has no row and leaves, and `c` is new and goes
  // first.
  for (const id of ['a', 'b', 'c']) await refreshTask(id)
  expect(history().tasks).toMatchObject([{ id: 'c' }, { id: 'a', title: 'New' }])
  // No list was requested, so the three changes were made from single rows.
  expect(bridge.callsTo('linkTranscriptionHistory.getTasks')).toHaveLength(0)

  const old = lateAnswer<unknown>()
  // The first request stays pending; the second, caused by `refreshTask` during the load, is
  // answered at once.
  const answers = [old.promise, [aStoredLink('new')]]
  bridge.answers['linkTranscriptionHistory.getTasks'] = () => answers.shift()
  const loading = loadList()
  await refreshTask('a')
  // The older load ends last and must not undo the newer list.
  old.resolve([aStoredLink('old')])
  await loading
  expect(history().tasks).toMatchObject([{ id: 'new' }])
})

test('rows that are deleted are no longer selected, and a failed change shows nothing', async () => {
  bridge.answers['linkTranscriptionHistory.getTasks'] = () => [aStoredLink('a')]
  bridge.answers['linkTranscriptionHistory.deleteTasks'] = () => {}
  const { loadList, setSelectAll, toggleTaskSelect, deleteTasks, updateTask } = history().actions
  useLinkTranscriptionHistoryStore.setState({ tasks: [aStoredLink('a'), aStoredLink('b')], selectedTaskId: 'b' })
  setSelectAll(true)
  // With everything selected, this takes `a` out and leaves `b`, the row that is deleted next and
  // is also the open one.
  toggleTaskSelect('a')
  expect(history()).toMatchObject({ selectedTaskIds: ['b'], isSelectAll: false })
  await deleteTasks(['b'])
  expect(history()).toMatchObject({ tasks: [{ id: 'a' }], selectedTaskIds: [], selectedTaskId: null })
  // No answer is set for this channel, so the update fails and the new title must not appear.
  await expect(updateTask('a', { title: 'New' })).rejects.toThrow()
  await loadList()
  expect(history().tasks).toMatchObject([{ id: 'a', title: null }])
})
