import { basename } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { isAtHome } from '@main/core/recording-home'
import {
  compare,
  contentOf,
  type FileMarks,
  type FoundFile,
  findFile,
  isAsDated,
  isDistinct,
  isFormerContent,
  isSameContent,
} from '@main/core/same-file'
import { isAsLong, readLength } from '@main/library/own-file'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { BUSY_WATCH_TASK_STATUSES } from '@shared/types/watch'

// Which task a file of a watched folder belongs to. Whether it is the same recording, `same-file` answers.

const UNDONE: readonly WatchTaskStatus[] = [WatchTaskStatus.Pending, ...BUSY_WATCH_TASK_STATUSES]

/** As its task holds it. */
export const fieldsOf = ({ path, bytes, changedAt, madeAt, touchedAt, content = '', home = '' }: FoundFile) => ({
  filePath: path,
  fileName: basename(path),
  fileSize: bytes,
  fileHash: content,
  fileOrigin: madeAt,
  fileModifiedAt: changedAt,
  fileTouchedAt: touchedAt ?? null,
  fileHome: home,
  isCleared: false,
})

type TaskOfFile = Pick<
  KnownFile,
  'fileSize' | 'fileHash' | 'fileOrigin' | 'fileModifiedAt' | 'fileTouchedAt' | 'fileHome' | 'createdAt' | 'updatedAt'
>

/** Tasks of earlier versions know no dates, but no file that is older than such a task can be a new one. */
export function marksOfTask(
  task: TaskOfFile,
  { changedAt, madeAt }: Pick<FoundFile, 'changedAt' | 'madeAt'> = { changedAt: 0, madeAt: 0 },
): FileMarks {
  return {
    bytes: task.fileSize,
    content: task.fileHash,
    home: task.fileHome ?? '',
    changedAt: task.fileModifiedAt ?? Math.min(changedAt, Date.parse(task.updatedAt)),
    madeAt: task.fileOrigin ?? Math.min(madeAt, Date.parse(task.createdAt)),
    touchedAt: task.fileTouchedAt,
  }
}

/** Its file, or its disk, went away before anybody heard it. */
export const wasNeverHeard = ({ status, waitsFor }: KnownFile) =>
  status === WatchTaskStatus.Failed && (waitsFor === WaitsFor.File || waitsFor === WaitsFor.Folder)

/** Read once, and only if it is asked for. */
function lengthOf({ path }: FoundFile): () => Promise<number> {
  let length: Promise<number> | undefined
  return () => {
    length ??= readLength(path)
    return length
  }
}

/**
 * Half a copy can state the length of the whole. Once the rest is there, more sound follows the same beginning, and not only
 * a title or a cover.
 */
async function wasHalf({ fileSize, fileHash, fileDuration }: KnownFile, { path, bytes }: FoundFile): Promise<boolean> {
  // Most titles take less room than a moment of sound. A long film, or thousands of recordings, need not be read for them.
  const isMoment = isAsLong((fileDuration * fileSize) / bytes, fileDuration)
  if (bytes <= fileSize || isMoment || !isSameContent(await contentOf(path, fileSize), fileHash)) return false
  const before = await ffmpegAction.measureBeginning(path, fileSize)
  return !isAsLong(await ffmpegAction.measureBeginning(path, bytes), before)
}

/**
 * What was heard before its recorder went on with it has to be heard anew, but not what has got another title since, and
 * is as long as before. What was declined stays so.
 */
async function isAbout(
  task: KnownFile,
  file: FoundFile,
  length: () => Promise<number>,
  mayRead?: () => boolean,
): Promise<boolean> {
  const isHeard = task.status === WatchTaskStatus.Completed
  // A name that is used each day has had hundreds of recordings, which need not be compared then.
  if (isHeard && task.fileSize !== file.bytes && !isAsLong(await length(), task.fileDuration)) return false
  const likeness = await compare(file, marksOfTask(task, file), mayRead)
  if (likeness !== 'changed') return likeness === 'same'
  if (isHeard) return !(await wasHalf(task, file))
  return UNDONE.includes(task.status) || task.status === WatchTaskStatus.Skipped || wasNeverHeard(task)
}

/** Finds the task that is about this file. */
export async function findTaskOf(
  file: FoundFile,
  known: readonly KnownFile[],
  mayRead?: () => boolean,
): Promise<KnownFile | undefined> {
  const length = lengthOf(file)
  for (const task of known) {
    if (await isAbout(task, file, length, mayRead)) return task
  }
  // Somebody has worked on a file that waits, or is being heard, and then its run notices by itself.
  for (const task of known) {
    if (UNDONE.includes(task.status) && (await isAtHome(file.path, marksOfTask(task, file), file))) return task
  }
  return undefined
}

/** Whether the task's own file lies where it was. Nothing where that cannot be told: it may well be there. */
export async function isInPlace(known: KnownFile, mayRead?: () => boolean): Promise<boolean | undefined> {
  const file = await findFile(known.filePath).catch(() => null)
  return file === null ? undefined : file !== undefined && (await findTaskOf(file, [known], mayRead)) !== undefined
}

/** The task of a file of the same folder that has this content, and that has another name or place by now. */
export async function findMoved(file: FoundFile, configId: number): Promise<KnownFile | undefined> {
  const { content = '', madeAt } = file
  const length = lengthOf(file)
  for (const known of watchTaskDb.findByContent({ hash: content, fileOrigin: madeAt }, configId)) {
    const marks = marksOfTask(known, file)
    // Many a recording is all silence, but a renaming leaves the date alone.
    const isOfSameDate = known.fileHash ? isAsDated(file, marks) : file.changedAt === marks.changedAt
    if (known.filePath === file.path || !(isOfSameDate || isDistinct(known.fileHash))) continue
    if ((await isAbout(known, file, length)) && (await isInPlace(known)) === false) return known
  }
  return undefined
}

/**
 * "gone": deleted; "away": with its disk, perhaps; "overwritten": another recording has taken its name for good;
 * "replaced": that of another disk has it, or had it last, and its own may come back.
 */
export type Whereabouts = 'there' | 'gone' | 'away' | 'overwritten' | 'replaced'
export const isReplaced = (whereabouts: Whereabouts) => whereabouts === 'overwritten' || whereabouts === 'replaced'
export const MAY_COME_BACK: readonly Whereabouts[] = ['away', 'replaced']

/** What has become of a recording since it was heard. */
export async function findWhereabouts(known: KnownFile, mayRead?: () => boolean): Promise<Whereabouts> {
  const { id, filePath: path } = known
  const file = await findFile(path).catch(() => undefined)
  const marks = marksOfTask(known, file)
  if (file && (await compare(file, marks, mayRead)) !== 'other') return 'there'
  const isHome = await isAtHome(path, marks, file)
  const hasOther = file !== undefined || watchTaskDb.findByFilePath(path)[0]?.id !== id
  if (hasOther) return isHome ? 'overwritten' : 'replaced'
  return isHome ? 'gone' : 'away'
}

/** Of very many declined files none was read, and those of earlier versions otherwise. A copy of one has to be compared with it. */
export async function fillContents({ path, bytes }: FoundFile, configId: number): Promise<void> {
  for (const known of watchTaskDb.findByFileNameAndSize(basename(path), bytes, configId)) {
    const isComparable = known.fileHash && !isFormerContent(known.fileHash)
    const isOther = known.filePath === path || known.status === WatchTaskStatus.Duplicate
    if (isComparable || isOther || !(await isInPlace(known))) continue
    watchTaskDb.update(known.id, { fileHash: await contentOf(known.filePath, bytes), updatedAt: known.updatedAt })
  }
}

/** The earlier task of the same folder whose file has the same name and content. */
export function findOriginal(file: FoundFile, contents: readonly string[], configId: number): KnownFile | undefined {
  return watchTaskDb.findByFileNameAndSize(basename(file.path), file.bytes, configId).find((candidate) => {
    if (candidate.filePath === file.path || wasNeverHeard(candidate)) return false
    // A file that cannot be compared counts as the same: the user is asked about it.
    return (
      !candidate.fileHash || !file.content || contents.some((content) => isSameContent(content, candidate.fileHash))
    )
  })
}
