import type { AiServiceDraft, AiTarget } from '@shared/ai/relay'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import type OpenAI from 'openai'
import {
  AiSdkCloudTransportProvider,
  type ChatMode,
  createTransportFetch,
  type PartHandler,
  type StreamPart,
  type TransportModel,
} from './cloud-transport'
import { isReadyToList, type ModelChoice, reportListing } from './model-list'
import type { ChatCallbacks } from './provider'
import { CLIENT_ADDRESS, CLIENT_KEY } from './relay-fetch'

async function createOpenAIClient(target: AiTarget, timeout: number, maxRetries?: number): Promise<OpenAI> {
  const { OpenAI } = await import('openai')
  const send = createTransportFetch(target, timeout)
  return new OpenAI({
    apiKey: CLIENT_KEY,
    baseURL: CLIENT_ADDRESS,
    fetch: send,
    maxRetries,
    dangerouslyAllowBrowser: true,
  })
}

/** Some services give their reasoning apart from the answer, in a field that the protocol does not name. */
type Delta = OpenAI.ChatCompletionChunk.Choice.Delta & { reasoning_content?: string | null }

function* partsOf({ choices }: OpenAI.ChatCompletionChunk): Iterable<StreamPart> {
  const delta: Delta | undefined = choices?.[0]?.delta
  if (delta?.reasoning_content) yield { type: 'reasoning-delta', text: delta.reasoning_content }
  if (delta?.content) yield { type: 'text-delta', text: delta.content }
}

/** Nothing without an address, or without a key where one is needed. */
export async function listOpenAIModels(draft: AiServiceDraft): Promise<ModelChoice[]> {
  if (!isReadyToList(draft)) return []
  return reportListing(draft, async () => {
    const client = await createOpenAIClient({ draft }, AI_SERVICE_KINDS[draft.service].requestTimeout, 0)
    return (await client.models.list()).data.map(({ id }) => ({ label: id, value: id }))
  })
}

/** The many services that speak OpenAI's protocol, in the cloud and on the user's own computer. */
export class OpenAICompatibleAiServiceProvider extends AiSdkCloudTransportProvider {
  private client?: Promise<OpenAI>

  protected getClient(): Promise<OpenAI> {
    this.client ??= createOpenAIClient({ serviceId: this.service.id }, this.kind.requestTimeout)
    this.client.catch(() => {
      this.client = undefined
    })
    return this.client
  }

  protected async createTransportModel(): Promise<TransportModel> {
    const { completions } = (await this.getClient()).chat
    const { model } = this.service
    return async function* (messages, signal) {
      const options = { model, messages, stream: true, stream_options: { include_usage: true } } as const
      for await (const chunk of await completions.create(options, { signal })) yield* partsOf(chunk)
    }
  }

  protected async askServer(): Promise<string | undefined> {
    await (await this.getClient()).models.list()
    return undefined
  }
}

/** Any other server of the same protocol. It may be unable to list models, so it is asked for an answer instead. */
export class CustomAiServiceProvider extends OpenAICompatibleAiServiceProvider {
  protected override async askServer(): Promise<string | undefined> {
    const { completions } = (await this.getClient()).chat
    const { choices } = await completions.create({
      model: this.service.model,
      messages: [{ role: 'user', content: 'test' }],
    })
    return choices?.length ? undefined : I18nKey.error.accessAiServiceModelFailed
  }
}

/** Shows how the answer was reasoned: between tags that the chats fold away, or under headings. */
export class DeepseekAiServiceProvider extends OpenAICompatibleAiServiceProvider {
  protected override createStreamProcessor(mode: ChatMode, { onMessage }: ChatCallbacks): PartHandler {
    const isTagged = mode === 'chat'
    let hasReasoned = false
    let isClosed = false
    return ({ type, text }) => {
      if (type === 'reasoning-delta') {
        if (!hasReasoned) onMessage(isTagged ? '<think>\n' : '\n\n**Reasoning:**\n')
        else if (!isTagged) isClosed = false
        hasReasoned = true
      } else if (hasReasoned && !isClosed) {
        onMessage(isTagged ? '\n</think>\n' : '\n\n**Answer:**\n')
        isClosed = true
      }
      onMessage(text)
    }
  }
}
