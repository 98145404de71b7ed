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
  /** What stays on show until its segment, which has changed, is translated anew. */
  outdated: TranslationLines
}

/** JSON of these texts is the same everywhere, so one digest names one transcript. */
export const computeTranslationSourceFingerprint = (sourceTexts: string[]) =>
  createHash('sha1').update(JSON.stringify(sourceTexts)).digest('hex')

export const hasText = (text: string | null | undefined) => Boolean(text?.trim())

/**
 * Resumes when the stored lines were made from the same texts in the same way and some are missing, or their segments
 * have changed since. Else it starts over.
 */
export function resolveManualTranslationStartState(input: StartInput): ManualTranslationStartState {
  const { sourceTexts, existingTranslation, existingMeta, nextConfig } = input
  const sourceFingerprint = computeTranslationSourceFingerprint(sourceTexts)
  // A segment without text has nothing to translate, and would otherwise wait for ever.
  const translatable = sourceTexts.flatMap((text, index) => (hasText(text) ? [index] : []))
  const kept = sourceTexts.map((_, index) => {
    const line = existingTranslation?.[index] ?? null
    return hasText(line) ? line : null
  })
  const stale = existingTranslation?.length === sourceTexts.length ? existingMeta?.staleLines : undefined
  const open = translatable.filter((index) => kept[index] === null || stale?.includes(index))
  const config = { ...nextConfig, sourceFingerprint: stale ? existingMeta?.sourceFingerprint : sourceFingerprint }
  const isUsable = existingMeta?.status !== 'stale' || stale !== undefined
  if (open.length > 0 && isUsable && isMatchingMeta(existingMeta, config)) {
    const translation = kept.map((line, index) => (open.includes(index) ? null : line))
    const outdated = kept.map((line, index) => (open.includes(index) ? line : null))
    return { mode: 'resume', sourceFingerprint, pendingIndexes: open, translation, outdated }
  }
  const nothing = sourceTexts.map(() => null)
  return { mode: 'restart', sourceFingerprint, pendingIndexes: translatable, translation: nothing, outdated: nothing }
}

function isMatchingMeta(
  meta: TranslationMeta | null | undefined,
  next: TranslationConfig & { sourceFingerprint?: string },
): boolean {
  if (!meta) return false
  const fields = ['service', 'sourceLang', 'targetLang', 'modelKey', 'sourceFingerprint'] as const
  return fields.every((field) => (meta[field] ?? null) === (next[field] ?? null))
}
