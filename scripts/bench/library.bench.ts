/*
 * Fills a temporary database with large spaces and sets the application's own list and edit code
 * beside plain SQL and JSON on the same rows. The same database is then copied for the real
 * application, where the screen is measured. One connection serves all these steps, so their order
 * counts: the tables are migrated before the first row, and the three spaces are filled before the
 * copy is made. Closing the connection and removing the folder come last, even after a failure.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, relative } from 'node:path'
import { decode, encode } from '@platform/chromium/wire'
import { type LightRow, toLightMedia } from '@shared/types/light-row'
import { type FilledSpace, measureLibraryScreen } from './library-screen'
import { median, millisecondsOf, report, sideBySide } from './measure'

// The database opens when its module loads, so the folder must be named first.
const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = folder
/**
 * Static imports are evaluated before any statement of this module, so only dynamic ones can come
 * after the variable is set.
 */
const { DB, inTransaction, sqlite } = await import('@main/core/database/db')
const { spaceSchema } = await import('@main/core/database/schema/library')
const { migrate } = await import('@main/core/database/migrate')
const { CONFIG } = await import('@main/core/config')
const { listLightRows } = await import('@main/library/light-list')
const { RunEdits } = await import('@main/library/run-edits')
const { seedMedia, seedRun, segmentsOf } = await import('../../tests/support/library')

const sentences = (count: number) =>
  segmentsOf(...Array.from({ length: count }, (_, n) => `Sentence ${n} of a long talk, about as long as most.`))

/** Each note has one finished run, whose id is the note's own. */
function fillSpace(notes: number): FilledSpace {
  const { id } = DB.insert(spaceSchema)
    .values({ name: `${notes} notes` })
    .returning()
    .get()
  const firstName = `Newest of space ${id}`
  const first = seedMedia({ spaceId: id, name: firstName })
  const { id: model } = seedRun({ mediaId: first.id, transcripts: sentences(20) })
  inTransaction(() => {
    // Relies on the ids of notes and runs rising in step. The seeded note and its run share an id,
    // so `media.id > ${model}` picks just the notes inserted here. After a first space of 10,000
    // the next begins at 10,001 in both tables; a note or run added alone in between would break
    // the pairing. The counter starts at 2 because the seeded note is the first, and row n is
    // dated n minutes back, which keeps that one the newest.
    sqlite.exec(`
      with recursive counter(n) as (select 2 union all select n + 1 from counter where n < ${notes}),
        dated(n, at) as (select n, strftime('%Y-%m-%dT%H:%M:%fZ', 'now', -n || ' minutes') from counter)
      insert into media (created_at, updated_at, name, summary, file_path, file_type, file_duration, space_id)
        select at, at, 'Talk ' || n, '${'word '.repeat(20)}', '/talks/' || n || '.mp3', 'file', n % 4000, ${id} from dated;
      insert into run_history (created_at, updated_at, media_id, finished, whisper_params, transcript)
        select run.created_at, run.updated_at, media.id, 1, whisper_params, transcript
        from media, run_history run where run.id = ${model} and media.id > ${model} order by media.id;
      update media set current_run_history_id = id;`)
  })
  return { id, notes, firstName }
}

async function compare(name: string, ours: () => unknown, bare: () => unknown): Promise<void> {
  report(name, {
    ...(await sideBySide(
      3,
      () => millisecondsOf(ours),
      () => millisecondsOf(bare),
    )),
    unit: 'ms',
  })
}

try {
  migrate(sqlite, CONFIG.database.migrationPath)
  const rawList = sqlite.prepare<[number], { whisper_params: string }>(
    'select media.*, whisper_params from media left join run_history run on run.id = current_run_history_id where space_id = ?',
  )
  const spaces = [fillSpace(10_000), fillSpace(100_000)] as const
  for (const { id: spaceId, notes } of spaces) {
    // Parses the parameters of each row too, so that the bare side also pays for the JSON and not
    // just for the query.
    const bare = () => rawList.all(spaceId).map((row) => JSON.parse(row.whisper_params))
    await compare(`list ${notes} notes`, async () => (await listLightRows(spaceId)).map(toLightMedia), bare)
  }
  // `toLightMedia` comes after the decoding, so the time covers both ends of the trip, though all
  // of it runs in this process.
  const carried = []
  for (let round = 0; round < 5; round++)
    carried.push(
      await millisecondsOf(async () =>
        (decode(encode(await listLightRows(spaces[0].id))) as LightRow[]).map(toLightMedia),
      ),
    )
  report('list 10000 notes and carry them to a page', { ours: median(carried), unit: 'ms' })

  await measureLibraryScreen(spaces, fillSpace(10), async (userData) => {
    const copy = join(userData, relative(folder, sqlite.name))
    mkdirSync(dirname(copy), { recursive: true })
    // A backup through the open connection includes what still lies in a write-ahead log, which a
    // copy of the database file alone would miss.
    await sqlite.backup(copy)
  })

  const transcripts = sentences(20_000)
  const { id } = seedRun({ transcripts })
  const edits = new RunEdits()
  // The whole transcript is one JSON value, so the bare side reads, parses and writes all of it,
  // however few segments change.
  const rewrite = () => {
    const stored = sqlite.prepare('select transcript from run_history where id = ?').pluck().get(id)
    sqlite
      .prepare('update run_history set edited_transcript = ? where id = ?')
      .run(JSON.stringify(JSON.parse(String(stored))), id)
  }
  const segment = { text: 'Changed', start: 0, stop: 1 }
  // Every fourth segment, from 0 to 19,996, so the edits are spread over the whole transcript.
  const many = Array.from({ length: 5000 }, (_, n) => ({ segment, index: n * 4 }))
  await compare('store an edit in 20,000 segments', () => edits.editSegment(id, segment, 0), rewrite)
  await compare('store 5,000 edits in 20,000 segments', () => edits.batchEditSegments(id, many), rewrite)
} finally {
  sqlite.close()
  rmSync(folder, { recursive: true })
}
