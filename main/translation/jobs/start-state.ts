import { createHash } from 'node:crypto'
import type { TranslationLines, TranslationMeta } from '@shared/types/records'

export interface TranslationConfig {
  service: string
  sourceLang?: string
  targetLang?: string
  modelKey: string | null
}

interface StartInput {
  sourceTexts: string[]
  existingTranslation?: TranslationLines | null
  existingMeta?: TranslationMeta | null
  nextConfig: TranslationConfig
}

export interface ManualTranslationStartState {
  mode: 'restart' | 'resume'
  sourceFingerprint: string
  /** The segments that are to be sent, in their order. */
  pendingIndexes: number[]
  /** One entry for each segment. */
  translation: TranslationLines
}

/** JSON of these texts is the same everywhere, so one digest names one transcript. */
export const computeTranslationSourceFingerprint = (sourceTexts: string[]) =>
  createHash('sha1').update(JSON.stringify(sourceTexts)).digest('hex')

export const hasText = (text: string | null | undefined) => Boolean(text?.trim())

/** Resumes when the stored lines were made from the same texts in the same way and some are missing, else starts over. */
export function resolveManualTranslationStartState(input: StartInput): ManualTranslationStartState {
  const { sourceTexts, existingTranslation, existingMeta, nextConfig } = input
  const sourceFingerprint = computeTranslationSourceFingerprint(sourceTexts)
  // A segment without text has nothing to translate, and would otherwise wait for ever.
  const translatable = sourceTexts.flatMap((text, index) => (hasText(text) ? [index] : []))
  const kept = sourceTexts.map((_, index) => {
    const line = existingTranslation?.[index] ?? null
    return hasText(line) ? line : null
  })
  const missing = translatable.filter((index) => kept[index] === null)
  if (missing.length > 0 && isMatchingMeta(existingMeta, { ...nextConfig, sourceFingerprint })) {
    return { mode: 'resume', sourceFingerprint, pendingIndexes: missing, translation: kept }
  }
  const translation = sourceTexts.map(() => null)
  return { mode: 'restart', sourceFingerprint, pendingIndexes: translatable, translation }
}

function isMatchingMeta(
  meta: TranslationMeta | null | undefined,
  next: TranslationConfig & { sourceFingerprint: string },
): boolean {
  if (!meta || meta.status === 'stale') return false
  const fields = ['service', 'sourceLang', 'targetLang', 'modelKey', 'sourceFingerprint'] as const
  return fields.every((field) => (meta[field] ?? null) === (next[field] ?? null))
}
