import { OBS_LOGGER } from '@renderer/services/log'
import type { AiServiceDraft } from '@shared/ai/relay'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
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

export async function reportListing(
  { service }: AiServiceDraft,
  list: () => Promise<ModelChoice[]>,
): Promise<ModelChoice[]> {
  try {
    return await list()
  } catch (thrown) {
    const error = messageOfFailure(thrown)
    const event = `ai.listModels.${AI_SERVICE_KINDS[service].logKey}`
    OBS_LOGGER.warn({ event, message: 'Failed to list models', extra: { error } })
    throw new Error(error)
  }
}
