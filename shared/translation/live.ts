import type { LiveScope } from '@shared/types/live-scope'
import type { OpusMtModelInfo } from './opus-mt'
import type { TranslateService } from './services'

/** Live sources as the translation names them. */
export type TranslationScope = 'realtime-microphone' | 'realtime-app' | 'global-realtime'

export const TRANSLATION_SCOPES: Record<LiveScope, TranslationScope> = {
  microphone: 'realtime-microphone',
  app: 'realtime-app',
  global: 'global-realtime',
}

export const LIVE_SCOPES: Record<TranslationScope, LiveScope> = {
  'realtime-microphone': 'microphone',
  'realtime-app': 'app',
  'global-realtime': 'global',
}

export interface TranslationTask {
  /** The segment's id. */
  id: string
  text: string
}

/** Holds no key: the main process knows them. */
export interface RealtimeTranslationConfig {
  service: TranslateService
  /** Empty or "auto" lets the service detect it. */
  sourceLang?: string
  targetLang: string
  timeoutMs: number
  yandexFolderId?: string
  azureTranslatorRegion?: string
  /** None while local models are switched off. */
  opusMTModel?: OpusMtModelInfo | null
}

export interface RealtimeTranslationRequest {
  scope: TranslationScope
  tasks: TranslationTask[]
  config: RealtimeTranslationConfig
  /** Comes back with the outcome, so that a window can tell the outcome of earlier settings. */
  configKey?: string
}

/** What a window wants of a live session: whether its sentences are translated, and how. */
export interface RealtimeTranslationPolicy {
  enabled: boolean
  config?: RealtimeTranslationConfig | null
  configKey?: string
}

export interface RealtimeTranslationResult {
  scope: TranslationScope
  configKey?: string
  items: (TranslationTask & { translation: string })[]
  /** These have the empty text for their translation. */
  failedIds: string[]
}

export interface RealtimeTranslationFailure extends TranslationFailureFields {
  scope: TranslationScope
  configKey?: string
  items: TranslationTask[]
}

export interface RealtimeTranslationState {
  scope: TranslationScope
  enabled: boolean
}

export const REALTIME_TRANSLATION_ERROR_KINDS = [
  'proxy',
  'timeout',
  'network',
  'auth',
  'quota',
  'unsupported-language',
  'text-too-long',
  'service-unavailable',
  'unknown',
] as const

export type TranslationErrorKind = (typeof REALTIME_TRANSLATION_ERROR_KINDS)[number]

export const isRealtimeTranslationErrorKind = (kind: unknown): kind is TranslationErrorKind =>
  REALTIME_TRANSLATION_ERROR_KINDS.some((known) => known === kind)

export interface TranslationFailureFields {
  /** A translation key where the failure is understood. */
  errorMessage: string
  errorDetails?: string
  errorKind?: TranslationErrorKind
  /** Tells one failure from another, so that the same one is reported once. */
  errorFingerprint?: string
}
