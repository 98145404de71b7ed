/*
 * Runs the everyday actions against a freshly migrated database while a spy collects the text of
 * each statement they prepare. SQLite is then asked for the plan of every distinct text, and the
 * test fails if a plan reads a growing table whole. Results of the actions hardly matter; what
 * counts is that their statements get prepared.
 */
import { aiChatDbAction } from '@main/ai/ai-chat-db.action'
import { sqlite } from '@main/core/database/db'
import { holdsLibraryFile, isLibraryFile, isSoleAudio } from '@main/core/database/library-paths'
import { runMigrations } from '@main/core/database/migrate'
import { dictationHistoryAction } from '@main/dictation/dictation-history.action'
import { mediaAction } from '@main/library/media.action'
import { noteAction } from '@main/library/note.action'
import { runHistoryAction } from '@main/library/run-history.action'
import { endInterruptedTranscripts, findInterruptedTasks } from '@main/link/history/interrupted'
import { linkHistoryAction } from '@main/link/history/link-history.action'
import { linkTranscriptAction } from '@main/link/history/link-transcript.action'
import { listTasks } from '@main/watch/actions/tasks'
import { findMediaId } from '@main/watch/actions/to-library'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { beforeAll, expect, test, vi } from 'vitest'
import { seedRun, segmentsOf } from '../../tests/support/library'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * Tables that gain rows with use. Names are compared with the one printed in the plan, so a scan
 * of a table that is not listed here passes unnoticed.
 */
const GROWING = [
  ...['media', 'run_history', 'note', 'ai_chat', 'ai_chat_message', 'dictation_history'],
  ...['link_transcription_task', 'link_transcription_transcript', 'watch_task'],
]

beforeAll(runMigrations)

/** What happens at a start, at a change of space, when a list is shown, and when a single thing is added or ends. */
async function useEverything(): Promise<void> {
  const { id, mediaId } = seedRun({ transcripts: segmentsOf('a') })
  await mediaAction.getAllLight(1)
  await mediaAction.getLightRows(1, mediaId)
  await mediaAction.getRecentMedia(10, 1)
  await mediaAction.getOne(mediaId)
  await mediaAction.findByFilePath('/a.mp3', 1)
  await noteAction.setContent(mediaId, '')
  await runHistoryAction.addOne(mediaId, (await runHistoryAction.getOne(id)).params)
  await runHistoryAction.setTranslation(id, ['b'])
  await runHistoryAction.removeOne(id)
  findMediaId('/a.mp3', 1)
  isSoleAudio('/a.mp3')
  isLibraryFile('/a.mp3')
  holdsLibraryFile('/')

  const chat = await aiChatDbAction.addOne({ title: '', aiServiceId: null, messages: [] }, 1)
  await aiChatDbAction.getAll(1)
  await aiChatDbAction.getOneByMediaId(mediaId, id)
  await aiChatDbAction.removeAllMessages(chat.id)
  await dictationHistoryAction.getRecent(10, 1)

  const [link] = await linkHistoryAction.createTask({ url: 'https://example.org' })
  await linkHistoryAction.getTasks({ spaceId: 1 })
  await linkHistoryAction.updateTask(link!.id, { title: 'a' })
  await linkTranscriptAction.upsertByTaskId({ taskId: link!.id })
  findInterruptedTasks()
  endInterruptedTranscripts([])

  await listTasks({ mode: 'active' })
  await listTasks({ mode: 'finished', limit: 10, after: { id: 1, updatedAt: '' } })
  watchTaskDb.create({ watchConfigId: 1, filePath: '/a.mp3', fileName: 'a.mp3', fileHash: '' })
  watchTaskDb.findPendingIds(1)
  watchTaskDb.findProcessing()
  watchTaskDb.findWaiting(1)
  watchTaskDb.findByFilePath('/a.mp3')
  watchTaskDb.findByFileNameAndSize('a.mp3', 1, 1)
  watchTaskDb.findByContent({ hash: 'a', fileOrigin: 1 }, 1)
  watchTaskDb.findHeard({ watchConfigId: 1 })
  watchTaskDb.count({ watchConfigId: 1, status: WatchTaskStatus.Pending })
}

/** What the statement would read whole, or all but whole, or would sort to answer a few rows. */
function faultsOf(statement: string): string[] {
  // Each placeholder needs some value before the statement can be bound. `explain query plan` only
  // describes the steps, so nothing is read or changed with these ones.
  const values = [...statement.matchAll(/\?/g)].map(() => 1)
  const steps = sqlite.prepare<number[], { detail: string }>(`explain query plan ${statement}`).all(...values)
  const details = steps.map(({ detail }) => detail)
  // A limit excuses a scan only if the rows already arrive in order. `USE TEMP B-TREE FOR ORDER
  // BY` means that all of them are sorted before the first is returned, so the excuse is lost;
  // `FOR LAST TERM OF ORDER BY` sorts just within small groups and keeps it.
  const isShort = / limit \?/.test(statement) && !details.some((detail) => /TEMP B-TREE FOR (?!LAST)/.test(detail))
  return details.filter((detail) => {
    // `SEARCH media USING INDEX x (deleted=?)` gives `SEARCH`, `media` and `deleted=?`. A step of
    // another kind gives an empty table name, which is never in the list.
    const [, kind, table = '', constraints] = /^(SCAN|SEARCH) (\S+).*?(?: \((.*)\))?$/.exec(detail) ?? []
    // An index on such a flag alone hardly narrows anything. The pattern is anchored, so
    // `deleted=? AND space_id=?` is not counted as whole.
    const isWhole = kind === 'SCAN' || /^(deleted|finished)=\?$/.test(constraints ?? '')
    return GROWING.includes(table) && isWhole && !isShort
  })
}

test('no statement on the way of a start, a list or a single event reads a whole table that grows', async () => {
  // The spy must be in place before the first action, since a statement that is prepared once and
  // kept would not show up again.
  const prepare = vi.spyOn(sqlite, 'prepare')
  await useEverything()
  const statements = new Set(prepare.mock.calls.map(([statement]) => statement))
  prepare.mockRestore()
  const faults = [...statements]
    .map((statement) => [statement, ...faultsOf(statement)])
    .filter(({ length }) => length > 1)
  // Without this, a spy that caught nothing would let the test pass with an empty list.
  expect(statements.size).toBeGreaterThan(40)
  expect(faults).toEqual([])
})
