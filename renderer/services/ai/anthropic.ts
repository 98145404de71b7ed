/*
 * Talks to Anthropic's protocol through its SDK, for two uses: listing models for a service that
 * is still a draft, and chatting with a saved one. The provider keeps one client for its questions
 * and its availability check, and turns the SDK's stream events into the parts that the base class
 * hands on. Errors are thrown from here, and reported by reportListing or the base class.
 */
import type Anthropic from '@anthropic-ai/sdk'
import type { AiServiceDraft } from '@shared/ai/relay'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import {
  AiSdkCloudTransportProvider,
  createTransportFetch,
  LONGEST_WAIT_MS,
  type TransportModel,
  tellingPauses,
} from './cloud-transport'
import { askForModels, choicesOf, type ModelChoice, reportListing } from './model-list'
import { assertWhole } from './provider'
import { CLIENT_ADDRESS, CLIENT_KEY } from './relay-fetch'

/**
 * The SDK is loaded by the first call, since the import at the top brings in types only. Its own
 * timeout is set to the longest wait, so the shorter limits inside send decide. Without
 * dangerouslyAllowBrowser it refuses to run in a page.
 */
async function createAnthropicClient(send: typeof fetch, maxRetries: number): Promise<Anthropic> {
  const { Anthropic } = await import('@anthropic-ai/sdk')
  return new Anthropic({
    apiKey: CLIENT_KEY,
    baseURL: CLIENT_ADDRESS,
    fetch: send,
    timeout: LONGEST_WAIT_MS,
    maxRetries,
    dangerouslyAllowBrowser: true,
  })
}

/** A request must say how long its answer may be, and is refused when the model cannot write as much. */
function longestAnswer(model: string): number {
  // This test has to come first, because claude-3-5-sonnet would also match the one below and get
  // 4096 instead of 8192. A claude-3-opus gets 4096, and a name that matches neither, such as
  // claude-sonnet-4, gets 32000.
  if (/claude-3-[57]/.test(model)) return 8192
  return /claude-(instant|2|3-)/.test(model) ? 4096 : 32_000
}

export function listAnthropicModels(draft: AiServiceDraft): Promise<ModelChoice[]> {
  return reportListing(draft, async () => {
    const send = createTransportFetch({ draft }, AI_SERVICE_KINDS[draft.service].requestTimeout)
    // Zero retries, so that a failure shows in the form at once.
    return choicesOf(await askForModels(await createAnthropicClient(send, 0)))
  })
}

export class AnthropicAiServiceProvider extends AiSdkCloudTransportProvider {
  private client?: Promise<Anthropic>

  protected async createTransportModel(): Promise<TransportModel> {
    const client = await this.getClient()
    const { model } = this.service
    const { send } = this
    return async function* (messages, signal, onPause) {
      // A copy of the client for this question alone, so that pauses are told to the right caller
      // while the kept client stays as it is.
      const { messages: answers } = client.withOptions({ fetch: tellingPauses(send, onPause) })
      const options = { model, messages, max_tokens: longestAnswer(model), stream: true } as const
      // True from the first event until message_stop, which shows afterwards whether the stream
      // broke off.
      let isOpen = false
      let ending = ''
      for await (const event of await answers.create(options, { signal })) {
        isOpen = event.type !== 'message_stop'
        if (event.type === 'message_delta') ending = event.delta.stop_reason ?? ''
        if (event.type !== 'content_block_delta') continue
        if (event.delta.type === 'text_delta') yield { type: 'text-delta', text: event.delta.text }
        if (event.delta.type === 'thinking_delta') yield { type: 'reasoning-delta', text: event.delta.thinking }
      }
      // The stop reason is judged first, so an error about it takes precedence over the one for a
      // stream that was cut off.
      assertWhole(ending)
      if (isOpen) throw new Error(I18nKey.aiChat.failure.cutOff)
    }
  }

  /**
   * An answer of any length will do here: returning nothing means available, and a refusal is
   * thrown to the base class.
   */
  protected async askServer(): Promise<undefined> {
    await askForModels(await this.getClient())
  }

  /**
   * Calls that overlap share one promise. When loading fails, the caller still gets the rejection,
   * and the field is emptied so that the next call tries again.
   */
  private getClient(): Promise<Anthropic> {
    this.client ??= createAnthropicClient(this.send, 2)
    this.client.catch(() => {
      this.client = undefined
    })
    return this.client
  }
}
