/*
 * Checks two things that a change to the queries could break unnoticed: which indexes SQLite picks
 * for the file lookups, and which finished rows `findKept` answers.
 */
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import { beforeAll, expect, test, vi } from 'vitest'
import { watchTaskDb } from './watch-task-db'

vi.mock('@platform', () => import('@platform/testing'))
beforeAll(runMigrations)

test('a file is looked up among many by its path, its name or its content, and never by what all have in common', () => {
  const prepare = vi.spyOn(sqlite, 'prepare')
  // One lookup prepares the whole set of statements, so the spy sees the queries of the other
  // lookups too.
  watchTaskDb.findByFilePath('/a')
  const queries = prepare.mock.calls.map(([text]) => text).filter((text) => text.includes('"file_home" from'))
  prepare.mockRestore()
  const plans = queries.map((query) => {
    // Explaining a query does not run it, so any value will do for each placeholder.
    const values = [...query.matchAll(/\?/g)].map(() => 1)
    const steps = sqlite.prepare(`explain query plan ${query}`).all(...values) as { detail: string }[]
    return steps.flatMap(({ detail }) => /INDEX watch_task_(\w+)_idx/.exec(detail)?.[1] ?? [])
  })
  // By path, by name and size, by content. The last has two indexes, one for each side of its
  // `or`.
  expect(plans).toEqual([['file_path'], ['known_file'], ['file_origin', 'file_hash']])
})

test('a recording that has failed was to stay, but none in which nobody speaks', () => {
  // None has words. `broken` stays because it failed for another reason than silence; `short` is
  // completed, and its empty list, two bytes long, does not count as a transcript.
  const rows = {
    broken: { status: WatchTaskStatus.Failed, errorMessage: I18nKey.error.transcribeFailed },
    silent: { status: WatchTaskStatus.Failed, errorMessage: I18nKey.watch.fsErrors.noSpeech },
    short: { status: WatchTaskStatus.Completed, transcripts: [] },
  }
  for (const [fileName, row] of Object.entries(rows)) {
    watchTaskDb.create({ watchConfigId: 1, filePath: `/${fileName}`, fileName, fileHash: '', fileDuration: 9, ...row })
  }
  const kept = watchTaskDb.findKept({ id: 1, folderPath: '/elsewhere', recursive: false })
  expect(kept.map(({ fileName }) => fileName)).toEqual(['broken'])
})
