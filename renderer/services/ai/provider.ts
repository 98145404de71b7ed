import type { AiMessage } from '@shared/ai/records'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import type { AiServiceType } from '@shared/types/enums'
import { isRecord } from '@shared/utils/is-record'

export interface ChatCallbacks {
  /** The next piece of the answer. */
  onMessage(text: string): void
  /** The service is at work on what is no part of the answer. */
  onThinking?(): void
  /** The service is busy, and is asked again after so many seconds. */
  onPause?(seconds: number): void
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
  baseUrl?: string
}

/** Letters. No model writes as much in one answer, so a service that goes on has lost its way, or means harm. */
const LONGEST_ANSWER = 1_000_000
/** A model on the user's own computer may read a long transcript for minutes before it says a word. */
const PATIENCE_MS = 15 * 60_000

/** Many models know only turns, and refuse two messages of one side in a row. */
function inTurns(messages: AiMessage[]): AiMessage[] {
  const turns: AiMessage[] = []
  for (const { role, content } of messages) {
    const last = turns.at(-1)
    if (last?.role === role) last.content += `\n\n${content}`
    else turns.push({ role, content })
  }
  return turns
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
  async chatWithAbort(messages: AiMessage[], callbacks: ChatCallbacks, signal?: AbortSignal): Promise<void> {
    const end = new AbortController()
    let length = 0
    const onMessage = (text: string) => {
      if (end.signal.aborted) return
      length += text.length
      if (length <= LONGEST_ANSWER) return callbacks.onMessage(text)
      end.abort()
      callbacks.onError(I18nKey.aiChat.failure.endless)
    }
    const signals = AbortSignal.any([end.signal, ...(signal ? [signal] : [])])
    await this.converse(inTurns(messages), { ...callbacks, onMessage }, signals)
  }

  /** As `chatWithAbort`, for whoever never stops it. */
  chat(messages: AiMessage[], callbacks: ChatCallbacks): Promise<void> {
    return this.chatWithAbort(messages, callbacks)
  }

  /** As `chatWithAbort`, however long the answer gets. */
  protected abstract converse(messages: AiMessage[], callbacks: ChatCallbacks, signal: AbortSignal): Promise<void>

  /** Answers what is wrong, as a translation key or the service's own words. */
  protected abstract check(): Promise<string | undefined>

  /** What is wrong, before a question is sent. A kind whose check is a question too has nothing to say. */
  findObstacle(force = false): Promise<string | undefined> {
    return this.isAvailable(force)
  }

  /** Nothing, or what is wrong. Only a good result is remembered, and `force` asks again even then. */
  async isAvailable(force = false): Promise<string | undefined> {
    if (!force && this.availableError === '') return ''
    const failure = await this.check()
    this.availableError = failure ?? ''
    return failure
  }

  /** The whole answer as one text. Nobody can stop it, so that a long silence ends it. */
  simpleChat(messages: AiMessage[]): Promise<string> {
    return new Promise((resolve, reject) => {
      let answer = ''
      const silence = new AbortController()
      silence.signal.addEventListener('abort', () => reject(new Error(I18nKey.aiChat.failure.silent)))
      const giveUp = () => silence.abort()
      let timer = setTimeout(giveUp, PATIENCE_MS)
      const onThinking = () => {
        clearTimeout(timer)
        timer = setTimeout(giveUp, PATIENCE_MS)
      }
      const callbacks: ChatCallbacks = {
        onMessage: (text) => {
          answer += text
          onThinking()
        },
        onThinking,
        onClose: () => {
          const text = answer.trim()
          if (text) resolve(text)
          else reject(new Error(I18nKey.aiChat.failure.noText))
        },
        onError: (message) => reject(new Error(message || I18nKey.error.accessAIFailed)),
      }
      this.chatWithAbort(messages, callbacks, silence.signal)
        .catch(reject)
        .finally(() => clearTimeout(timer))
    })
  }

  /** A server of the user's own may have to load its model first, and would begin anew if it were given up. */
  get mayLoadFirst(): boolean {
    const isInCloud = /^https:/i.test(this.service.baseUrl ?? '')
    return !this.kind.hasApiKey || (this.kind.isCustom && !isInCloud)
  }

  /** A translation key. */
  getServiceName(): string {
    return this.kind.name
  }
}

const { cutOff, tooLong, withheld } = I18nKey.aiChat.failure

/** The endings by which services say that an answer is not whole. */
const UNFINISHED: Record<string, string> = {
  length: tooLong,
  max_tokens: tooLong,
  model_context_window_exceeded: tooLong,
  content_filter: withheld,
  refusal: withheld,
  // DeepSeek's word for a server that ran out of room, and vLLM's for one that was told to end.
  insufficient_system_resource: cutOff,
  abort: cutOff,
}

export function assertWhole(ending = ''): void {
  if (UNFINISHED[ending]) throw new Error(UNFINISHED[ending])
}

/** The web server before a service answers with a page of its own. */
const WEB_PAGE = /<(!doctype|html)/i
/** Ollama's client, of an answer that stops in its middle. The others then stumble over half a line. */
const BROKEN_OFF = /^Did not receive done/

/** The words for the user in what a client threw: the server's own, when it sent some. */
export function messageOfFailure(thrown: unknown): string {
  const message = innerMessage(thrown)
  if (WEB_PAGE.test(message)) return I18nKey.aiChat.failure.unreachable
  const isCutOff = thrown instanceof SyntaxError || BROKEN_OFF.test(message)
  return isCutOff ? I18nKey.aiChat.failure.cutOff : message
}

function innerMessage(thrown: unknown): string {
  if (typeof thrown === 'string') return thrown
  const { error } = isRecord(thrown) || thrown instanceof Error ? (thrown as { error?: unknown }) : {}
  const nested = isRecord(error) ? (isRecord(error.error) ? error.error : error).message : undefined
  if (typeof nested === 'string' && nested) return nested
  return thrown instanceof Error ? thrown.message : String(thrown)
}
