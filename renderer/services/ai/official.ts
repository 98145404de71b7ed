/*
 * Chats with the built-in service over IPC. A question goes to the main process under a fresh
 * request id, and its pieces, its close or its error come back as events that carry the same id.
 * Whichever ending comes first removes the listeners and settles the promise that converse waits
 * for. The availability check asks the API for a numeric code instead, and turns it into a
 * translation key. Without an account, both stop before they ask anyone.
 */
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { listenManyIPC } from '@renderer/ipc/listen'
import { API } from '@renderer/services/api'
import { OBS_LOGGER } from '@renderer/services/log'
import { type AiMessage, OFFICIAL_AI_SERVICE_ID } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { AiServiceAbstract, type ChatCallbacks, messageOfFailure } from './provider'

const event = 'ai.chat.official'

/**
 * Code 0 means available, which the check expresses as undefined.
 */
const AVAILABILITY: Record<number, string | undefined> = {
  0: undefined,
  1: I18nKey.warning.loginAndTry,
  2: I18nKey.warning.reachedUsageLimit,
}

/** What the main process says of a connection that failed or broke off. */
const NETWORK_FAILURE = 'Network error'

/** The service that needs no setting up. The main process streams it, since it holds the account. */
export class OfficialAiServiceProvider extends AiServiceAbstract {
  static readonly shared = new OfficialAiServiceProvider({
    id: OFFICIAL_AI_SERVICE_ID,
    service: AiServiceType.Official,
    model: '',
  })

  protected async converse(messages: AiMessage[], callbacks: ChatCallbacks, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return
    if (!CONFIG.hasAccount) return callbacks.onError(I18nKey.aiChat.failure.noBuiltIn)
    const requestId = crypto.randomUUID()
    const { aiChat } = ipcAction
    // Settles once: resolved after a close or an abort, rejected after a failure or when onClose
    // throws.
    await new Promise<void>((resolve, reject) => {
      // An abort is a quiet ending: neither onClose nor onError is called, and a failure to stop
      // the main process is ignored.
      const abort = () => {
        void aiChat.abortOfficialChat(requestId).catch(() => {})
        finish()
      }
      // The listeners are gone before the callback runs, so a late event cannot reach the caller
      // after its close.
      const finish = (callback?: () => void) => {
        if (!end()) return
        try {
          callback?.()
          resolve()
        } catch (error) {
          reject(error)
        }
      }
      // A failure that follows an abort counts as the abort and is not reported. Otherwise the
      // caller hears of it twice, through onError and through the rejection.
      const fail = (message: string, error: unknown) => {
        if (signal.aborted) return finish()
        if (!end()) return
        const words = messageOfFailure(error)
        OBS_LOGGER.error({ event, message, extra: { error: words } })
        callbacks.onError(words === NETWORK_FAILURE ? I18nKey.alert.error.networkError : words)
        reject(error instanceof Error ? error : new Error(words))
      }
      // Chats that run at the same time share the channels, so each handler drops the events of
      // other requests.
      const isMine = (payload: { requestId: string }) => payload.requestId === requestId
      const stopListening = listenManyIPC(
        {
          // A line break arrives as an empty piece.
          [Channel.OfficialAiChatChunk]: (piece) => isMine(piece) && callbacks.onMessage(piece.chunk || '\n'),
          [Channel.OfficialAiChatClose]: (close) => {
            if (!isMine(close)) return
            OBS_LOGGER.info({ event, message: 'AI chat completed' })
            finish(callbacks.onClose)
          },
          [Channel.OfficialAiChatError]: (failure) => isMine(failure) && fail('Official AI chat error', failure.error),
        },
        [Channel.OfficialAiChatChunk],
      )
      // The functions above use this flag and end before they are declared, which works because
      // they are called only later. No handler may run before end has its value.
      let hasEnded = false
      /** Only the first ending counts. */
      const end = () => {
        if (hasEnded) return false
        hasEnded = true
        stopListening()
        signal.removeEventListener('abort', abort)
        return true
      }
      signal.addEventListener('abort', abort, { once: true })
      // Started last, when the listeners are in place, so that no early piece is missed. A start
      // that fails ends the chat in the same way as an error event.
      aiChat
        .startOfficialChat({ requestId, messages })
        .catch((error) => fail('Failed to start official AI chat', error))
    })
  }

  protected async check(): Promise<string | undefined> {
    if (!CONFIG.hasAccount) return I18nKey.aiChat.failure.noBuiltIn
    try {
      const code = await API.aiChat.available()
      // Tested with in, because the value for code 0 is itself undefined: 0 gives undefined, 2
      // gives the usage limit, and an unlisted 7 gives accessAIFailed.
      return code in AVAILABILITY ? AVAILABILITY[code] : I18nKey.error.accessAIFailed
    } catch {
      // Any other failure has a code.
      return I18nKey.error.offline
    }
  }
}
