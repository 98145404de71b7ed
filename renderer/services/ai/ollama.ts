/*
 * Lists the models of an Ollama server and streams its answers through Ollama's browser client.
 * Listing and chatting each make a client of their own, whose fetch goes through the relay and
 * carries the request's abort signal.
 */
import type { AiMessage } from '@shared/ai/records'
import type { AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { type ListModels, LocalServerProvider } from './local-server'
import { assertWhole } from './provider'
import { CLIENT_ADDRESS, createRelayFetch } from './relay-fetch'
import { combineAbortSignals } from './request-signals'

/** The client takes no signal, so each request has a client whose connection knows the signal. */
async function createOllamaClient(target: AiTarget, signal?: AbortSignal) {
  const { Ollama } = await import('ollama/browser')
  const send = createRelayFetch(target)
  const sendWithSignal: typeof fetch = (input, init) =>
    send(input, { ...init, signal: combineAbortSignals([init?.signal, signal]) })
  return new Ollama({ host: CLIENT_ADDRESS, fetch: sendWithSignal })
}

export const listOllamaModels: ListModels = async (target, signal) => {
  const { models } = await (await createOllamaClient(target, signal)).list()
  // The name is what the user reads; `model` is what a saved service holds and `answer` sends
  // back.
  return models.map(({ name, model }) => ({ label: name, value: model }))
}

export class OllamaAiServiceProvider extends LocalServerProvider {
  protected readonly listModels = listOllamaModels
  protected readonly modelMissing = I18nKey.error.accessAiServiceFailed

  protected async *answer(messages: AiMessage[], signal: AbortSignal): AsyncIterable<string> {
    const client = await createOllamaClient(this.target, signal)
    const { model } = this.service
    for await (const piece of await client.chat({ model, messages, stream: true })) {
      yield piece.message.content
      // Checked after the yield, so that text in the last piece is heard before a `done_reason`
      // such as `length` throws.
      assertWhole(piece.done_reason)
    }
  }
}
