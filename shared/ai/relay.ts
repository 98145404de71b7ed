import type { AiServiceType } from '@shared/types/enums'

/** What a service offers: its models, or an answer. */
export type AiEndpoint = 'models' | 'chat'

/** The form of a service before it is saved. Without a typed key it may name the saved service whose key it means. */
export interface AiServiceDraft {
  service: AiServiceType
  baseUrl: string
  apiKey?: string
  savedId?: number
}

/** Whom a page wants to reach. A draft can only list models. */
export type AiTarget = { serviceId: number } | { draft: AiServiceDraft }

export interface AiResponseHead {
  status: number
  contentType: string
  /** How long a busy service wants to be left alone. */
  retryAfter?: string
}
