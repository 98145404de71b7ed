/*
 * Finds the service that answers a chat. The official service id leads straight to its shared
 * provider; other ids, and null for no chat or no bound service, go to the registry. If that finds
 * nothing, the caller gets a translation key instead of an exception.
 */
import { OfficialAiServiceProvider } from '@renderer/services/ai/official'
import type { AiServiceAbstract } from '@renderer/services/ai/provider'
import { AiServiceProvider } from '@renderer/services/ai/registry'
import { type AiChat, OFFICIAL_AI_SERVICE_ID } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'

/** Who answers a chat, or the translation key of why nobody does. */
export function resolveAiChatProvider(
  chat: Pick<AiChat, 'aiServiceId'> | null,
): { provider: AiServiceAbstract } | { error: string } {
  const serviceId = chat?.aiServiceId ?? null
  const { shared } = AiServiceProvider
  const provider =
    serviceId === OFFICIAL_AI_SERVICE_ID ? OfficialAiServiceProvider.shared : shared.getProvider(serviceId)
  return provider ? { provider } : { error: I18nKey.aiChat.boundServiceDeleted }
}
