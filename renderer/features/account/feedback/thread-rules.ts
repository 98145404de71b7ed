/*
 * Decides from a thread's status and dates, and from the list, what is unread and what to show.
 */
import type { FeedbackSummary, FeedbackThread } from '@shared/types/feedback'

const isEarlier = (a: string, b: string) => Date.parse(a) < Date.parse(b)

/**
 * Equal times count as read, which markRead in the store relies on.
 */
export function hasUnreadForThread({ status, lastMessageAt, userLastReadAt }: FeedbackThread): boolean {
  if (status !== 'waiting_user' || !lastMessageAt) return false
  return !userLastReadAt || isEarlier(userLastReadAt, lastMessageAt)
}

/** The server decides about a thread that is not listed. */
export const shouldMarkThreadAsRead = (thread?: FeedbackThread) => !thread || hasUnreadForThread(thread)

/**
 * Keeps a listed current thread, then tries the summary's latest, then the first listed; with an
 * empty list the latest is returned unlisted.
 */
export function findPreferredThreadId(
  currentId: string | null,
  summary: FeedbackSummary | null,
  threads: FeedbackThread[],
): string | null {
  const latest = summary?.latestThreadId ?? null
  const isListed = (id: string | null) => threads.some((thread) => thread.id === id)
  if (isListed(currentId)) return currentId
  return isListed(latest) ? latest : (threads[0]?.id ?? latest)
}
