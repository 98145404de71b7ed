import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { decode, encode } from '@platform/chromium/wire'
import { median, millisecondsOf, report, sideBySide } from './measure'

// The database opens when its module loads, so the folder must be named first.
const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = folder
const { inTransaction, sqlite } = await import('@main/core/database/db')
const { migrate } = await import('@main/core/database/migrate')
const { CONFIG } = await import('@main/core/config')
const { listLightMedia } = await import('@main/library/light-list')
const { RunEdits } = await import('@main/library/run-edits')
const { seedMedia, seedRun, segmentsOf } = await import('../../tests/support/library')

const sentences = (count: number) =>
  segmentsOf(...Array.from({ length: count }, (_, n) => `Sentence ${n} of a long talk, about as long as most.`))

/** Each note has one finished run, whose id is the note's own. */
function fillSpace(spaceId: number, notes: number): void {
  const { id: model } = seedRun({ mediaId: seedMedia({ spaceId }).id, transcripts: sentences(20) })
  inTransaction(() => {
    sqlite.exec(`
      with recursive counter(n) as (select 2 union all select n + 1 from counter where n < ${notes})
      insert into media (created_at, updated_at, name, file_path, file_type, space_id)
        select n, n, 'Talk ' || n, '/talks/' || n || '.mp3', 'file', ${spaceId} from counter;
      insert into run_history (created_at, updated_at, media_id, finished, whisper_params, transcript)
        select run.created_at, run.updated_at, media.id, 1, whisper_params, transcript
        from media, run_history run where run.id = ${model} and media.id > ${model} order by media.id;
      update media set current_run_history_id = id;`)
  })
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
  for (const [spaceId, notes] of [10_000, 100_000].entries()) {
    fillSpace(spaceId, notes)
    const bare = () => rawList.all(spaceId).map((row) => JSON.parse(row.whisper_params))
    await compare(`list ${notes} notes`, () => listLightMedia(spaceId), bare)
  }
  const carried = []
  for (let round = 0; round < 5; round++) carried.push(await millisecondsOf(() => decode(encode(listLightMedia(0)))))
  report('list 10000 notes and carry them to a page', { ours: median(carried), unit: 'ms' })

  const transcripts = sentences(20_000)
  const { id } = seedRun({ transcripts })
  const edits = new RunEdits()
  const rewrite = () => {
    const stored = sqlite.prepare('select transcript from run_history where id = ?').pluck().get(id)
    sqlite
      .prepare('update run_history set edited_transcript = ? where id = ?')
      .run(JSON.stringify(JSON.parse(String(stored))), id)
  }
  const segment = { text: 'Changed', start: 0, stop: 1 }
  const many = Array.from({ length: 5000 }, (_, n) => ({ segment, index: n * 4 }))
  await compare('store an edit in 20,000 segments', () => edits.editSegment(id, segment, 0), rewrite)
  await compare('store 5,000 edits in 20,000 segments', () => edits.batchEditSegments(id, many), rewrite)
} finally {
  sqlite.close()
  rmSync(folder, { recursive: true })
}
