import { I18nKey } from '@shared/i18n/keys'
import type { TranslationLines, TranslationMeta } from '@shared/types/records'

export interface StoredTranslation {
  /** The texts of the segments that the note shows. */
  original: string[]
  translation?: TranslationLines | null
  translationMeta?: TranslationMeta | null
}

export type TranslationChoice = Pick<TranslationMeta, 'service' | 'sourceLang' | 'targetLang' | 'modelKey'>

const { actions, translate } = I18nKey.translation

const isFilled = (line: string | null | undefined) => Boolean(line?.trim())

/** A whole percentage, and at least 1 once there is a line. */
export function resolveTranslationProgress({ original, translation }: StoredTranslation): number {
  const completed = translation?.filter(isFilled).length ?? 0
  const total = original.filter((text, index) => isFilled(text) || isFilled(translation?.[index])).length
  return completed === 0 ? 0 : Math.min(100, Math.max(1, Math.round((completed / total) * 100)))
}

const isSameTranslationConfig = (meta: TranslationMeta | null | undefined, choice: TranslationChoice) =>
  meta?.service === choice.service &&
  meta.sourceLang === choice.sourceLang &&
  meta.targetLang === choice.targetLang &&
  meta.modelKey === choice.modelKey

/** What the button would do with the stored lines, as the label's translation key. */
export function resolveManualTranslationAction(stored: StoredTranslation, choice: TranslationChoice): string {
  const { original, translation, translationMeta } = stored
  if (!translation?.some(isFilled)) return translate
  const isCurrent = isSameTranslationConfig(translationMeta, choice) && translationMeta?.status !== 'stale'
  if (!isCurrent) return actions.restartAll
  const isMissingSome = original.some((text, index) => isFilled(text) && !isFilled(translation[index]))
  return isMissingSome ? actions.resumeRemaining : actions.retranslate
}

export function resolveManualTranslationNotice(
  stored: StoredTranslation,
  choice: TranslationChoice,
): { kind: 'stale' | 'resume'; progress: number } | null {
  const progress = resolveTranslationProgress(stored)
  if (stored.translationMeta?.status === 'stale' && progress > 0) return { kind: 'stale', progress }
  return resolveManualTranslationAction(stored, choice) === actions.resumeRemaining
    ? { kind: 'resume', progress }
    : null
}
