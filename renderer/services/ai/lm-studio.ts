import type { LMStudioClient } from '@lmstudio/sdk'
import type { AiMessage } from '@shared/ai/records'
import type { AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { addressFor } from './lm-studio-socket'
import { type ListModels, LocalServerProvider } from './local-server'

const quiet = () => {}
const logger = { debug: quiet, info: quiet, warn: quiet, error: quiet }

/** The client never closes its connections, so each request has a client, and closes them when it ends. */
async function openClient(target: AiTarget): Promise<{ client: LMStudioClient; close(): void }> {
  const { LMStudioClient } = await import('@lmstudio/sdk')
  const { address, close } = addressFor(target)
  return { client: new LMStudioClient({ baseUrl: address, verboseErrorMessages: false, logger }), close }
}

/** The loaded models. */
export const listLMStudioModels: ListModels = async (target, signal) => {
  const { client, close } = await openClient(target)
  signal.addEventListener('abort', close, { once: true })
  try {
    return (await client.llm.listLoaded()).map(({ displayName, modelKey }) => ({ label: displayName, value: modelKey }))
  } finally {
    close()
  }
}

export class LMStudioAiServiceProvider extends LocalServerProvider {
  protected readonly listModels = listLMStudioModels
  protected readonly modelMissing = I18nKey.error.accessAiServiceModelFailed

  protected async *answer(messages: AiMessage[], signal: AbortSignal): AsyncIterable<string> {
    const { client, close } = await openClient(this.target)
    // A moment later, so that the client's own word to stop still gets through.
    signal.addEventListener('abort', () => queueMicrotask(close), { once: true })
    try {
      const model = await client.llm.model(this.service.model, { signal, verbose: false })
      const answer = model.respond(messages, { signal })
      for await (const { content } of answer) yield content
      // By the tokens that an answer may have, or by those that the model can hold.
      if ((await answer).stats.stopReason?.endsWith('Reached')) throw new Error(I18nKey.aiChat.failure.tooLong)
    } finally {
      close()
    }
  }
}
