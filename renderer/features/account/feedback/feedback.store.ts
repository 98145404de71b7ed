/*
 * Keeps the feedback center's threads, messages and flags in one zustand store, with the actions
 * that fill it from the server. Reads and read marks pass through a shared queue, while creating,
 * sending and closing call the server directly. Opening the center may refresh the data first,
 * then picks a thread, loads its messages and marks it as read if it has news. Answers are stored
 * through a setter tied to the session, so a reset cuts off requests begun before it.
 */
import { API } from '@renderer/services/api'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { normalizeError, tryGetErrorMessage } from '@shared/log/errors'
import type {
  FeedbackInitData,
  FeedbackMessage,
  FeedbackSummary,
  FeedbackThread,
  NewFeedbackThread,
} from '@shared/types/feedback'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { type AttachmentEntry, describeAttachments } from './attachments'
import { RequestQueue } from './request-queue'
import { findPreferredThreadId, shouldMarkThreadAsRead } from './thread-rules'

/**
 * Compared with the error's message read as a number: "404" becomes 404 and leads to the separate
 * reads, while a text with words in it becomes NaN and is thrown on.
 */
const FALLBACK_INIT_DATA_STATUS_CODES = [404, 405, 501]
/**
 * One shared array: a new [] at each call would look like a change to the shallow comparison.
 */
const NO_MESSAGES: FeedbackMessage[] = []

export type MessageLoadState = 'idle' | 'loading' | 'loaded' | 'error'

interface FeedbackData {
  isCenterOpen: boolean
  isComposeOpen: boolean
  summary: FeedbackSummary | null
  threads: FeedbackThread[]
  currentThreadId: string | null
  messagesByThreadId: Record<string, FeedbackMessage[]>
  messageLoadStateByThreadId: Record<string, MessageLoadState>
  isLoading: boolean
  /** The last attempt to read the list failed. */
  hasListFailed: boolean
  isSending: boolean
  isCreating: boolean
}

const initialState: FeedbackData = {
  isCenterOpen: false,
  isComposeOpen: false,
  summary: null,
  threads: [],
  currentThreadId: null,
  messagesByThreadId: {},
  messageLoadStateByThreadId: {},
  isLoading: false,
  hasListFailed: false,
  isSending: false,
  isCreating: false,
}

/**
 * At most three tasks run at once, and a fourth starts when one of them settles. A task must not
 * itself wait for another add, since three such tasks would hold all the slots and wait for ever.
 */
const requestQueue = new RequestQueue(3)
const pendingMessageRequests = new Map<string, Promise<void>>()

/** Grows at each reset: what an earlier account's requests still answer is dropped. */
let session = 0

const isNetworkError = (error: unknown) => tryGetErrorMessage(error).includes('fetch failed')

function noteFailure(step: string, message: string, error: unknown, threadId?: string): void {
  OBS_LOGGER.error({
    event: `feedback.store.${step}.failed`,
    message,
    context: threadId ? { threadId } : undefined,
    extra: { error: normalizeError(error) },
  })
}

function showNetworkError(error: unknown): void {
  if (isNetworkError(error)) sendError(I18nKey.alert.error.networkError)
}

/** Servers that know no initial data are asked for its three pieces. */
async function fetchFeedbackInitData(threadId?: string): Promise<FeedbackInitData> {
  try {
    return await requestQueue.add(() => API.feedback.getInitData(threadId))
  } catch (error) {
    if (!FALLBACK_INIT_DATA_STATUS_CODES.includes(Number(tryGetErrorMessage(error)))) throw error
    const [summary, list, messages] = await Promise.all([
      requestQueue.add(() => API.feedback.getSummary()),
      requestQueue.add(() => API.feedback.getList()),
      threadId ? requestQueue.add(() => API.feedback.getMessages(threadId)) : undefined,
    ])
    return { summary, threads: list.data ?? [], messages }
  }
}

type SetData = (change: Partial<FeedbackData> | ((data: FeedbackData) => Partial<FeedbackData>)) => void

function feedbackActions(setAlways: SetData, get: () => FeedbackData) {
  /** For what comes back from the server: it counts only for the account that asked. */
  const forThisSession = (): SetData => {
    // Read when the action starts, not when the answer arrives. With asked at 0 and a reset
    // raising session to 1, the late change is dropped.
    const asked = session
    return (change) => {
      if (asked === session) setAlways(change)
    }
  }

  // Without messages, the stored ones stay, so a thread that is reloading or failed to reload
  // keeps what it had.
  const storeMessages = (set: SetData, id: string, state: MessageLoadState, messages?: FeedbackMessage[]) =>
    set((data) => ({
      messageLoadStateByThreadId: { ...data.messageLoadStateByThreadId, [id]: state },
      ...(messages && { messagesByThreadId: { ...data.messagesByThreadId, [id]: messages } }),
    }))

  // Does not reject on a failed request but records the state 'error'. fetchMessages relies on
  // this: a forced load chained behind a failed one still runs.
  async function loadMessages(threadId: string): Promise<void> {
    const set = forThisSession()
    storeMessages(set, threadId, 'loading')
    try {
      const messages = await requestQueue.add(() => API.feedback.getMessages(threadId))
      storeMessages(set, threadId, 'loaded', messages)
    } catch (error) {
      storeMessages(set, threadId, 'error')
      noteFailure('fetchMessages', 'Failed to fetch feedback messages', error, threadId)
    }
  }

  // Raised before a reply is sent and again after it. A refresh begun at 4 finds 5 or 6 and drops
  // its messages; one begun during the sending at 5 finds 6, since its answer may lack the reply
  // too.
  let repliesSent = 0
  const actions = {
    // A threadId of null opens the center with no thread chosen, while leaving it out picks one by
    // the rules. The refresh comes first so that the pick sees the new list; it catches its own
    // failure, so the center then goes on with the old data.
    async openCenter(options: { loadThreads?: boolean; threadId?: string | null } = {}): Promise<void> {
      setAlways({ isCenterOpen: true })
      if (options.loadThreads) await actions.refresh()
      const { currentThreadId, summary, threads } = get()
      const next =
        options.threadId === undefined ? findPreferredThreadId(currentThreadId, summary, threads) : options.threadId
      await actions.setCurrentThread(next)
    },
    closeCenter: () => setAlways({ isCenterOpen: false }),
    openCompose: () => setAlways({ isComposeOpen: true }),
    closeCompose: () => setAlways({ isComposeOpen: false }),
    // Zustand merges initialState into the store, so the actions stay. Running requests are not
    // cancelled and keep their queue slots until they settle.
    reset(): void {
      session++
      pendingMessageRequests.clear()
      setAlways(initialState)
    },

    async setCurrentThread(threadId: string | null): Promise<void> {
      setAlways({ currentThreadId: threadId })
      if (!threadId) return
      // Worked out before markRead runs, since that moves userLastReadAt forward and would hide
      // the news.
      const hasNews = shouldMarkThreadAsRead(get().threads.find(({ id }) => id === threadId))
      await Promise.all([
        // What was loaded earlier lacks the reply that is now marked as read.
        actions.fetchMessages(threadId, { force: hasNews }),
        hasNews ? actions.markRead(threadId) : undefined,
      ])
    },

    async fetchSummary(): Promise<void> {
      const set = forThisSession()
      try {
        const summary = await requestQueue.add(() => API.feedback.getSummary())
        set({ summary })
      } catch (error) {
        noteFailure('fetchSummary', 'Failed to fetch feedback summary', error)
        showNetworkError(error)
      }
    },

    async fetchThreads(): Promise<void> {
      const set = forThisSession()
      set({ isLoading: true })
      try {
        const { data } = await requestQueue.add(() => API.feedback.getList())
        set({ threads: data ?? [], hasListFailed: false })
      } catch (error) {
        set({ hasListFailed: true })
        noteFailure('fetchThreads', 'Failed to fetch feedback threads', error)
        showNetworkError(error)
      } finally {
        set({ isLoading: false })
      }
    },

    /** With `force`, what is on its way already was asked for too early: the thread is loaded afresh after it. */
    async fetchMessages(threadId: string, { force = false } = {}): Promise<void> {
      const { messagesByThreadId, messageLoadStateByThreadId } = get()
      const isLoaded = messagesByThreadId[threadId] && messageLoadStateByThreadId[threadId] === 'loaded'
      if (!force && isLoaded) return
      const pending = pendingMessageRequests.get(threadId)
      if (pending && !force) return pending
      // Without a pending load this starts right away, else after the earlier one has settled, so
      // the newer answer is the one stored last.
      const request = Promise.resolve(pending).then(() => loadMessages(threadId))
      pendingMessageRequests.set(threadId, request)
      await request
      // A forced load or a reset may have put another request, or none, in this place; deleting
      // that entry would let a later call start a duplicate.
      if (pendingMessageRequests.get(threadId) === request) pendingMessageRequests.delete(threadId)
    },

    // A failed creation reaches the caller, while failures of the list reads do not. The new
    // thread becomes current after the list is read, so that it can be found there, and its
    // messages are left to setCurrentThread.
    async createThread(input: NewFeedbackThread) {
      const set = forThisSession()
      set({ isCreating: true })
      try {
        const result = await API.feedback.createWithUser(input)
        await actions.refreshThreadList()
        set({ currentThreadId: result.thread.id })
        return result
      } finally {
        set({ isCreating: false })
      }
    },

    /** Fails only when the reply was not sent. */
    async sendMessage(threadId: string, text: string, attachments: AttachmentEntry[] = []): Promise<void> {
      const set = forThisSession()
      set({ isSending: true })
      try {
        repliesSent++
        await API.feedback.sendMessage(threadId, { content: text, ...describeAttachments(attachments) })
        repliesSent++
        // Both reads catch their own failures, so a broken reload does not make a sent reply look
        // unsent.
        await Promise.all([actions.fetchMessages(threadId, { force: true }), actions.refreshThreadList()])
      } catch (error) {
        noteFailure('sendMessage', 'Failed to send feedback message', error, threadId)
        throw error
      } finally {
        set({ isSending: false })
      }
    },

    async markRead(threadId: string): Promise<void> {
      const set = forThisSession()
      try {
        await requestQueue.add(() => API.feedback.markRead(threadId))
        set(({ threads }) => ({
          threads: threads.map((thread) =>
            thread.id === threadId ? { ...thread, userLastReadAt: thread.lastMessageAt } : thread,
          ),
        }))
        await actions.fetchSummary()
      } catch (error) {
        noteFailure('markRead', 'Failed to mark feedback as read', error, threadId)
      }
    },

    // If the close fails, the error goes to the caller and the list is not read again.
    async closeCurrentThread(): Promise<void> {
      const { currentThreadId } = get()
      if (!currentThreadId) return
      await API.feedback.close(currentThreadId)
      await actions.refreshThreadList()
    },

    async refreshThreadList(): Promise<void> {
      await Promise.all([actions.fetchSummary(), actions.fetchThreads()])
    },

    async refresh(): Promise<void> {
      const set = forThisSession()
      const threadId = get().currentThreadId ?? undefined
      const repliesBefore = repliesSent
      set({ isLoading: true })
      try {
        const { summary, threads, messages } = await fetchFeedbackInitData(threadId)
        set({ summary, threads: threads ?? [], hasListFailed: false })
        // What was read before a reply would take it away again.
        if (threadId && messages && repliesSent === repliesBefore) storeMessages(set, threadId, 'loaded', messages)
      } catch (error) {
        set({ hasListFailed: true })
        noteFailure('refresh', 'Failed to refresh feedback data', error, threadId)
        showNetworkError(error)
      } finally {
        set({ isLoading: false })
      }
    },

    async refreshCurrentThread(): Promise<void> {
      const { currentThreadId } = get()
      if (currentThreadId) await actions.fetchMessages(currentThreadId, { force: true })
    },
  }
  return actions
}

export const useFeedbackStore = create<FeedbackData & { actions: ReturnType<typeof feedbackActions> }>()(
  (set, get) => ({ ...initialState, actions: feedbackActions(set, get) }),
)

/**
 * useShallow compares field by field, so a render follows when one of them changes. The messages
 * of other threads are left out, but their load states are still in data.
 */
export const useFeedbackStoreData = () =>
  useFeedbackStore(
    useShallow(({ actions, messagesByThreadId, ...data }) => {
      const id = data.currentThreadId ?? ''
      const currentThreadMessageLoadState: MessageLoadState = data.messageLoadStateByThreadId[id] ?? 'idle'
      return { ...data, messages: messagesByThreadId[id] ?? NO_MESSAGES, currentThreadMessageLoadState }
    }),
  )
export const useFeedbackStoreActions = () => useFeedbackStore((store) => store.actions)
