/*
 * Asks the account server whether the user may chat, and carries a chat's streamed answer to the
 * page that asked. A chat sends its messages by POST, feeds the response body to a ChatStream and
 * forwards the text as events that bear the request id. Each running chat has an AbortController
 * in a shared map, through which a stop by the user, a newer chat of the same id or the loss of
 * the page ends it. An aborted chat sends neither a close nor an error.
 */
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import type { Sender } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { isRecord } from '@shared/utils/is-record'
import { ChatStream } from './chat-stream'
import { buildServerHeaders, buildServerUrl, serverJsonRequest } from './server-client'

const OFFICIAL_AI_CHAT_PROTOCOL_HEADER = 'x-quillmere-ai-chat-protocol'
const OFFICIAL_AI_CHAT_PROTOCOL_TYPED_V1 = 'typed-v1'

export interface OfficialChatRequest {
  requestId: string
  messages: { role: string; content: string }[]
}

/** Whether the account may chat now, or why not. */
export enum ChatAvailability {
  Available = 0,
  SignedOut = 1,
  LimitReached = 2,
  Failed = 3,
}

/** The one AI service that the user need not set up: the account server answers, for whoever is signed in. */
export class AiChatAction {
  /**
   * Holds at most one controller for each request id, the one of the newest chat.
   */
  private readonly controllers = new Map<string, AbortController>()

  async available(): Promise<ChatAvailability> {
    if (!CONFIG.hasAccount) return ChatAvailability.Failed
    try {
      await serverJsonRequest('/api/v1/ai-chats/available', { method: 'POST', withAuth: true })
      return ChatAvailability.Available
    } catch (error) {
      const message = tryGetErrorMessage(error)
      OBS_LOGGER.debug({ event: 'ai.chat.available', message: 'AI chat not available', context: { error: message } })
      if (message === 'Unauthorized') return ChatAvailability.SignedOut
      const { status, errors } = isRecord(error) ? error : {}
      // Both the status and the code must match: a 422 with the code 'closed' gives Failed, not
      // LimitReached.
      const isUsedUp = status === 422 && isRecord(errors) && errors.code === 'available_chat_count_zero'
      return isUsedUp ? ChatAvailability.LimitReached : ChatAvailability.Failed
    }
  }

  /** Completes when the answer has ended in any way. The page that asked hears of it by events; it ends with that page. */
  async startOfficialChat({ requestId, messages }: OfficialChatRequest, sender: Sender): Promise<void> {
    if (sender.isGone()) return
    // An older chat of this id is stopped before the new controller takes its place in the map;
    // afterwards it could no longer be found.
    this.abortOfficialChat(requestId)
    const controller = new AbortController()
    this.controllers.set(requestId, controller)
    const { signal } = controller
    const stopWatchingPage = sender.onGone(() => controller.abort())
    const fail = (error: string) => sender.send(IpcMainSendType.OfficialAiChatError, { requestId, error })
    try {
      const body = await this.request(messages, signal)
      const stream = new ChatStream({
        onChunk: (chunk) => sender.send(IpcMainSendType.OfficialAiChatChunk, { requestId, chunk }),
        onError: fail,
      })
      await stream.consumeSseStream(body, signal)
      // The stream also returns quietly after an abort, so the signal has to be asked before the
      // page is told of a normal end.
      if (!signal.aborted) sender.send(IpcMainSendType.OfficialAiChatClose, { requestId })
    } catch (error) {
      // Aborting makes a pending fetch or body read reject, and that is not a failure to report.
      if (!signal.aborted) fail(normalizeStreamError(error))
    } finally {
      stopWatchingPage()
      // A newer chat of the same id keeps its own.
      if (this.controllers.get(requestId) === controller) this.controllers.delete(requestId)
    }
  }

  abortOfficialChat(requestId: string): void {
    this.controllers.get(requestId)?.abort()
    this.controllers.delete(requestId)
  }

  private async request(messages: OfficialChatRequest['messages'], signal: AbortSignal) {
    if (!CONFIG.hasAccount) throw new Error('Official AI chat failed')
    const extraHeaders = { [OFFICIAL_AI_CHAT_PROTOCOL_HEADER]: OFFICIAL_AI_CHAT_PROTOCOL_TYPED_V1 }
    const headers = await buildServerHeaders({ extraHeaders, includeJsonContentType: true, withAuth: true })
    const url = buildServerUrl('/api/v1/ai-chats/chat')
    // An abort during the wait for the headers is not lost: fetch rejects at once when its signal
    // is already aborted.
    const response = await fetch(url, { method: 'POST', headers, body: JSON.stringify({ messages }), signal })
    if (response.ok && response.body) return response.body as AsyncIterable<Uint8Array> & typeof response.body
    const { status, statusText } = response
    // The server's own words come first; the status line serves only when the body is empty.
    throw new Error((await response.text()) || `Failed to start official ai chat: ${status} ${statusText}`)
  }
}

function normalizeStreamError(error: unknown): string {
  const message = tryGetErrorMessage(error)
  // 'terminated' must be the whole message, as the word may well occur in a server's text. The
  // other phrases count anywhere.
  return /network error|failed to fetch|fetch failed|load failed|^terminated$/i.test(message)
    ? 'Network error'
    : message
}

export const aiChatAction = new AiChatAction()
