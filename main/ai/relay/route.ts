/*
 * Turns the target that a page names into the address, headers and key of a request. serverOf
 * finds the kind and the base URL, in the stored row or in the draft, and hands out keyFor, which
 * is asked only once the final URL is known. findRoute serves the HTTP protocols and findSocket
 * the one with a socket, and each refuses what belongs to the other.
 */
import type { AiEndpoint, AiTarget } from '@shared/ai/relay'
import { AI_SERVICE_KINDS, type AiServiceKind } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import type { AiServiceType } from '@shared/types/enums'
import { readServiceRow } from '../ai-service.action'
import { serviceKeys } from '../service-keys'
import { endpointUrl, requestHeaders, socketUrl } from './address'

interface Server {
  kind: AiServiceKind
  baseUrl: string
  /** The key for exactly this address, if there is one. */
  keyFor(address: string): Promise<string | undefined>
}

function kindOf(service: AiServiceType): AiServiceKind {
  // Looks at own properties only, so a name such as "toString" is not taken for a kind.
  if (!Object.hasOwn(AI_SERVICE_KINDS, service)) throw new Error(`Unknown AI service: ${service}`)
  return AI_SERVICE_KINDS[service]
}

/** Never from the page: kind and address come from the database, or from a form that can only list models. */
function serverOf(target: AiTarget, endpoint: AiEndpoint): Server {
  if ('serviceId' in target) {
    const { serviceId } = target
    const row = readServiceRow(serviceId)
    if (!row) throw new Error(I18nKey.aiChat.boundServiceDeleted)
    const { service, baseUrl } = row
    return { kind: kindOf(service), baseUrl, keyFor: (address) => serviceKeys.readFor(serviceId, address) }
  }
  if (endpoint !== 'models') throw new Error('A service that is not saved can only list its models')
  const { service, baseUrl, apiKey, savedId } = target.draft
  const keyFor = async (address: string) => {
    // A key typed into the form wins over the saved one. An emptied field counts as typed, so the
    // request then goes without a key.
    if (apiKey !== undefined || savedId === undefined) return apiKey?.trim() || undefined
    const key = await serviceKeys.readFor(savedId, address)
    // A key is saved, but for another address. Without this error the request would go out with no
    // key and fail less clearly.
    if (!key && (await serviceKeys.has(savedId))) throw new Error(I18nKey.aiChat.failure.keyNeeded)
    return key
  }
  return { kind: kindOf(service), baseUrl: String(baseUrl), keyFor }
}

export interface Route {
  url: URL
  headers: Record<string, string>
  /**
   * Also part of the headers, but given separately so that the caller can blank it in the answer.
   */
  key?: string
}

/** Where a request goes, and what it carries besides the page's body. */
export async function findRoute(target: AiTarget, endpoint: AiEndpoint): Promise<Route> {
  const { kind, baseUrl, keyFor } = serverOf(target, endpoint)
  const { protocol, hasApiKey } = kind
  if (!protocol || protocol === 'lmstudio') throw new Error(`No HTTP service: ${protocol}`)
  const url = endpointUrl(protocol, baseUrl, endpoint)
  // Asked with the full URL that the request will use, so key and destination cannot drift apart
  // if the row changes meanwhile.
  const key = hasApiKey ? await keyFor(url.href) : undefined
  return { url, headers: requestHeaders(protocol, key), key }
}

export function findSocket(target: AiTarget, endpoint: AiEndpoint): URL {
  const { kind, baseUrl } = serverOf(target, endpoint)
  if (kind.protocol !== 'lmstudio') throw new Error(`No service with a socket: ${kind.protocol}`)
  return socketUrl(baseUrl)
}
