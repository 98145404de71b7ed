/*
 * Runs the actions for tasks and transcripts against a real database that the migrations have set
 * up. Each test writes rows through the same actions that it then reads, so filters, order,
 * grouping and the check of paths are tried together with their SQL. The table of tasks is emptied
 * before each test, while transcripts stay, since deleting a task leaves them alone.
 */
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { I18nKey } from '@shared/i18n/keys'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { linkHistoryAction as history } from './link-history.action'
import { linkTranscriptAction as transcripts } from './link-transcript.action'

vi.mock('@platform', () => import('@platform/testing'))

const url = 'https://example.org/talk'

beforeAll(runMigrations)
beforeEach(async () => history.deleteTasks((await history.getTasks()).map(({ id }) => id)))

test('tasks are found by space, status, platform, time and words', async () => {
  // Months count from zero, so 11 is December.
  const at = (day: number) => new Date(2026, 11, day)
  await history.createTask([
    { id: 'a', url, title: 'Über 50 birds', createdAt: at(1), platform: 'youtube', status: Status.Completed },
    { id: 'b', url, title: 'Old talk', createdAt: at(2), spaceId: 3, status: Status.Cancelled },
    { id: 'c', url: 'https://example.org/FIFTY', createdAt: at(3), status: Status.Error, platform: '' },
  ])
  const ids = async (filter: Parameters<typeof history.getTasks>[0]) =>
    (await history.getTasks(filter)).map(({ id }) => id).join()
  expect(await ids({})).toBe('c,b,a')
  // Space 0 is a space like others and not the lack of a filter. It leaves out b, the order is c,
  // a, and an offset of 1 gives a.
  expect(await ids({ spaceId: 0, limit: 1, offset: 1 })).toBe('a')
  // Both bounds include their own moment: b was created exactly at the endDate, and a in the next
  // line exactly at the startDate.
  expect(await ids({ status: [Status.Cancelled, Status.Error], endDate: at(2) })).toBe('b')
  expect(await ids({ platform: ['youtube'], startDate: at(1) })).toBe('a')
  // The percent sign keeps its meaning for LIKE: the pattern becomes %50%birds%, which spans the
  // space in the title.
  expect(await ids({ search: '50%BIRDS' })).toBe('a')
  expect(await ids({ search: "fifty' or 1=1 --" })).toBe('')
  // The word stands only in the address of c, which has no title. A comparison with null does not
  // spoil the other half of the OR.
  expect((await history.searchTasks('fifty', { spaceId: 0 })).map(({ id }) => id)).toEqual(['c'])
  // Cancelled counts as failed, so b and c make 2. They also make the 2 unknown ones, b having no
  // platform and c an empty one.
  expect(await history.getStats()).toEqual({
    total: 3,
    completed: 1,
    failed: 2,
    inProgress: 0,
    byPlatform: { youtube: 1, unknown: 2 },
  })
  expect(Object.keys(await history.getTasksGroupedByPlatform())).toEqual(['unknown', 'youtube'])
  expect(Object.keys(await history.getTasksGroupedByStatus(0))).toEqual(['completed', 'error'])
})

test('thousands of links are pasted at once', async () => {
  // With one bound value per column, this many rows would exceed the 32,766 values that SQLite
  // takes in one statement by default.
  await history.createTask(Array.from({ length: 2000 }, () => ({ url })))
  expect(await history.getStats()).toMatchObject({ total: 2000 })
})

test('groups by date follow the calendar, and empty ones are left out', async () => {
  // A Tuesday in the first week of a month that began on the Sunday before.
  vi.useFakeTimers({ now: new Date(2026, 10, 3, 10), toFake: ['Date'] })
  await history.createTask([
    { id: 'this morning', url, createdAt: new Date(2026, 10, 3, 1) },
    { id: 'on Monday', url, createdAt: new Date(2026, 10, 2, 8) },
    { id: 'on Sunday', url, createdAt: new Date(2026, 10, 1, 0, 30) },
    { id: 'in October', url, createdAt: new Date(2026, 9, 31, 23), updatedAt: new Date(2026, 9, 31) },
  ])
  // The week and the month both begin on 1 November here. The week is asked first, so it gets the
  // row of Sunday and the month has no group.
  const groups = Object.entries(await history.getTasksGroupedByDate())
  expect(groups.map(([group, rows]) => [group, rows.map(({ id }) => id)])).toEqual([
    ['today', ['this morning']],
    ['yesterday', ['on Monday']],
    ['thisWeek', ['on Sunday']],
    ['older', ['in October']],
  ])
  // What counts is the last change, not the creation: "on Monday" was created 26 hours ago and is
  // still not listed.
  expect(await history.getIncompleteTasks()).toMatchObject([{ id: 'in October' }])
  vi.useRealTimers()
})

test('a page may name only a file that it can read already', async () => {
  const downloadedFilePath = join(CONFIG.dirs.audioLocation, 'talk.mp3')
  const [task] = await history.createTask({ url })
  await history.updateTask(task!.id, { downloadedFilePath })
  const refused = { downloadedFilePath: '/etc/passwd' }
  // The list form of an update and the creation of a task are both refused. The single row found
  // afterwards shows that neither has written anything.
  await expect(history.updateTask([{ id: task!.id, data: refused }])).rejects.toThrow(I18nKey.error.pathNotAllowed)
  await expect(history.createTask({ url, ...refused })).rejects.toThrow(I18nKey.error.pathNotAllowed)
  expect(await history.getTasks()).toMatchObject([{ downloadedFilePath, url }])
})

test('a transcript stays with its task, and the one that changed last is the current one', async () => {
  const first = await transcripts.upsertByTaskId({ taskId: 'task', fullText: 'one' })
  const again = await transcripts.upsertByTaskId({ taskId: 'task', fullText: 'two' })
  expect(again).toMatchObject({ id: first.id, fullText: 'two' })
  const second = await transcripts.create({ taskId: 'task' })
  expect((await transcripts.getByTaskId('task'))?.id).toBe(second.id)
  // A change cannot move a transcript to another task: the new taskId is ignored, while wordCount
  // from the same call is kept.
  await transcripts.updateById(second.id, { taskId: 'other', wordCount: 3 })
  expect(await transcripts.getById(second.id)).toMatchObject({ taskId: 'task', wordCount: 3, segments: [] })
  await transcripts.deleteById(second.id)
  expect((await transcripts.getByTaskId('task'))?.id).toBe(first.id)
})
