import { extname } from 'node:path'
import { holdsSound, isDistinct } from '@main/core/same-file'
import { isInPlace } from '@main/watch/intake/known-files'
import { type KnownFile, type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'

// Somebody may work on an old recording until nothing knows it again. That may cost a second hearing, but never the file.

/** So many of one length were cut to it by their recorder, and then it says nothing. */
const CUT_TO_LENGTH = 3
const PIECE_LETTERS = 6

/** Whether it may be one that was declined, or heard while its source was to stay, and that no longer lies where it was. */
export async function mayBeOld(task: TaskRow): Promise<boolean> {
  const asLong = watchTaskDb.findAsLong(task)
  for (const old of asLong) {
    const isElsewhere = old.filePath !== task.filePath && (await isInPlace(old))
    if (!isElsewhere && (await mayBeSame(old, task, asLong.length >= CUT_TO_LENGTH))) return true
  }
  return false
}

async function mayBeSame(old: KnownFile, task: TaskRow, isCut: boolean): Promise<boolean> {
  if (old.status === WatchTaskStatus.Completed) return isAlike(watchTaskDb.findById(old.id), task)
  // Another format has none of its bytes.
  const isComparable = isDistinct(old.fileHash) && extname(old.filePath) === extname(task.filePath)
  return !isCut || !isComparable || holdsSound(task.filePath, old.fileHash)
}

/** The same sound gives nearly the same words, also in another format or with another model. */
function isAlike(old: TaskRow | undefined, task: TaskRow): boolean {
  const [known, heard] = [piecesOf(old), piecesOf(task)]
  const shared = [...heard].filter((piece) => known.has(piece))
  return shared.length > Math.max(known.size, heard.size) / 2
}

function piecesOf(task?: TaskRow): Set<string> {
  const words = (task?.transcripts ?? []).map(({ text }) => text).join('')
  const letters = words.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')
  return new Set(Array.from(letters, (_, start) => letters.slice(start, start + PIECE_LETTERS)))
}
