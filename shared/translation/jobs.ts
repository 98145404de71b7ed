import type { TranslateService } from './services'

/**
 * The translation of a note's run, or of one text on trial in the settings. It holds no key: the main process uses the
 * one that it keeps.
 */
export interface ManualTranslationJobRequest {
  scope: 'note' | 'test'
  mediaId?: number
  /** Present exactly for notes. */
  runHistoryId?: number
  /** One for each segment, in their order. A note's own words count as they are when the job begins. */
  sourceTexts: string[]
  service: TranslateService
  sourceLang?: string
  targetLang?: string
  /** Of a local model; null for every other service. */
  modelKey: string | null
  timeoutMs?: number
  yandexFolderId?: string
  azureTranslatorRegion?: string
}

export interface ManualTranslationJobSnapshot {
  id: string
  scope: 'note' | 'test'
  status: 'queued' | 'running' | 'completed' | 'failed' | 'canceled'
  /** From 0 to 100, by the length of the texts. */
  progress: number
  totalSegments: number
  /** Also those that an earlier job had translated. */
  completedSegments: number
  mode: 'restart' | 'resume'
  mediaId?: number
  runHistoryId?: number
  /** A translation key, or the failure's own words. */
  errorMessage?: string
  /** Of a text on trial; a note's lines are read from its run. The empty text where there is no translation yet. */
  resultTexts?: string[]
}

/** Or waits for its turn. */
export const isJobUnderWay = ({ status }: Pick<ManualTranslationJobSnapshot, 'status'>) =>
  status === 'running' || status === 'queued'

export interface ManualTranslationJobUpdate {
  job: ManualTranslationJobSnapshot
  /** Whether the run was written just before. */
  didPersist: boolean
}
