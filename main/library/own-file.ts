import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { DB } from '@main/core/database/db'
import { cachePrepare, notDeleted } from '@main/core/database/query-helpers'
import { mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { isAtHome, isSureBirth } from '@main/core/recording-home'
import {
  compare,
  contentOf,
  type FileMarks,
  type FoundFile,
  findFile,
  isDistinct,
  isFormerContent,
  isSameContent,
  isSampled,
} from '@main/core/same-file'
import { ownerOf, wordsHeardFor } from '@main/engines/half-heard'
import { AudioFileType } from '@shared/types/enums'
import { and, eq, or, sql } from 'drizzle-orm'
import { runIdsOfMedia } from './run-rows'

// Recorders use their names again, so another recording may lie where a note has its file. The note then keeps its words,
// and has no file, as if its own had gone.

/** In seconds. Two recordings are hardly ever so alike in length. */
const LENGTH_TOLERANCE = 0.1

const columns = {
  id: media.id,
  filePath: media.filePath,
  fileType: media.fileType,
  fileDuration: media.fileDuration,
  createdAt: media.createdAt,
  heardFile: media.heardFile,
}
const statements = cachePrepare(() => ({
  byId: DB.select(columns)
    .from(media)
    .where(eq(media.id, sql.placeholder('id')))
    .prepare(),
  byPath: DB.select(columns)
    .from(media)
    .where(
      and(
        or(eq(media.filePath, sql.placeholder('path')), eq(media.wavFilePath, sql.placeholder('path'))),
        notDeleted(media),
      ),
    )
    .prepare(),
  words: DB.select({ id: run.id })
    .from(run)
    // Longer than an empty list. Reads no text.
    .where(and(eq(run.mediaId, sql.placeholder('id')), notDeleted(run), sql`octet_length(${run.transcripts}) > 2`))
    .limit(1)
    .prepare(),
}))

type NoteFile = NonNullable<ReturnType<typeof findNoteFile>>
const findNoteFile = (id: number) => statements().byId.get({ id })

/** "next": it has taken the place of one that nobody has heard. Somebody may also have worked on that. */
export type Ownership = 'own' | 'next' | 'none'

/** Whether a file under the name of a note's is the recording that the note is about. */
export async function ownershipOf(id: number, file: FoundFile, mayRead?: () => boolean): Promise<Ownership> {
  const note = findNoteFile(id)
  if (!note) return 'none'
  // What this program has recorded or downloaded has names of its own.
  if (note.fileType !== AudioFileType.File) return 'own'
  const { heardFile } = note
  if (heardFile ? await isHeardFile(file, heardFile, note, mayRead) : isOlder(file, note)) return 'own'
  // What earlier versions kept does not tell another recording from the same one with another title.
  const isInDoubt =
    !heardFile || (heardFile.content !== '' && !isSampled(heardFile.content) && file.bytes !== heardFile.bytes)
  if (isInDoubt) {
    const length = await readLength(file.path)
    return !length || isAsLong(length, note.fileDuration) ? 'own' : 'none'
  }
  // Those of a run that was cut off are still with the engine's.
  const isHeard =
    statements().words.get({ id }) !== undefined ||
    runIdsOfMedia(id).some((runId) => wordsHeardFor(ownerOf('run', runId)).length > 0)
  return !isHeard && (await isAtHome(file.path, heardFile, file)) ? 'next' : 'none'
}

/**
 * The next recording may have the same picture, and then seems to be the one that was heard, with another title. But that is
 * as long as before, or begins as before where its recorder has gone on with it.
 */
async function isHeardFile(
  file: FoundFile,
  known: FileMarks,
  { fileDuration }: NoteFile,
  mayRead?: () => boolean,
): Promise<boolean> {
  const likeness = await compare(file, known, mayRead)
  if (likeness !== 'changed' || !isDistinct(known.content)) return likeness !== 'other'
  const length = await readLength(file.path)
  if (!length || isAsLong(length, fileDuration)) return true
  return isSameContent(await contentOf(file.path, known.bytes), known.content)
}

const isOlder = ({ madeAt, changedAt }: FoundFile, { createdAt }: NoteFile) =>
  isSureBirth(madeAt) && Math.max(madeAt, changedAt) <= Date.parse(createdAt)

/** 0 where it can't be told. */
export const readLength = (path: string): Promise<number> =>
  ffmpegAction.getMediaInfo(path).then(
    ({ duration }) => duration,
    () => 0,
  )

export const isAsLong = (length: number, known: number) => length > 0 && Math.abs(length - known) <= LENGTH_TOLERANCE

/** The same, of a recording whose file may have gone. */
export function isNoteOf(id: number, { content }: FileMarks): boolean {
  const known = findNoteFile(id)?.heardFile?.content ?? ''
  const isComparable = [known, content].every((one) => one && !isFormerContent(one))
  return !isComparable || isSameContent(known, content)
}

/** For what can't be taken back: in doubt, it is another recording. */
export const isSurelyOf = (id: number, marks: FileMarks | null): boolean =>
  isSameContent(findNoteFile(id)?.heardFile?.content ?? '', marks?.content ?? '')

/** Nothing when no file lies there, or its disk is away. */
export async function lookForFile(id: number): Promise<Ownership | undefined> {
  const file = await findFile(findNoteFile(id)?.filePath ?? '').catch(() => undefined)
  return file && ownershipOf(id, file)
}

/** Whether a note plays this file. */
export async function isFileOfNote(file: FoundFile): Promise<boolean> {
  for (const { id, filePath } of statements().byPath.all({ path: file.path })) {
    if (filePath !== file.path || (await ownershipOf(id, file)) !== 'none') return true
  }
  return false
}
