const MARK_MS = 3000

const markedUntil = new Map<string, number>()

/** Answers false for a tag that was asked for a moment ago, and whose task may not have reached the store yet. */
export function markPendingQueueTag(tag: string): boolean {
  if (Date.now() < (markedUntil.get(tag) ?? 0)) return false
  markedUntil.set(tag, Date.now() + MARK_MS)
  return true
}

/** Once a task has ended, a new request is a retry and no double click. */
export function clearPendingQueueTag(tag: string): void {
  markedUntil.delete(tag)
}
