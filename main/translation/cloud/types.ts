export interface TranslateOptions {
  /** As the service writes it. */
  to: string
  /** None or "auto" lets the service detect it. */
  from?: string
  apiKey: string
  /** Microsoft Azure's. */
  region?: string
  /** Yandex's. */
  folderId?: string
  /** For whoever knows what to do with texts that get no answer. Else it is a failure when none gets one. */
  mayBeEmpty?: boolean
  /** They are asked for once more, since they got no answer while others did, and may stay without one. */
  isRepeat?: boolean
}

/** Answers one text for each, in their order. */
export type TranslateTexts = (texts: string[], options: TranslateOptions, signal: AbortSignal) => Promise<string[]>
