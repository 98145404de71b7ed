/*
 * Runs the shipped migrations, and altered copies of them, on a new database file for each test.
 * `start` plays one start of the application, `laterVersion` adds scripts to a copy, and
 * `versionBefore` cuts the journal off so that a test can insert old rows before the next `start`
 * brings them up to date. `expectRefusal` covers the failures, where the file must stay the same
 * byte for byte.
 */
import { cpSync, mkdtempSync, readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import Database from 'better-sqlite3'
import { beforeEach, expect, test } from 'vitest'
import { migrate } from './migrate'

const SHIPPED = CONFIG.database.migrationPath
let folder: string
let file: string

/**
 * The connection is handed back open; most tests close it before they start again on the same
 * file.
 */
function start(migrations = SHIPPED): Database.Database {
  const database = new Database(file)
  migrate(database, migrations)
  return database
}

/** The migrations of a later version of the application. */
function laterVersion(...scripts: string[]): string {
  // Called without scripts, this makes a plain copy, which `versionBefore` then shortens.
  const later = mkdtempSync(join(folder, 'later-'))
  cpSync(SHIPPED, later, { recursive: true })
  const journalPath = join(later, 'meta', '_journal.json')
  const journal = JSON.parse(readFileSync(journalPath, 'utf8'))
  for (const [index, script] of scripts.entries()) {
    // The tag ties a journal entry to its script: `later-0` belongs to `later-0.sql`.
    journal.entries.push({ tag: `later-${index}`, when: 1, breakpoints: true })
    writeFileSync(join(later, `later-${index}.sql`), script)
  }
  writeFileSync(journalPath, JSON.stringify(journal))
  return later
}

/** The migrations as they were before this one came. */
function versionBefore(name: string): string {
  const earlier = laterVersion()
  const journalPath = join(earlier, 'meta', '_journal.json')
  const journal: { entries: { tag: string }[] } = JSON.parse(readFileSync(journalPath, 'utf8'))
  // The name has to match a tag's end: with no match the index is -1, and the slice would drop
  // just the last entry.
  const index = journal.entries.findIndex(({ tag }) => tag.endsWith(name))
  // The named migration is left out together with all that follow it; their script files stay, but
  // the journal no longer lists them.
  writeFileSync(journalPath, JSON.stringify({ ...journal, entries: journal.entries.slice(0, index) }))
  return earlier
}

function expectRefusal(attempt: () => unknown, expected: object): void {
  // The file must exist by now, and the attempt has to include the start that fails, or the
  // comparison would prove nothing.
  const before = readFileSync(file)
  expect(attempt).toThrow(expect.objectContaining(expected))
  expect(readFileSync(file).equals(before)).toBe(true)
}

beforeEach(() => {
  folder = mkdtempSync(join(CONFIG.dirs.appDir, 'database-'))
  file = join(folder, 'library.db')
})

test('each script runs once in the life of a database', () => {
  const later = laterVersion("insert into space (name, created_at, updated_at) values ('Later', '', '')")
  start().close()
  start(later).close()
  // The third start uses the same scripts as the second, so a repeated run would show as another
  // `Later` row.
  expect(start(later).prepare('select name, is_default from space').raw().all()).toEqual([
    ['Default', 1],
    ['Later', 0],
  ])
})

test('the list of notes learns how much of older runs is translated', () => {
  // These rows have to go in before the migration under test, since it converts only what it
  // finds.
  const add = start(versionBefore('listed-runs')).prepare(`
    insert into run_history (created_at, updated_at, media_id, whisper_params, transcript, translation, translation_meta)
    values ('', '', 1, '{}', '[1, 2, 3, 4]', ?, ?)`)
  const lines = [
    ['["a", null, "c", "d"]', 'partial'],
    ['["a"]', 'stale'],
    ['[" ", null]', 'failed'],
    [null, 'failed'],
  ]
  for (const [translation, status] of lines) add.run(translation, JSON.stringify({ status }))
  const progress = start().prepare("select translation_meta ->> '$.progress' from run_history").pluck()
  // Each run has four rows: three translated make 75 and one makes 25, while blank or null entries
  // and a missing translation count as 0.
  expect(progress.all()).toEqual([75, 25, 0, 0])
})

test('older tasks know what they wait for, whatever their message is called by now', () => {
  const database = start(versionBefore('what-tasks-wait-for'))
  const addFile = database.prepare(`
    insert into watch_task (created_at, updated_at, watch_config_id, file_path, file_name, file_hash, status, error_message, awaits_hand_over)
    values ('', '', 1, '', '', '', ?, ?, ?)`)
  // The third item is the reason expected after the update; it is not inserted.
  const files = [
    ['failed', 'watch.fsErrors.fileNotFound', 'file'],
    ['failed', 'watch.fsErrors.folderNotFound', 'folder'],
    ['failed', 'watch.fsErrors.exportDirNotFolder', 'export_folder'],
    ['completed', 'watch.fsErrors.exportDiskFull', 'export_folder'],
    ['failed', 'error.diskFull', 'room'],
    ['failed', 'error.invalidModel', 'model'],
    ['failed', 'watch.fsErrors.fileCorrupted', null],
    ['completed', null, null],
  ]
  for (const [status, message] of files) addFile.run(status, message, 0)
  // This one has no message; its hand-over flag alone must lead to `export_folder`.
  addFile.run('completed', null, 1)
  const addLink = database.prepare(
    "insert into link_transcription_task (id, url, status, error_message) values (?, '', ?, ?)",
  )
  addLink.run('a', 'error', 'linkTranscription.errorMessages.siteUnreachable')
  addLink.run('b', 'error', 'linkTranscription.errorMessages.folderUnreachable')
  addLink.run('c', 'error', 'linkTranscription.errorMessages.unknown')
  database.close()
  const reasons = (table: string) => start().prepare(`select waits_for from ${table} order by id`).pluck().all()
  // Ids rise in the order of insertion, so the file reasons line up with the list, and the flagged
  // task comes last.
  expect(reasons('watch_task')).toEqual([...files.map(([, , reason]) => reason), 'export_folder'])
  expect(reasons('link_transcription_task')).toEqual(['connection', 'folder', null])
})

test('what was heard before the update keeps the settings that its folder had then', () => {
  const database = start(versionBefore('words-know-their-settings'))
  // Both files share a folder, but only the completed one has been heard; the pending one must
  // stay without settings.
  database.exec(`
    insert into watch_config (id, created_at, updated_at, folder_path, name, whisper_params) values (7, '', '', '/card', '', '{"isOffset":true}');
    insert into watch_task (created_at, updated_at, watch_config_id, file_path, file_name, file_hash, status, waits_for)
    values ('', '', 7, '/card/a.mp3', 'a.mp3', '', 'completed', 'file'), ('', '', 7, '/card/b.mp3', 'b.mp3', '', 'pending', null)`)
  database.close()
  const settings = start().prepare('select heard_with from watch_task order by id').pluck().all()
  expect(settings).toEqual(['{"isOffset":true}', null])
})

test('rows that were edited while later ones were still to come no longer hide those', () => {
  const database = start(versionBefore('rows-behind-early-edits'))
  // The rows run from `first` to `last`, so `rowsTo(4, 2)` gives the texts 2, 3 and 4 with stops
  // at 200, 300 and 400.
  const rowsTo = (last: number, first = 1) =>
    Array.from({ length: last - first + 1 }, (_, at) => ({ text: `${first + at}`, stop: 100 * (first + at) }))
  const add = database.prepare(`
    insert into run_history (created_at, end_date, updated_at, media_id, whisper_params, transcript, edited_transcript)
    values ('', '2030-01-01T00:00:00.000Z', ?, 1, '{}', ?, ?)`)
  const heard = JSON.stringify(rowsTo(4))
  // Changed one millisecond after the end, this run kept only row 2 of four. Rows 3 and 4 must
  // come back, as they lie after the last edited one, while row 1 stays deleted.
  add.run('2030-01-01T00:00:00.001Z', heard, JSON.stringify(rowsTo(2, 2)))
  // Deleted by hand, after the end.
  add.run('2030-01-01T00:00:09.000Z', heard, JSON.stringify(rowsTo(3)))
  database.close()
  const shown = start().prepare('select edited_transcript from run_history order by id').pluck().all()
  // The second run was changed nine seconds after its end, so its missing row 4 counts as deleted
  // and is not restored.
  expect(shown.map((rows) => JSON.parse(String(rows)))).toEqual([rowsTo(4, 2), rowsTo(3)])
})

test('a failing script takes the earlier ones of its start back', () => {
  start().close()
  // The first script is valid and would drop a table; the unchanged file shows that the error in
  // the second undid it.
  expectRefusal(() => start(laterVersion('drop table note', 'nonsense')), { code: 'SQLITE_ERROR' })
})

test('a database of a newer version is refused untouched', () => {
  // The added script is recorded in the database but unknown to the shipped migrations, which
  // marks the file as newer.
  start(laterVersion('create table novelty (id)')).close()
  expectRefusal(() => start(), { problem: 'newer', message: expect.stringContaining(file) })
})

// The migrations come from a function because `laterVersion` needs the folder that `beforeEach`
// makes. Pages have 4096 bytes here: the cut leaves two of them, and the overwritten range is the
// sixth, so the start of that file still looks sound.
test.each([
  ['is something else', () => writeFileSync(file, 'not a database '.repeat(500)), () => SHIPPED],
  ['is cut short', () => truncateSync(file, 8192), () => SHIPPED],
  [
    'has a bad page and needs an update',
    () => writeFileSync(file, readFileSync(file).fill(0xff, 5 * 4096, 6 * 4096)),
    () => laterVersion('create table novelty (id)'),
  ],
])('a file that %s is refused untouched', (_damage, damage, migrations) => {
  // A complete database comes first, so that the damage is the only thing wrong with it.
  start().close()
  damage()
  expectRefusal(() => start(migrations()), { problem: 'damaged' })
})

test('a full disk changes nothing, and the next start catches up', () => {
  const later = laterVersion('create table novelty (id)')
  const database = start()
  // Earlier scripts have left pages free.
  database.exec('vacuum')
  // The limit equals the present size, so the new table finds no page to go into.
  database.pragma(`max_page_count = ${database.pragma('page_count', { simple: true })}`)
  // SQLite keeps this limit per connection, so `migrate` gets the same one; `start` would open
  // another without it.
  expectRefusal(() => migrate(database, later), { problem: 'disk-full' })
  database.close()
  // An empty result is enough: the query would throw if the table had not been created.
  expect(start(later).prepare('select * from novelty').all()).toEqual([])
})
