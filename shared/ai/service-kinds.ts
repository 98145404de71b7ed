import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType } from '@shared/types/enums'

/** How a server is spoken to. The built-in service has none: the main process streams it from the account server. */
export type AiProtocol = 'openai' | 'anthropic' | 'ollama' | 'lmstudio'

interface ModelOption {
  label: string
  value: string
}

export interface AiServiceKind {
  protocol?: AiProtocol
  /** Names the kind in log records. */
  logKey: string
  /** Milliseconds that checks and lists may wait for the head of the response. Answers may take as long as they need. */
  requestTimeout: number
  /** Translation keys. */
  name: string
  desc: string
  baseUrlTips?: string
  modelTips?: string
  hasApiKey: boolean
  canConfigBaseUrl: boolean
  /** The model is typed freely, since the server is not asked for a list. */
  isCustom: boolean
  defaultBaseUrl?: string
  defaultModel?: string
  defaultModelOptions?: ModelOption[]
}

export const AI_LOCAL_SERVER_TIMEOUT = 5000
export const AI_CLOUD_SERVER_TIMEOUT = 10_000

const { services } = I18nKey.settings.aiService

const cloud = { hasApiKey: true, canConfigBaseUrl: true, isCustom: false, requestTimeout: AI_CLOUD_SERVER_TIMEOUT }
const local = { ...cloud, hasApiKey: false, requestTimeout: AI_LOCAL_SERVER_TIMEOUT }

/** Everything that tells one kind of AI service from another. */
export const AI_SERVICE_KINDS: Record<AiServiceType, AiServiceKind> = {
  [AiServiceType.Official]: {
    ...services.official,
    logKey: 'official',
    requestTimeout: AI_CLOUD_SERVER_TIMEOUT,
    hasApiKey: false,
    canConfigBaseUrl: false,
    isCustom: false,
  },
  [AiServiceType.OpenAI]: {
    ...services.openai,
    ...cloud,
    protocol: 'openai',
    logKey: 'openai',
    defaultBaseUrl: 'https://api.openai.com/v1',
  },
  [AiServiceType.Anthropic]: {
    ...services.anthropic,
    ...cloud,
    protocol: 'anthropic',
    logKey: 'anthropic',
    defaultBaseUrl: 'https://api.anthropic.com',
  },
  [AiServiceType.DeepSeek]: {
    ...services.deepseek,
    ...cloud,
    protocol: 'openai',
    logKey: 'deepseek',
    defaultBaseUrl: 'https://api.deepseek.com',
    defaultModel: 'deepseek-chat',
    defaultModelOptions: [
      { label: 'DeepSeek-Chat', value: 'deepseek-chat' },
      { label: 'DeepSeek-R1', value: 'deepseek-reasoner' },
    ],
  },
  [AiServiceType.Grok]: {
    ...services.grok,
    ...cloud,
    protocol: 'openai',
    logKey: 'grok',
    defaultBaseUrl: 'https://api.x.ai/v1',
  },
  [AiServiceType.Gemini]: {
    ...services.gemini,
    ...cloud,
    protocol: 'openai',
    logKey: 'gemini',
    defaultBaseUrl: 'https://generativelanguage.googleapis.com/v1beta/openai',
  },
  [AiServiceType.Copilot]: {
    ...services.copilot,
    ...cloud,
    protocol: 'openai',
    logKey: 'copilot',
    defaultBaseUrl: 'https://models.inference.ai.azure.com',
  },
  [AiServiceType.Ollama]: {
    ...services.ollama,
    ...local,
    protocol: 'ollama',
    logKey: 'ollama',
    defaultBaseUrl: 'http://localhost:11434',
  },
  [AiServiceType.LMStudio]: {
    ...services.lmstudio,
    ...local,
    protocol: 'lmstudio',
    logKey: 'lmstudio',
    defaultBaseUrl: 'ws://127.0.0.1:1234',
  },
  [AiServiceType.LlamaCpp]: {
    ...services.llamacpp,
    ...local,
    protocol: 'openai',
    logKey: 'llamacpp',
    defaultBaseUrl: 'http://127.0.0.1:8080/v1',
  },
  [AiServiceType.VLLM]: {
    ...services.vllm,
    ...local,
    protocol: 'openai',
    logKey: 'vllm',
    defaultBaseUrl: 'http://127.0.0.1:8000/v1',
  },
  [AiServiceType.Custom]: {
    ...services.custom,
    ...cloud,
    isCustom: true,
    protocol: 'openai',
    logKey: 'custom',
  },
}
