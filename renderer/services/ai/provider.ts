import type { AiMessage } from '@shared/ai/records'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import type { AiServiceType } from '@shared/types/enums'
import { isRecord } from '@shared/utils/is-record'

export interface ChatCallbacks {
  /** The next piece of the answer. */
  onMessage(text: string): void
  /** The answer is complete. */
  onClose(): void
  /** A translation key, or the service's own words. */
  onError(message: string): void
}

/** The page's side of a saved service. */
export interface ProviderService {
  id: number
  service: AiServiceType
  model: string
}

/** What every AI service can do. Making one contacts nothing. */
export abstract class AiServiceAbstract {
  /** Undefined before the first check, and empty after one that succeeded. */
  availableError?: string

  constructor(protected readonly service: ProviderService) {}

  protected get kind() {
    return AI_SERVICE_KINDS[this.service.service]
  }

  /**
   * Streams the answer. Ends with exactly one of `onClose` and `onError`; after an abort nothing more is called. The
   * promise settles when the request has ended.
   */
  abstract chatWithAbort(messages: AiMessage[], callbacks: ChatCallbacks, signal?: AbortSignal): Promise<void>

  /** Answers what is wrong, as a translation key or the service's own words. */
  protected abstract check(): Promise<string | undefined>

  chat(messages: AiMessage[], callbacks: ChatCallbacks): Promise<void> {
    return this.chatWithAbort(messages, callbacks)
  }

  /** Nothing, or what is wrong. Only a good result is remembered, and `force` asks again even then. */
  async isAvailable(force = false): Promise<string | undefined> {
    if (!force && this.availableError === '') return ''
    const failure = await this.check()
    this.availableError = failure ?? ''
    return failure
  }

  /** The whole answer as one text. */
  simpleChat(messages: AiMessage[]): Promise<string> {
    return new Promise((resolve, reject) => {
      let answer = ''
      const callbacks: ChatCallbacks = {
        onMessage: (text) => {
          answer += text
        },
        onClose: () => {
          const text = answer.trim()
          if (text) resolve(text)
          else reject(new Error(I18nKey.aiChat.failure.noText))
        },
        onError: (message) => reject(new Error(message || I18nKey.error.accessAIFailed)),
      }
      this.chat(messages, callbacks).catch(reject)
    })
  }

  /** A translation key. */
  getServiceName(): string {
    return this.kind.name
  }
}

/** The words for the user in what a client threw: the server's own, when it sent some. */
export function messageOfFailure(thrown: unknown): string {
  if (typeof thrown === 'string') return thrown
  const { error } = isRecord(thrown) || thrown instanceof Error ? (thrown as { error?: unknown }) : {}
  const nested = isRecord(error) ? (isRecord(error.error) ? error.error : error).message : undefined
  if (typeof nested === 'string' && nested) return nested
  return thrown instanceof Error ? thrown.message : String(thrown)
}
