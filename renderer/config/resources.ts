/*
 * Builds the addresses under which the renderer loads its pictures and its audio worklet, by
 * putting one scheme-and-host prefix before an absolute path.
 */
import { CUSTOM_FILE_PROTOCOL, CUSTOM_RESOURCE_PROTOCOL_HOST } from '@shared/constants/custom-scheme'
import { AiServiceType } from '@shared/types/enums'

export const CUSTOM_RESOURCE_PROTOCOL = `${CUSTOM_FILE_PROTOCOL}://${CUSTOM_RESOURCE_PROTOCOL_HOST}`

/**
 * Nothing is put between host and path, so the path must begin with a slash.
 */
const resource = (path: string) => `${CUSTOM_RESOURCE_PROTOCOL}${path}`
const serviceIcon = (name: string) => resource(`/images/ai-services/${name}.svg`)
const logoSvg = resource('/icons/logo.svg')

/**
 * The Record type makes a new enum member fail type checking until it has an entry here; undefined
 * marks a service without a picture.
 */
const aiService: Record<AiServiceType, string | undefined> = {
  [AiServiceType.Official]: logoSvg,
  [AiServiceType.DeepSeek]: serviceIcon('deepseek'),
  [AiServiceType.OpenAI]: serviceIcon('openai'),
  [AiServiceType.Anthropic]: serviceIcon('anthropic'),
  [AiServiceType.Grok]: serviceIcon('grok'),
  [AiServiceType.Gemini]: serviceIcon('gemini'),
  [AiServiceType.Copilot]: serviceIcon('copilot'),
  [AiServiceType.Ollama]: serviceIcon('ollama'),
  [AiServiceType.LMStudio]: serviceIcon('lmstudio'),
  [AiServiceType.LlamaCpp]: serviceIcon('llamacpp'),
  [AiServiceType.VLLM]: serviceIcon('vllm'),
  [AiServiceType.Custom]: undefined,
}

export const CUSTOM_IMAGE_FILES = {
  bgPro: resource('/images/bg-pro.svg'),
  logoSvg,
  plyrIcon: resource('/icons/plyr.svg'),
  aiService,
}

export const CUSTOM_AUDIO_FILES = { realtimePcmTapWorklet: resource('/audio/realtime-pcm-tap.worklet.js') }
