import { basename } from 'node:path'
import { isBirth, isSameTime } from '@main/core/same-file'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { BUSY_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { computePartialHash, type FileMarks, marksOf, PARTIAL_HASH_BYTES, readFileState } from './file-state'

// A recording is known by when it was made and changed, its size and its beginning, and not by its name: recorders use
// theirs again, and each card has the same ones.

/** A file as it is now. */
export interface FoundFile extends FileMarks {
  path: string
  size: number
  /** Left out where reading it would take too long. */
  hash?: string
}

/** As its task holds it. */
export const fieldsOf = ({ path, size, hash = '', fileOrigin, fileModifiedAt }: FoundFile) => ({
  filePath: path,
  fileName: basename(path),
  fileSize: size,
  fileHash: hash,
  fileOrigin,
  fileModifiedAt,
})

/** Its file, or its disk, went away before anybody heard it. */
export const wasNeverHeard = ({ status, waitsFor }: KnownFile) =>
  status === WatchTaskStatus.Failed && (waitsFor === WaitsFor.File || waitsFor === WaitsFor.Folder)

/** Without a hash, nothing for a file that cannot be read. */
export async function findFile(path: string, isRead = false): Promise<FoundFile | undefined> {
  const state = await readFileState(path)
  if (!state) return undefined
  return { path, size: state.size, hash: isRead ? await computePartialHash(path) : undefined, ...marksOf(state) }
}

/** By its dates alone. Tasks of earlier versions know none, but no file that is older than such a task can be a new one. */
function looksUnchanged({ size, fileModifiedAt }: FoundFile, known: KnownFile): boolean {
  if (size !== known.fileSize) return false
  if (known.fileModifiedAt === null) return fileModifiedAt <= Date.parse(known.updatedAt)
  return isSameTime(fileModifiedAt, known.fileModifiedAt)
}

/** Surer: a recorder that cuts its sound into pieces of one length makes them at the same minutes of each hour. */
export const isOfSameDate = (file: FoundFile, known: KnownFile) =>
  looksUnchanged(file, known) && (known.fileModifiedAt ?? file.fileModifiedAt) === file.fileModifiedAt

/** Whether it is the same file by now, whatever stands in it. To the moment: some recorders begin at the same time each day. */
export function isOfSameOrigin({ fileOrigin }: FileMarks, known: Pick<KnownFile, 'fileOrigin' | 'createdAt'>): boolean {
  if (known.fileOrigin === null) return fileOrigin <= Date.parse(known.createdAt)
  return isBirth(known.fileOrigin) && fileOrigin === known.fileOrigin
}

type HeardFile = Pick<KnownFile, 'fileSize' | 'fileOrigin' | 'fileModifiedAt' | 'startedAt'>

/** Whether it is the file that a run is hearing, or has just heard, whatever was written into it since the run began. */
export function isOfRun(file: FoundFile, { fileSize, fileOrigin, fileModifiedAt, startedAt }: HeardFile): boolean {
  if (file.fileOrigin !== fileOrigin) return false
  if (isBirth(fileOrigin) || (file.size === fileSize && file.fileModifiedAt === fileModifiedAt)) return true
  // That of another card may look alike, but nobody has written into it meanwhile. Cards count in steps of two seconds.
  return file.fileModifiedAt + 2000 > Date.parse(startedAt ?? '')
}

/** Whether the task is about this very file. */
export function isAbout(file: FoundFile, known: KnownFile): boolean {
  // Its run notices by itself when the file changes.
  if (BUSY_WATCH_TASK_STATUSES.includes(known.status) && isOfRun(file, known)) return true
  const isPending = known.status === WatchTaskStatus.Pending
  const isUnheard = isPending || known.status === WatchTaskStatus.Skipped || wasNeverHeard(known)
  // A recorder may have gone on with it. It may also write its next one into the old file, which is shorter at first.
  const hasGrown = isUnheard && file.size >= known.fileSize
  if ((isPending || hasGrown) && isOfSameOrigin(file, known)) return true
  if (file.hash && known.fileHash) return file.hash === known.fileHash && (hasGrown || file.size === known.fileSize)
  return looksUnchanged(file, known)
}

/** Finds the task that is about this file. One without a hash is read only where its size and dates leave a doubt. */
export async function findTaskOf(file: FoundFile, known: readonly KnownFile[]): Promise<KnownFile | undefined> {
  const sure = file.hash === undefined && known.find((task) => isOfSameDate(file, task))
  if (sure) return sure
  const isInDoubt = known.some(({ fileHash, fileSize }) => fileHash && fileSize <= file.size)
  const hash = file.hash ?? (isInDoubt ? await computePartialHash(file.path) : undefined)
  return known.find((task) => isAbout({ ...file, hash }, task))
}

/** Whether the task's own file lies where it was. Nothing where that cannot be told: it may well be there. */
export async function isInPlace(known: KnownFile, isRead = false): Promise<boolean | undefined> {
  const file = await findFile(known.filePath, isRead).catch(() => null)
  return file === null ? undefined : file !== undefined && (await findTaskOf(file, [known])) !== undefined
}

/** Whether its name belongs to the recording of another card by now, or did so last. A recorder may go on with its own file. */
export async function isSupplanted(known: KnownFile): Promise<boolean> {
  const file = await findFile(known.filePath, true)
  if (!file) return watchTaskDb.findByFilePath(known.filePath)[0]?.id !== known.id
  return !isOfSameOrigin(file, known) && !(await findTaskOf(file, [known]))
}

/** The task of a file of the same folder that has this content, and that has another name or place by now. */
export async function findMoved(file: FoundFile, configId: number): Promise<KnownFile | undefined> {
  for (const known of watchTaskDb.findByContent({ ...file, hash: file.hash ?? '' }, configId)) {
    if (known.filePath === file.path || !looksUnchanged(file, known)) continue
    // Many a recording begins with the same silence, but a renaming leaves the date alone.
    const isSame = known.fileHash
      ? [known.fileHash, ''].includes(file.hash ?? (await computePartialHash(file.path)))
      : isOfSameDate(file, known)
    if (isSame && (await isInPlace(known)) === false) return known
  }
  return undefined
}

/** "replaced": its name belongs to another recording, or did so last. */
export type Whereabouts = 'there' | 'gone' | 'replaced'

/** What has become of a recording since it was heard. One that a recorder went on with begins as it did. */
export async function findWhereabouts(known: KnownFile): Promise<Whereabouts> {
  const { id, filePath: path, fileSize, fileHash } = known
  const file = await findFile(path).catch(() => undefined)
  if (!file) return watchTaskDb.findByFilePath(path)[0]?.id === id ? 'gone' : 'replaced'
  if (isOfSameDate(file, known)) return 'there'
  if (!fileHash || file.size < fileSize) return 'replaced'
  return (await computePartialHash(path, Math.min(fileSize, PARTIAL_HASH_BYTES))) === fileHash ? 'there' : 'replaced'
}

/** Declined files were never read, and a copy of one has to be compared with it. */
export async function fillMissingHashes({ name, path, size }: FoundFile & { name: string }, configId: number) {
  for (const known of watchTaskDb.findByFileNameAndSize(name, size, configId)) {
    const isComparable = known.fileHash || known.filePath === path || known.status === WatchTaskStatus.Duplicate
    if (isComparable || !(await isInPlace(known))) continue
    watchTaskDb.update(known.id, { fileHash: await computePartialHash(known.filePath) })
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
