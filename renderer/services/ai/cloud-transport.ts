import { OBS_LOGGER } from '@renderer/services/log'
import type { AiMessage } from '@shared/ai/records'
import type { AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceAbstract, type ChatCallbacks, messageOfFailure } from './provider'
import { createRelayFetch, withoutRetries } from './relay-fetch'
import { createTimeoutFetch } from './request-signals'

/** A piece of an answer, whichever client it came from. */
export interface StreamPart {
  type: 'text-delta' | 'reasoning-delta'
  text: string
}

type OnPause = NonNullable<ChatCallbacks['onPause']>

/** Asks a model, and gives the pieces of its answer. */
export type TransportModel = (messages: AiMessage[], signal: AbortSignal, onPause: OnPause) => AsyncIterable<StreamPart>

export type PartHandler = (part: StreamPart) => void

/** Where the clients have a limit of their own: a question is waited for until the user stops it. */
export const LONGEST_WAIT_MS = 2 ** 31 - 1

/**
 * What a client of a service's own protocol sends its requests through. `timeout` holds for lists, `answerTimeout` for
 * questions, whose answer may take many minutes to begin.
 */
export function createTransportFetch(target: AiTarget, timeout: number, answerTimeout = LONGEST_WAIT_MS): typeof fetch {
  const send = createRelayFetch(target)
  const limited = (limit: number) => createTimeoutFetch(send, limit, I18nKey.aiChat.failure.silent)
  const [list, ask] = [limited(timeout), limited(answerTimeout)]
  return withoutRetries((input, init) => (init?.method === 'POST' ? ask : list)(input, init))
}

/** The clients wait without a word before they ask a busy service again. */
export function tellingPauses(send: typeof fetch, onPause: OnPause): typeof fetch {
  return async (input, init) => {
    const response = await send(input, init)
    const seconds = Number(response.headers.get('retry-after'))
    if (seconds) onPause(seconds)
    return response
  }
}

export function warnOfFailure(event: string, message: string, errMsg: string): void {
  OBS_LOGGER.warn({ event, message, extra: { errMsg } })
}

/** The services that are reached by HTTP with OpenAI's or Anthropic's client. */
export abstract class AiSdkCloudTransportProvider extends AiServiceAbstract {
  protected readonly send = createTransportFetch({ serviceId: this.service.id }, this.kind.requestTimeout)
  private transportModel?: Promise<TransportModel>

  /** Loads the client, which happens with the first request. */
  protected abstract createTransportModel(): Promise<TransportModel>

  /** Reasoning is left out, except by kinds that say how it is shown. */
  protected createStreamProcessor({ onMessage, onThinking }: ChatCallbacks): PartHandler {
    return ({ type, text }) => {
      if (type === 'text-delta') onMessage(text)
      else onThinking?.()
    }
  }

  protected async converse(messages: AiMessage[], callbacks: ChatCallbacks, signal: AbortSignal): Promise<void> {
    try {
      const ask = await this.getTransportModel()
      const handlePart = this.createStreamProcessor(callbacks)
      const request = messages.map(({ role, content }) => ({ role, content }))
      for await (const part of ask(request, signal, (seconds) => callbacks.onPause?.(seconds))) {
        if (signal.aborted) return
        handlePart(part)
      }
      if (!signal.aborted) callbacks.onClose()
    } catch (error) {
      if (signal.aborted) return
      const errMsg = messageOfFailure(error)
      warnOfFailure(`ai.chat.${this.kind.logKey}`, 'AI chat failed', errMsg)
      callbacks.onError(errMsg)
    }
  }

  protected async check(): Promise<string | undefined> {
    try {
      return await this.askServer()
    } catch (error) {
      const errMsg = messageOfFailure(error)
      warnOfFailure(`ai.check.${this.kind.logKey}`, 'Failed to check availability', errMsg)
      return errMsg || I18nKey.error.accessAiServiceFailed
    }
  }

  /** Throws when the server refuses, and answers a translation key when its answer is of no use. */
  protected abstract askServer(): Promise<string | undefined>

  private getTransportModel(): Promise<TransportModel> {
    this.transportModel ??= this.createTransportModel()
    // A client that could not be loaded is tried again by the next request.
    this.transportModel.catch(() => {
      this.transportModel = undefined
    })
    return this.transportModel
  }
}
