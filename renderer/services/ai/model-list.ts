import { OBS_LOGGER } from '@renderer/services/log'
import type { AiServiceDraft } from '@shared/ai/relay'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import { isRecord } from '@shared/utils/is-record'
import { messageOfFailure } from './provider'

export interface ModelChoice {
  label: string
  /** What a service stores as its model. */
  value: string
}

/** Whether the form of a service holds enough to ask its server: an address, and a key where one is needed. */
export function isReadyToList({ service, baseUrl, apiKey, savedId }: AiServiceDraft): boolean {
  const hasKey = apiKey === undefined ? savedId !== undefined : apiKey.trim() !== ''
  return baseUrl.trim() !== '' && (hasKey || !AI_SERVICE_KINDS[service].hasApiKey)
}

const { failure } = I18nKey.aiChat

/** Asks a server of OpenAI's or Anthropic's protocol. Most often its address is wrong when it knows of no models. */
export async function askForModels(client: { get(path: string): PromiseLike<unknown> }): Promise<unknown> {
  let answer: unknown
  try {
    answer = await client.get('/models')
  } catch (error) {
    throw (error as { status?: number }).status === 404 ? new Error(failure.noModelList) : error
  }
  const isWebPage = typeof answer === 'string' && answer.trimStart().startsWith('<')
  if (isWebPage) throw new Error(failure.noModelList)
  return answer
}

/** GitHub's list is bare, and its models are known by their names. A web page holds none. */
export function choicesOf(answer: unknown): ModelChoice[] {
  const models = isRecord(answer) ? answer.data : answer
  if (!Array.isArray(models)) throw new Error(failure.noModelList)
  const names = models.filter(isRecord).map(({ id, name }) => String(models === answer ? (name ?? id) : id))
  return names.map((name) => ({ label: name, value: name }))
}

export async function reportListing(
  { service }: AiServiceDraft,
  list: () => Promise<ModelChoice[]>,
): Promise<ModelChoice[]> {
  try {
    const models = await list()
    if (models.length === 0) throw new Error(failure.noModels)
    return models
  } catch (thrown) {
    // The clients stumble over an answer that is something else.
    const isNoList = thrown instanceof SyntaxError || thrown instanceof TypeError
    const error = isNoList ? failure.noModelList : messageOfFailure(thrown)
    const event = `ai.listModels.${AI_SERVICE_KINDS[service].logKey}`
    OBS_LOGGER.warn({ event, message: 'Failed to list models', extra: { error } })
    throw new Error(error)
  }
}
