import type { AiEndpoint } from '@shared/ai/relay'
import type { AiProtocol } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'

type HttpProtocol = Exclude<AiProtocol, 'lmstudio'>

/** Sent where a server of OpenAI's protocol takes no key, since some refuse a request without one. */
const PLACEHOLDER_KEY = 'qm-openai-compatible-key'
const ANTHROPIC_VERSION = '2023-06-01'

const PATHS: Record<HttpProtocol, Record<AiEndpoint, string>> = {
  openai: { models: '/models', chat: '/chat/completions' },
  anthropic: { models: '/v1/models', chat: '/v1/messages' },
  ollama: { models: '/api/tags', chat: '/api/chat' },
}

function parse(baseUrl: string, schemes: string[], refusal: string): URL {
  const text = baseUrl.trim()
  if (!URL.canParse(text) || !schemes.includes(new URL(text).protocol)) throw new Error(refusal)
  return new URL(text)
}

/** The only addresses that a page can reach: below the base URL of a service, at one of two places. */
export function endpointUrl(protocol: HttpProtocol, baseUrl: string, endpoint: AiEndpoint): URL {
  const url = parse(baseUrl, ['http:', 'https:'], I18nKey.aiChat.failure.badAddress)
  const folder = url.pathname.replace(/\/+$/, '')
  // Anthropic's address is usually given without the version, but not always.
  url.pathname = (protocol === 'anthropic' ? folder.replace(/\/v1$/, '') : folder) + PATHS[protocol][endpoint]
  return url
}

/** LM Studio offers everything about language models in one place. */
export function socketUrl(baseUrl: string): URL {
  const url = parse(baseUrl, ['ws:', 'wss:'], I18nKey.aiChat.failure.badSocketAddress)
  url.pathname = `${url.pathname.replace(/\/+$/, '')}/llm`
  return url
}

export function requestHeaders(protocol: HttpProtocol, key: string | undefined): Record<string, string> {
  const json = { 'content-type': 'application/json' }
  if (protocol === 'openai') return { ...json, authorization: `Bearer ${key ?? PLACEHOLDER_KEY}` }
  if (protocol === 'anthropic')
    return { ...json, 'anthropic-version': ANTHROPIC_VERSION, ...(key && { 'x-api-key': key }) }
  return json
}
