import type { AiServiceDraft } from '@shared/ai/relay'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import type OpenAI from 'openai'
import {
  AiSdkCloudTransportProvider,
  createTransportFetch,
  LONGEST_WAIT_MS,
  type PartHandler,
  type StreamPart,
  type TransportModel,
  tellingPauses,
} from './cloud-transport'
import { askForModels, choicesOf, type ModelChoice, reportListing } from './model-list'
import { assertWhole, type ChatCallbacks } from './provider'
import { CLIENT_ADDRESS, CLIENT_KEY, rejectOnAbort } from './relay-fetch'

/** How long "Custom" may take for the one word that it is checked by: its model may have to be loaded first. */
const TRIAL_MS = 60_000

async function createOpenAIClient(send: typeof fetch, maxRetries?: number): Promise<OpenAI> {
  const { OpenAI } = await import('openai')
  return new OpenAI({
    apiKey: CLIENT_KEY,
    baseURL: CLIENT_ADDRESS,
    fetch: send,
    timeout: LONGEST_WAIT_MS,
    maxRetries,
    dangerouslyAllowBrowser: true,
  })
}

/**
 * Some servers send an answer whole, or say why there is none, without the form that they were asked for. That becomes
 * the one piece of a stream.
 */
function wholeAsPiece(): TransformStream<Uint8Array, Uint8Array> {
  const decoder = new TextDecoder()
  let whole: string | undefined
  let hasBegun = false
  return new TransformStream({
    transform(bytes, controller) {
      const text = hasBegun ? '' : new TextDecoder().decode(bytes)
      if (/^\s*[{<]/.test(text)) whole = ''
      // Blank lines keep the connection open while the server works.
      hasBegun ||= text.trim() !== ''
      if (whole === undefined) controller.enqueue(bytes)
      else whole += decoder.decode(bytes, { stream: true })
    },
    flush(controller) {
      if (whole === undefined) return
      if (whole.trimStart().startsWith('<')) throw new Error(whole)
      const { choices, ...rest } = JSON.parse(whole)
      const pieces = choices?.map(({ message, ...choice }: { message: object }) => ({ ...choice, delta: message }))
      const piece = JSON.stringify({ ...rest, choices: pieces })
      controller.enqueue(new TextEncoder().encode(`data: ${piece}\n\n`))
    },
  })
}

const inPieces =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const response = await send(input, init)
    return response.ok ? new Response(response.body?.pipeThrough(wholeAsPiece()), response) : response
  }

/** Some services give their reasoning apart from the answer, or the answer in parts, which the protocol does not know. */
type Delta = Omit<OpenAI.ChatCompletionChunk.Choice.Delta, 'content'> & {
  reasoning_content?: string | null
  reasoning?: string | null
  content?: string | { text?: string }[] | null
}

function* partsOf({ choices }: OpenAI.ChatCompletionChunk): Iterable<StreamPart> {
  const { reasoning, reasoning_content, content }: Delta = choices?.[0]?.delta ?? {}
  const thought = reasoning || reasoning_content
  const text = Array.isArray(content) ? content.map((part) => part.text ?? '').join('') : content
  if (thought) yield { type: 'reasoning-delta', text: thought }
  if (text) yield { type: 'text-delta', text }
}

export function listOpenAIModels(draft: AiServiceDraft): Promise<ModelChoice[]> {
  return reportListing(draft, async () => {
    const send = createTransportFetch({ draft }, AI_SERVICE_KINDS[draft.service].requestTimeout)
    return choicesOf(await askForModels(await createOpenAIClient(send, 0)))
  })
}

/** The many services that speak OpenAI's protocol, in the cloud and on the user's own computer. */
export class OpenAICompatibleAiServiceProvider extends AiSdkCloudTransportProvider {
  /** Without that, an answer that ends cannot be told from one that broke off. */
  protected readonly saysWhyItEnds: boolean = true
  private client?: Promise<OpenAI>

  protected getClient(): Promise<OpenAI> {
    this.client ??= createOpenAIClient(this.send)
    this.client.catch(() => {
      this.client = undefined
    })
    return this.client
  }

  protected async createTransportModel(): Promise<TransportModel> {
    const client = await this.getClient()
    const { model } = this.service
    const { saysWhyItEnds, send } = this
    return async function* (messages, signal, onPause) {
      const { completions } = client.withOptions({ fetch: inPieces(tellingPauses(send, onPause)) }).chat
      const options = { model, messages, stream: true, stream_options: { include_usage: true } } as const
      // The client does not hear the signal while it waits to ask a busy service again.
      const chunks = await Promise.race([completions.create(options, { signal }), rejectOnAbort(signal)])
      let hasBegun = false
      let ending = ''
      for await (const chunk of chunks) {
        const [choice] = chunk.choices ?? []
        hasBegun ||= choice !== undefined
        // Some send a last empty piece after it.
        ending ||= choice?.finish_reason ?? ''
        yield* partsOf(chunk)
      }
      assertWhole(ending)
      if (hasBegun && !ending && saysWhyItEnds) throw new Error(I18nKey.aiChat.failure.cutOff)
    }
  }

  protected async askServer(): Promise<string | undefined> {
    await askForModels(await this.getClient())
    return undefined
  }
}

/** Any other server of the same protocol. It may be unable to list models, so it is asked for an answer instead. */
export class CustomAiServiceProvider extends OpenAICompatibleAiServiceProvider {
  protected override readonly saysWhyItEnds = false

  override async findObstacle(): Promise<undefined> {}

  protected override async askServer(): Promise<string | undefined> {
    const send = createTransportFetch({ serviceId: this.service.id }, this.kind.requestTimeout, TRIAL_MS)
    const { completions } = (await createOpenAIClient(send, 0)).chat
    const { choices } = await completions.create({
      model: this.service.model,
      messages: [{ role: 'user', content: 'test' }],
    })
    return choices?.length ? undefined : I18nKey.error.accessAiServiceModelFailed
  }
}

/** Shows how the answer was reasoned, between the tags by which it is told from the answer. */
export class DeepseekAiServiceProvider extends OpenAICompatibleAiServiceProvider {
  protected override createStreamProcessor({ onMessage }: ChatCallbacks): PartHandler {
    let isReasoning = false
    return ({ type, text }) => {
      const reasons = type === 'reasoning-delta'
      if (reasons !== isReasoning) onMessage(reasons ? '<think>\n' : '\n</think>\n')
      isReasoning = reasons
      onMessage(text)
    }
  }
}
