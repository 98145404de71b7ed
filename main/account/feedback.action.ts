/*
 * Offers the page the operations on feedback threads: create, list, read, answer, close and
 * attach. Apart from the upload, they pass through one request helper, which adds the sign-in and
 * refuses when the build has no account. Creating a thread is the one call repeated here, under an
 * id that stays the same across attempts. Addresses of stored attachments are exchanged for local
 * ones before a page sees them.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { getSystemInfo } from '@main/core/system-info'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode, normalizeError } from '@shared/log/errors'
import type {
  FeedbackInitData,
  FeedbackMessage,
  FeedbackSummary,
  FeedbackThread,
  FeedbackUpload,
  NewFeedbackMessage,
  NewFeedbackThread,
} from '@shared/types/feedback'
import { shareFeedbackPicture } from './feedback-pictures'
import { uploadAttachment } from './feedback-upload'
import { isRetryableNetworkError, isTimedOut, serverJsonRequest, statusOf, UNKNOWN_PATH_STATUS } from './server-client'

const FEEDBACK_CENTER_SOURCE = 'app_feedback_center'
/**
 * The number of attempts is one more than the number of delays; the maxAttempts in the log record
 * is written out separately and has to be changed along with this list.
 */
const CREATE_THREAD_RETRY_DELAYS_MS = [600, 1200]
const FEEDBACKS = '/api/v1/me/feedbacks'

function request<Reply>(path: string, options: { method?: string; body?: object } = {}): Promise<Reply> {
  // This throws directly instead of returning a rejected promise; the async methods that call it
  // turn it into a rejection.
  if (!CONFIG.hasAccount) throw new Error(I18nKey.error.pleaseTryAgain)
  return serverJsonRequest<Reply>(path, { ...options, body: options.body && { ...options.body }, withAuth: true })
}

/** An id is one step of a path, and "." and ".." would not be. */
function step(id: string): string {
  // Encoding turns 'a/../../me' into 'a%2F..%2F..%2Fme', but leaves '..' as it is, and the URL
  // parser would then climb a level. An empty id would address the list itself.
  if (!id || /^\.{1,2}$/.test(id)) throw new Error('Not an id')
  return encodeURIComponent(id)
}

/** Conversations with the support side, which the account server keeps for whoever is signed in. */
export class FeedbackAction {
  readonly uploadAttachment = async (upload: FeedbackUpload) => {
    // The upload does not go through request, so it needs this check of its own.
    if (!CONFIG.hasAccount) throw new Error(I18nKey.error.pleaseTryAgain)
    return uploadAttachment(upload)
  }

  async createForUser(input: NewFeedbackThread): Promise<{ thread: FeedbackThread }> {
    const { type, content, log, includeLog, attachments, attachmentMetadata, email } = input
    // Chosen once, before the loop. If a new id were made for each attempt, the server could not
    // tell a repeated request from a second thread.
    const clientRequestId = input.clientRequestId || randomUUID()
    const source = FEEDBACK_CENTER_SOURCE
    const { deviceId } = await getSystemInfo()
    const body = {
      email,
      type,
      content,
      source,
      deviceId,
      log,
      includeLog,
      clientRequestId,
      attachments,
      attachmentMetadata,
    }
    // The loop has no limit of its own; it ends by the return or by the throw below.
    for (let attempt = 1; ; attempt++) {
      try {
        return { thread: await request<FeedbackThread>(FEEDBACKS, { method: 'POST', body }) }
      } catch (error) {
        // Attempt 1 finds 600, attempt 2 finds 1200, and attempt 3 finds undefined, which ends the
        // retries.
        const delay = CREATE_THREAD_RETRY_DELAYS_MS[attempt - 1]
        // Only a timeout or a network error is repeated. A server that replied with a failure has
        // already handled the request.
        const retryable = isTimedOut(error) || isRetryableNetworkError(error)
        const willRetry = retryable && delay !== undefined
        // fetch reports a generic message and puts the system's code, such as ECONNREFUSED, in the
        // error's cause.
        const cause = error instanceof Error ? errorCode(error.cause) : undefined
        OBS_LOGGER[willRetry ? 'warn' : 'error']({
          event: `feedback.action.createForUser.${willRetry ? 'retry' : 'failed'}`,
          context: { attempt, maxAttempts: 3, clientRequestId, errorCode: cause ?? 'unknown' },
          extra: { retryable, error: normalizeError(error) },
        })
        if (!willRetry) throw error
        await wait(delay)
      }
    }
  }

  async getInitData(threadId?: string): Promise<FeedbackInitData> {
    const query = threadId ? `?threadId=${encodeURIComponent(threadId)}` : ''
    try {
      return await request(`${FEEDBACKS}/init-data${query}`)
    } catch (error) {
      // The page then asks for the pieces. Only a message reaches it, so the status has to be one.
      const status = Number(statusOf(error))
      // A 404, for example, becomes an error whose whole message is '404'. An error without a
      // status gives NaN, matches nothing and is passed on unchanged.
      throw UNKNOWN_PATH_STATUS.includes(status) ? new Error(String(status)) : error
    }
  }

  async getSummary(): Promise<FeedbackSummary> {
    return request(`${FEEDBACKS}/summary`)
  }

  async getList(): Promise<{ data: FeedbackThread[] }> {
    return request(FEEDBACKS)
  }

  async getById(id: string): Promise<FeedbackThread> {
    return request(`${FEEDBACKS}/${step(id)}`)
  }

  async getMessages(id: string): Promise<FeedbackMessage[]> {
    return request(`${FEEDBACKS}/${step(id)}/messages`)
  }

  async sendMessage(id: string, message: NewFeedbackMessage): Promise<unknown> {
    return request(`${FEEDBACKS}/${step(id)}/messages`, { method: 'POST', body: message })
  }

  async markRead(id: string): Promise<void> {
    await request(`${FEEDBACKS}/${step(id)}/read`, { method: 'POST' })
  }

  async close(id: string): Promise<unknown> {
    return request(`${FEEDBACKS}/${step(id)}/close`, { method: 'POST' })
  }

  async getAttachmentUrl(fileId: string): Promise<{ url?: string }> {
    const { url } = await request<{ url?: string }>(`/api/v1/feedbacks/attachments/${step(fileId)}/url`)
    // The page gets an address of the application's own scheme, or an empty object when the server
    // names no picture.
    return url ? { url: shareFeedbackPicture(url) } : {}
  }
}

export const feedbackAction = new FeedbackAction()
