import { OBS_LOGGER } from '@renderer/services/log'
import type { AiMessage } from '@shared/ai/records'
import type { AiServiceDraft, AiTarget } from '@shared/ai/relay'
import { AI_LOCAL_SERVER_TIMEOUT } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import { type ModelChoice, reportListing } from './model-list'
import { AiServiceAbstract, type ChatCallbacks, messageOfFailure } from './provider'

export type ListModels = (target: AiTarget, signal: AbortSignal) => Promise<ModelChoice[]>

/** The list, or an error after five seconds, when the request ends too. */
async function listInTime(list: ListModels, target: AiTarget): Promise<ModelChoice[]> {
  const signal = AbortSignal.timeout(AI_LOCAL_SERVER_TIMEOUT)
  const isOver = new Promise<never>((_resolve, reject) => {
    signal.addEventListener('abort', () => reject(new Error(I18nKey.aiChat.failure.silent)), { once: true })
  })
  return Promise.race([list(target, signal), isOver])
}

export const listLocalModels = (list: ListModels) => (draft: AiServiceDraft) =>
  reportListing(draft, () => listInTime(list, { draft }))

/** Model servers on the user's own computer that have a protocol, and so a client, of their own. */
export abstract class LocalServerProvider extends AiServiceAbstract {
  protected readonly target: AiTarget = { serviceId: this.service.id }
  protected abstract readonly listModels: ListModels
  /** What to say when the server answers but lacks the model. */
  protected abstract readonly modelMissing: string

  /** The pieces of an answer. A fired signal also ends the work on the server. */
  protected abstract answer(messages: AiMessage[], signal: AbortSignal): AsyncIterable<string>

  protected async converse(messages: AiMessage[], callbacks: ChatCallbacks, signal: AbortSignal): Promise<void> {
    const event = `ai.chat.${this.kind.logKey}`
    try {
      for await (const text of this.answer(messages, signal)) {
        if (signal.aborted) return
        if (text) callbacks.onMessage(text)
        else callbacks.onThinking?.()
      }
      if (signal.aborted) return
      OBS_LOGGER.info({ event, message: 'AI chat completed' })
      callbacks.onClose()
    } catch (error) {
      if (signal.aborted) return
      const errMsg = messageOfFailure(error)
      OBS_LOGGER.error({ event, message: 'AI chat failed', extra: { errMsg } })
      callbacks.onError(errMsg)
    }
  }

  protected async check(): Promise<string | undefined> {
    try {
      const models = await listInTime(this.listModels, this.target)
      return models.some(({ value }) => value === this.service.model) ? undefined : this.modelMissing
    } catch (thrown) {
      const error = messageOfFailure(thrown)
      const event = `ai.check.${this.kind.logKey}`
      OBS_LOGGER.warn({ event, message: 'Failed to check availability', extra: { error } })
      return I18nKey.error.accessAiServiceFailed
    }
  }
}
