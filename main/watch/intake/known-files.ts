import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { ACTIVE_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { computePartialHash, type FileMarks, marksOf, PARTIAL_HASH_BYTES, readFileState } from './file-state'

/** A file as it is now. */
export interface FoundFile extends FileMarks {
  path: string
  size: number
  /** Left out where reading it would take too long. */
  hash?: string
}

/** Its file, or its disk, went away before anybody heard it. */
export const wasNeverHeard = ({ status, waitsFor }: KnownFile) =>
  status === WatchTaskStatus.Failed && (waitsFor === WaitsFor.File || waitsFor === WaitsFor.Folder)

const HALF_HOUR_MS = 30 * 60_000

/** Cards of recorders keep local time, so all their dates move with the time zone and the season. */
const isSameTime = (one: number, other: number) => (one - other) % HALF_HOUR_MS === 0

/** By its dates alone. Tasks of earlier versions know none, but no file that is older than such a task can be a new one. */
export function looksUnchanged({ size, fileModifiedAt }: FoundFile, known: KnownFile): boolean {
  if (size !== known.fileSize) return false
  if (known.fileModifiedAt === null) return fileModifiedAt <= Date.parse(known.updatedAt)
  return isSameTime(fileModifiedAt, known.fileModifiedAt)
}

/** Surer: a recorder that cuts its sound into pieces of one length makes them at the same minutes of each hour. */
export const isOfSameDate = (file: FoundFile, known: KnownFile) =>
  looksUnchanged(file, known) && (known.fileModifiedAt ?? file.fileModifiedAt) === file.fileModifiedAt

/** Whether it is the same file by now, whatever stands in it. */
export function isOfSameOrigin(
  { fileOrigin }: Pick<FileMarks, 'fileOrigin'>,
  known: Pick<KnownFile, 'fileOrigin' | 'createdAt'>,
): boolean {
  if (known.fileOrigin === null) return fileOrigin <= Date.parse(known.createdAt)
  return isSameTime(fileOrigin, known.fileOrigin)
}

/** A file that was declined stays so while it grows. Another one under its name was never asked about. */
function isStillDeclined(file: FoundFile, known: KnownFile): boolean {
  // A recorder may write its next recording into the old file, which is shorter at first, and often for good.
  return (isOfSameOrigin(file, known) && file.size >= known.fileSize) || looksUnchanged(file, known)
}

/**
 * Whether the newest task under the file's name is about this very file. A recorder may use a name again: once that
 * task has ended, other content is a new file.
 */
export function isSeen(file: FoundFile, newest: KnownFile | undefined): boolean {
  if (!newest) return false
  if (ACTIVE_WATCH_TASK_STATUSES.includes(newest.status)) return true
  if (newest.status === WatchTaskStatus.Skipped) return isStillDeclined(file, newest)
  if (file.hash && newest.fileHash) return newest.fileSize === file.size && newest.fileHash === file.hash
  return looksUnchanged(file, newest)
}

/** The task of a file that is back, unchanged, after it had gone while its task waited. */
export function findReturned(file: FoundFile, newest: KnownFile | undefined): KnownFile | undefined {
  return newest && isSeen(file, newest) && wasNeverHeard(newest) ? newest : undefined
}

/** The task of a file of the same folder that has this content, and that has another name or place by now. */
export async function findMoved(file: FoundFile, configId: number): Promise<KnownFile | undefined> {
  for (const known of watchTaskDb.findByContent({ ...file, hash: file.hash ?? '' }, configId)) {
    if (known.filePath === file.path || !looksUnchanged(file, known)) continue
    // Many a recording begins with the same silence, but a renaming leaves the date alone.
    const isSame = known.fileHash
      ? [known.fileHash, ''].includes(file.hash ?? (await computePartialHash(file.path)))
      : isOfSameDate(file, known)
    if (isSame && !(await isInPlace(known))) return known
  }
  return undefined
}

/** A recorder may have put its next file where this one was. */
async function isInPlace(known: KnownFile): Promise<boolean> {
  const { filePath: path, fileHash } = known
  // Whatever cannot be read may well be the file.
  const state = await readFileState(path).catch(() => null)
  if (!state) return state === null
  const hash = fileHash ? await computePartialHash(path) : undefined
  return isSeen({ path, size: state.size, hash, ...marksOf(state) }, known)
}

/** "replaced": its name belongs to another recording, or did so last. */
export type Whereabouts = 'there' | 'gone' | 'replaced'

/** What has become of a recording since it was heard. One that a recorder went on with begins as it did. */
export async function findWhereabouts(known: KnownFile): Promise<Whereabouts> {
  const { id, filePath: path, fileSize, fileHash } = known
  const state = await readFileState(path).catch(() => undefined)
  if (!state) return watchTaskDb.findByFilePath(path)?.id === id ? 'gone' : 'replaced'
  if (isOfSameDate({ path, size: state.size, ...marksOf(state) }, known)) return 'there'
  if (!fileHash || state.size < fileSize) return 'replaced'
  return (await computePartialHash(path, Math.min(fileSize, PARTIAL_HASH_BYTES))) === fileHash ? 'there' : 'replaced'
}

/** Declined files were never read, and a copy of one has to be compared with it. */
export async function fillMissingHashes({ name, size }: { name: string; size: number }, configId: number) {
  for (const { id, filePath, fileHash, status } of watchTaskDb.findByFileNameAndSize(name, size, configId)) {
    if (fileHash || status === WatchTaskStatus.Duplicate) continue
    watchTaskDb.update(id, { fileHash: await computePartialHash(filePath) })
  }
}

/** The earlier task of the same folder whose file has the same name, size and beginning. */
export function findOriginal(name: string, file: FoundFile, configId: number): KnownFile | undefined {
  return watchTaskDb.findByFileNameAndSize(name, file.size, configId).find((candidate) => {
    if (candidate.filePath === file.path || wasNeverHeard(candidate)) return false
    // A file that cannot be compared counts as the same: the user is asked about it.
    return !candidate.fileHash || !file.hash || candidate.fileHash === file.hash
  })
}
