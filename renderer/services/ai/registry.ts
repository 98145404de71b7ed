import { observeOperation } from '@renderer/services/log'
import type { AiServiceRecord } from '@shared/ai/records'
import type { AiServiceDraft } from '@shared/ai/relay'
import { AiServiceType } from '@shared/types/enums'
import { AnthropicAiServiceProvider, listAnthropicModels } from './anthropic'
import { LMStudioAiServiceProvider, listLMStudioModels } from './lm-studio'
import { listLocalModels } from './local-server'
import type { ModelChoice } from './model-list'
import { OfficialAiServiceProvider } from './official'
import { listOllamaModels, OllamaAiServiceProvider } from './ollama'
import {
  CustomAiServiceProvider,
  DeepseekAiServiceProvider,
  listOpenAIModels,
  OpenAICompatibleAiServiceProvider,
} from './openai-compatible'
import type { AiServiceAbstract, ProviderService } from './provider'

interface ProviderKind {
  Provider: new (service: ProviderService) => AiServiceAbstract
  /** Asks the server of a form that is open. Kinds without it offer fixed models, or none. */
  listModels?: (draft: AiServiceDraft) => Promise<ModelChoice[]>
}

const openAICompatible = { Provider: OpenAICompatibleAiServiceProvider, listModels: listOpenAIModels }

export const AiServiceMapProvider: Record<AiServiceType, ProviderKind> = {
  [AiServiceType.Official]: { Provider: OfficialAiServiceProvider },
  [AiServiceType.OpenAI]: openAICompatible,
  [AiServiceType.Anthropic]: { Provider: AnthropicAiServiceProvider, listModels: listAnthropicModels },
  [AiServiceType.DeepSeek]: { ...openAICompatible, Provider: DeepseekAiServiceProvider },
  [AiServiceType.Grok]: openAICompatible,
  [AiServiceType.Gemini]: openAICompatible,
  [AiServiceType.Copilot]: openAICompatible,
  [AiServiceType.Ollama]: { Provider: OllamaAiServiceProvider, listModels: listLocalModels(listOllamaModels) },
  [AiServiceType.LMStudio]: { Provider: LMStudioAiServiceProvider, listModels: listLocalModels(listLMStudioModels) },
  [AiServiceType.LlamaCpp]: openAICompatible,
  [AiServiceType.VLLM]: openAICompatible,
  [AiServiceType.Custom]: { Provider: CustomAiServiceProvider },
}

/** This window's providers: one for each service that the user has set up, and the one that is chosen. */
export class AiServiceProvider {
  static readonly shared = new AiServiceProvider()

  readonly providers = new Map<number, AiServiceAbstract>()
  /** Unset until the services are known. */
  provider?: AiServiceAbstract

  /** Makes every provider anew, so that a change of a service takes effect. */
  initProvider(services: AiServiceRecord[], selected?: AiServiceRecord | null): Promise<void> {
    return observeOperation({
      event: 'ai.service.init',
      context: { serviceCount: services.length },
      handler: async (operation) => {
        this.providers.clear()
        this.provider = OfficialAiServiceProvider.shared
        for (const service of services) {
          const provider = this.create(service)
          if (service.id === selected?.id) this.provider = provider
        }
        operation.end({ status: 'success', context: { providerSet: true } })
      },
    })
  }

  /** None chooses the built-in service. */
  useProvider(service?: AiServiceRecord | null): void {
    this.provider = service
      ? (this.providers.get(service.id) ?? this.create(service))
      : OfficialAiServiceProvider.shared
  }

  /** Without an id, or with 0, the chosen one. */
  getProvider(serviceId?: number | null): AiServiceAbstract | undefined {
    return serviceId ? this.providers.get(serviceId) : this.provider
  }

  private create(record: AiServiceRecord): AiServiceAbstract {
    const provider = new AiServiceMapProvider[record.service].Provider(record)
    this.providers.set(record.id, provider)
    return provider
  }
}
