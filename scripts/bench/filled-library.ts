/*
 * Builds the database of an application with as many notes, chats, links, watched files and
 * dictations as asked for, written directly in SQL. Loading the module opens a database in a
 * temporary folder, which serves to find the usual path and the migrations and is removed at exit.
 * `createLibrary` then migrates a new file at the same relative path, fills it in one transaction
 * and flushes it to the disk. Rows refer to each other by counted ids, so the order and the number
 * of the inserts matter.
 */
import { closeSync, fsyncSync, mkdirSync, mkdtempSync, openSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, relative } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import type { LinkRecognitionResult } from '@shared/link/task'
import type { SpeakerDiarizationResult, TranslationMeta } from '@shared/types/records'

// The library of somebody who has used the application every working day for ten years. SQLite multiplies a few rows,
// which takes seconds.

export const FILLED = { notes: 10_000, chats: 2000, links: 5000, watchedFiles: 20_000, dictations: 50_000 }
/** One of each, so that every screen has something to show. */
export const NEW = { notes: 1, chats: 1, links: 1, watchedFiles: 1, dictations: 1 }

const MESSAGES_OF_CHAT = 20
const FORMATS_OF_LINK = 45
const WATCHED_SUBFOLDERS = 20
/**
 * Counts of segments of five seconds each: 120 make 600 s and 7,200 make 36,000 s, the durations
 * written to the media rows.
 */
const [TEN_MINUTES, TEN_HOURS] = [120, 7200]
/** Of the watched files, in seconds since the epoch. */
const RECORDED_AT = 1_700_000_000

/** The newest note of the space with this id. */
export const newestNoteOf = (spaceId: number) => `Newest of space ${spaceId}`

// The database opens when its module loads, so a folder of its own must be named first.
const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
process.env.QM_APP_USER_DATA_DIR = folder
const { CONFIG } = await import('@main/core/config')
const { migrate } = await import('@main/core/database/migrate')
const { sqlite } = await import('@main/core/database/db')
const { default: Database } = await import('better-sqlite3')
process.once('exit', () => rmSync(folder, { recursive: true, force: true }))

const json = JSON.stringify
const sentence = (n: number) => `Sentence ${n} of a long talk, about as long as most.`

/** A run whose segments last five seconds, translated and with its speakers. */
function runOf(segments: number) {
  // Times are in hundredths of a second: segment 3 runs from 1500 to 2000. The speaker turns take
  // milliseconds, so there it runs from 15,000 to 20,000.
  const transcript = Array.from({ length: segments }, (_, n) => ({
    text: sentence(n),
    start: n * 500,
    stop: n * 500 + 500,
  }))
  // The two speakers alternate: even segments belong to `spk_00`, odd ones to `spk_01`.
  const speakers: SpeakerDiarizationResult = {
    speakers: ['spk_00', 'spk_01'].map((id) => ({ id, label: id })),
    turns: transcript.map(({ start, stop }, n) => ({
      speaker: `spk_0${n % 2}`,
      startMs: start * 10,
      endMs: stop * 10,
      confidence: null,
    })),
    meta: { speakerCount: 2 },
  }
  const anchors = transcript.flatMap(({ text, start }, segmentIndex) =>
    text
      .split(' ')
      .map((word, n) => ({ segmentIndex, startMs: start * 10 + n * 400, stopMs: start * 10 + 400, text: word })),
  )
  // Each part is already JSON text, ready to be bound to a column. `result` is stored only with
  // the runs of ten hours.
  return {
    transcript: json(transcript),
    translation: json(transcript.map((_, n) => `Satz ${n} eines langen Vortrags, so lang wie die meisten.`)),
    speakers: json(speakers),
    result: json({ schema: 'quillmere-whisper-run-result-v1', timingAnchors: { granularity: 'token', anchors } }),
  }
}

const translationMeta: TranslationMeta = {
  schema: 'quillmere-translation-v1',
  service: 'google',
  sourceLang: 'en',
  targetLang: 'de',
  providerMode: 'remote',
  modelKey: null,
  sourceFingerprint: '0'.repeat(40),
  status: 'completed',
  updatedAt: '2026-01-01T00:00:00.000Z',
}

const recognition: LinkRecognitionResult = {
  supported: true,
  title: 'A talk',
  duration: 600,
  platform: 'youtube',
  formats: Array.from({ length: FORMATS_OF_LINK }, (_, n) => ({
    formatId: `${n}`,
    displayName: `${n * 24}p, MP4 with sound in English`,
    ext: 'mp4',
    filesize: n * 1e6,
    tbr: n * 100,
    height: n * 24,
    width: n * 42,
    hasAudio: true,
    hasVideo: true,
    audioLanguage: 'en',
    audioLanguageName: 'English',
  })),
}

/** The watched folder lies in the application's data, and holds the files that its tasks name. */
function watchedFolderOf(userData: string, files: number): string {
  const watched = join(userData, 'watched')
  for (let n = 0; n < WATCHED_SUBFOLDERS; n++) mkdirSync(join(watched, `${n}`), { recursive: true })
  for (let n = 1; n <= files; n++) {
    // File 27 lies in subfolder 7. The insert into `watch_task` builds the same path in SQL, so
    // the two must change together.
    const path = join(watched, `${n % WATCHED_SUBFOLDERS}`, `${n}.mp3`)
    // Five bytes, the size that the tasks record.
    writeFileSync(path, 'sound')
    // The tasks store the same moment in milliseconds, so the file has to carry it too.
    utimesSync(path, RECORDED_AT, RECORDED_AT)
  }
  return watched
}

/** Writes the database of an application that has never been started. Its second space has a single note. */
export function createLibrary(userData: string, size: typeof NEW): void {
  // Puts the file where the application's own module has its database, relative to the user data.
  const path = join(userData, relative(folder, sqlite.name))
  mkdirSync(dirname(path), { recursive: true })
  const database = new Database(path)
  migrate(database, CONFIG.database.migrationPath)
  // SQLite then leaves flushing to the system, which speeds up the filling. The `fsyncSync` at the
  // end makes up for it.
  database.pragma('synchronous = off')
  /** Inserts `count` rows. "n" counts them from 1, and "at" lies n minutes back. */
  const insert = (count: number, table: string, columns: string, values: string, ...parameters: unknown[]) =>
    database
      .prepare(`
        with recursive counter(n) as (select 1 union all select n + 1 from counter where n < ${count}),
          dated(n, at) as (select n, strftime('%Y-%m-%dT%H:%M:%fZ', 'now', -n || ' minutes') from counter)
        insert into ${table} (created_at, updated_at, ${columns}) select at, at, ${values} from dated`)
      .run(...parameters)

  // All ordinary runs share these texts, so the JSON is built once and bound as a parameter.
  const usual = runOf(TEN_MINUTES)
  database.transaction(() => {
    // This space has to get the id 2, which the note "Alone" names below. The other notes go to
    // space 1.
    database.exec(`insert into space (created_at, updated_at, name) values ('2026', '2026', 'Second')`)
    const media = 'name, summary, file_path, file_type, file_duration, current_run_history_id, space_id'
    // Note n names run n as its current one, although the runs are inserted only further down.
    insert(
      size.notes,
      'media',
      media,
      `'Talk ' || n, ?, '/talks/' || n || '.mp3', 'file', 600, n, 1`,
      'word '.repeat(30),
    )
    // With 10,000 notes this one gets the id 10,001, and its run has the same number.
    insert(1, 'media', media, `'Alone', '', '/talks/alone.mp3', 'file', 600, ?, 2`, size.notes + 1)
    // Rows counted from 1 lie ever further back, so note 1 is the newest of the first space. The
    // lone note is the newest of the second. Their new names match what `newestNoteOf` returns.
    database.exec(`
      update media set name = 'Newest of space ' || space_id where id in (1, ${size.notes + 1});
      insert into note (created_at, updated_at, media_id, space_id, content)
        select created_at, updated_at, id, space_id, '<p>Remarks</p>' from media`)
    const run =
      'media_id, finished, whisper_params, transcript, translation, translation_meta, speaker_diarization_result'
    // One run for each note, the lone one included. Odd runs have no translation and no speakers,
    // even ones have both, so the library holds notes of either kind.
    insert(
      size.notes + 1,
      'run_history',
      run,
      'n, 1, ?, ?, iif(n % 2, null, ?), iif(n % 2, null, ?), iif(n % 2, null, ?)',
      ...[json(defaultWhisperParams), usual.transcript, usual.translation, json(translationMeta), usual.speakers],
    )
    // Gives note 100 five more runs of ten hours each. A library of the size `NEW` has no such
    // note and skips this.
    if (size.notes > 100) {
      const long = runOf(TEN_HOURS)
      database.exec('update media set file_duration = 36000 where id = 100')
      const values = '100, 1, ?, ?, ?, ?, ?, ?'
      const texts = [
        json(defaultWhisperParams),
        long.transcript,
        long.translation,
        json(translationMeta),
        long.speakers,
      ]
      // This is the id of the last of the five: with 10,000 notes they are the runs 10,002 to
      // 10,006, and 10,006 becomes the current one.
      const { lastInsertRowid } = insert(5, 'run_history', `${run}, run_result`, values, ...texts, long.result)
      database.prepare('update media set current_run_history_id = ? where id = 100').run(lastInsertRowid)
    }

    insert(size.chats, 'ai_chat', 'title, space_id', `'Chat ' || n, 1`)
    // Integer division deals out 20 messages in a row to each chat: 1 to 20 belong to chat 1, 21
    // to 40 to chat 2. Odd ones come from the user, even ones from the assistant.
    insert(
      size.chats * MESSAGES_OF_CHAT,
      'ai_chat_message',
      'ai_chat_id, finished, role, content',
      `1 + (n - 1) / ${MESSAGES_OF_CHAT}, 1, iif(n % 2, 'user', 'assistant'), ?`,
      'An answer of some length. '.repeat(30),
    )
    // `at` is text, so `unixepoch` turns it into seconds. Each dictation lasts five of them.
    insert(
      size.dictations,
      'dictation_history',
      'start_time, end_time, content, language, model, space_id',
      `unixepoch(at), unixepoch(at) + 5, ?, 'en', 'tiny', 1`,
      sentence(1),
    )

    // The link tables get their times as whole seconds and their ids as text, so they cannot use
    // `insert`, which writes ISO dates.
    const seconds = 'unixepoch() - n * 60'
    database
      .prepare(`
        with recursive counter(n) as (select 1 union all select n + 1 from counter where n < ${size.links})
        insert into link_transcription_task
          (id, created_at, updated_at, completed_at, url, platform, title, recognition, selected_format, status,
            transcript_id, space_id)
        select 'link-' || n, ${seconds}, ${seconds}, ${seconds}, 'https://example.org/' || n, 'youtube', 'Talk ' || n,
          ?, ?, 'completed', 'words-' || n, 1 from counter`)
      .run(json(recognition), json(recognition.formats?.[0]))
    // Reads the tasks just written, so that each transcript gets the very id that its task names
    // and points back to that task.
    database
      .prepare(`
        insert into link_transcription_transcript (id, created_at, updated_at, task_id, status, segments, full_text)
        select transcript_id, created_at, updated_at, id, 'completed', ?, ? from link_transcription_task`)
      .run(usual.transcript, 'word '.repeat(1500))

    const watched = watchedFolderOf(userData, size.watchedFiles)
    // The tasks below name this configuration by the id 1, so it has to be the first in its table.
    insert(
      1,
      'watch_config',
      'space_id, folder_path, name, whisper_params, recursive',
      `1, ?, 'Watched', ?, 1`,
      ...[watched, json(defaultWhisperParams)],
    )
    // The number n also serves as the hash, so no two tasks share one. The path must lead to a
    // file that `watchedFolderOf` has written.
    insert(
      size.watchedFiles,
      'watch_task',
      'watch_config_id, file_path, file_name, file_hash, file_size, file_modified_at, status, progress, transcripts',
      `1, ? || '/' || (n % ${WATCHED_SUBFOLDERS}) || '/' || n || '.mp3', n || '.mp3', n, 5, ${RECORDED_AT * 1000}, 'completed', 100, ?`,
      ...[watched, usual.transcript],
    )
  })()
  database.close()
  // What the system has yet to write would hold up the application's first change.
  const file = openSync(path, 'r+')
  fsyncSync(file)
  closeSync(file)
}
