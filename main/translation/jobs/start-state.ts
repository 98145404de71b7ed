import { computeTranslationSourceFingerprint } from '@main/library/translation-meta'
import { hasText, linesToRenew, needsTranslating } from '@shared/translation/lines'
import type { TranslationChoice, TranslationLines, TranslationMeta } from '@shared/types/records'

interface StartInput {
  sourceTexts: string[]
  existingTranslation?: TranslationLines | null
  existingMeta?: TranslationMeta | null
  nextConfig: TranslationChoice
  /** Whether an empty line is what the user wants there. Else it is missing. */
  keepsEmptied?: boolean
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

/**
 * Resumes when the stored lines were made from the same texts in the same way and some are missing, or their segments
 * have changed since. Else it starts over.
 */
export function resolveManualTranslationStartState(input: StartInput): ManualTranslationStartState {
  const { sourceTexts, existingTranslation, existingMeta, nextConfig, keepsEmptied } = input
  const sourceFingerprint = computeTranslationSourceFingerprint(sourceTexts)
  const stale = existingTranslation?.length === sourceTexts.length ? existingMeta?.staleLines : undefined
  const config = { ...nextConfig, sourceFingerprint: stale ? existingMeta?.sourceFingerprint : sourceFingerprint }
  const isUsable = existingMeta?.status !== 'stale' || stale !== undefined
  const kept = sourceTexts.map((_, index) => {
    const line = existingTranslation?.[index] ?? null
    return hasText(line) || (keepsEmptied && line === '') ? line : null
  })
  const staleRows = new Set(linesToRenew(existingMeta))
  const isMissing = (text: string, index: number) => hasText(text) && (kept[index] === null || staleRows.has(index))
  const canResume = sourceTexts.some(isMissing) && isUsable && isMatchingMeta(existingMeta, config)

  const isOpen = canResume ? isMissing : hasText
  const translation = sourceTexts.map((text, index) => {
    if (!isOpen(text, index)) return canResume ? (kept[index] ?? null) : null
    return needsTranslating(text) ? null : text
  })
  return {
    mode: canResume ? 'resume' : 'restart',
    sourceFingerprint,
    pendingIndexes: sourceTexts.flatMap((text, index) =>
      needsTranslating(text) && isOpen(text, index) ? [index] : [],
    ),
    translation,
    outdated: translation.map(
      (line, index) => (canResume && line === null ? existingTranslation?.[index] : null) ?? null,
    ),
  }
}

function isMatchingMeta(
  meta: TranslationMeta | null | undefined,
  next: TranslationChoice & { sourceFingerprint?: string },
): boolean {
  if (!meta) return false
  const fields = ['service', 'sourceLang', 'targetLang', 'modelKey', 'sourceFingerprint'] as const
  return fields.every((field) => (meta[field] ?? null) === (next[field] ?? null))
}
