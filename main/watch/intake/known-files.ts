import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import { ACTIVE_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { computePartialHash } from './file-state'

/** A file as it is now. Without a hash, the size alone tells it from another one. */
export interface FoundFile {
  path: string
  size: number
  hash?: string
}

/** Its file went away before anybody heard it. */
const wasNeverHeard = ({ status, errorMessage }: KnownFile) =>
  status === WatchTaskStatus.Failed && errorMessage === I18nKey.watch.fsErrors.fileNotFound

/** Whatever its file is like now: the task has yet to end, or the user has declined the file for good. */
export const isSeenForSure = ({ status }: KnownFile) =>
  status === WatchTaskStatus.Skipped || ACTIVE_WATCH_TASK_STATUSES.includes(status)

/**
 * Whether the newest task under the file's name is about this very file. A recorder may use a name again: once that
 * task has ended, other content is a new file.
 */
export function isSeen(file: FoundFile, newest: KnownFile | undefined): newest is KnownFile {
  if (!newest) return false
  if (isSeenForSure(newest)) return true
  return newest.fileSize === file.size && (!file.hash || !newest.fileHash || newest.fileHash === file.hash)
}

/** The task of a file that is back, unchanged, after it had gone while its task waited. */
export function findReturned(file: FoundFile, newest: KnownFile | undefined): KnownFile | undefined {
  return isSeen(file, newest) && wasNeverHeard(newest) ? newest : undefined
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
