/*
 * Checks how queue places are told and when sessions are forgotten, without any download or
 * transcription. The tasks are bare objects with an id and a status, and recordEvents collects
 * what the windows would hear. Migrations run first, because a change in a queue is also written
 * to the history.
 */
import { runMigrations } from '@main/core/database/migrate'
import type { LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { beforeAll, expect, test, vi } from 'vitest'
import { recordEvents } from '../../tests/support/ml-engine'
import { LinkQueue, LinkTranscriptionState } from './link-state'

vi.mock('@platform', () => import('@platform/testing'))

const task = (id: string, status = Status.PrepareDownload) => ({ id, status }) as LinkTask

beforeAll(runMigrations)

test('a queue tells tasks their new places, and those who left that they have none', () => {
  const events = recordEvents()
  const state = new LinkTranscriptionState()
  state.addSession(['a', 'b', 'c'].map((id) => task(id)))
  const queue = new LinkQueue('download', state)
  for (const id of ['a', 'b', 'c']) queue.add(id)
  // 'a' may not start, so 'b' is taken from behind it. 'a' keeps place 1 without an event, and 'c'
  // moves from 3 to 2.
  expect(queue.takeFirst(({ id }) => id !== 'a')?.id).toBe('b')
  expect(queue.remove('nobody')).toBe(false)
  expect(state.tasks.map(({ queueState }) => queueState?.position)).toEqual([1, undefined, 2])
  expect(events('link-transcription.queue-state.update').slice(-3)).toEqual([
    { taskId: 'c', queueState: { stage: 'download', position: 3 } },
    { taskId: 'b', queueState: undefined },
    { taskId: 'c', queueState: { stage: 'download', position: 2 } },
  ])
})

test('old sessions are forgotten, but never one in which something waits or is under way', () => {
  recordEvents()
  const state = new LinkTranscriptionState()
  const sessions = [task('over', Status.Error), task('waiting', Status.Error), task('busy', Status.Completed)].map(
    (one) => state.addSession([one]),
  )
  // Marks each session completed while its task is over; the next line then reopens 'waiting'
  // behind its back.
  for (const session of sessions) state.updateSession(session)
  state.findTaskById('waiting')!.status = Status.PrepareTranscription
  const isBusy = ({ id }: LinkTask) => id === 'busy'
  state.cleanupCompletedSessions(isBusy)
  // Just created, the sessions are younger than the default of 30 minutes. An age of 0 below lets
  // only 'over' go.
  expect(state.tasks).toHaveLength(3)
  state.cleanupCompletedSessions(isBusy, 0)
  expect(state.tasks.map(({ id }) => id)).toEqual(['waiting', 'busy'])
  expect(state.removeTask('busy')).toBe(sessions[2])
  expect([...state.activeSessions.values()]).toEqual([sessions[1]])
})
