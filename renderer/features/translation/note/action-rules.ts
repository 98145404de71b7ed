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
export function resolveTranslationProgress({ original, translation, translationMeta }: StoredTranslation): number {
  const isCurrent = (line: string | null, index: number) =>
    isFilled(line) && !translationMeta?.staleLines?.includes(index)
  const completed = translation?.filter(isCurrent).length ?? 0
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
  const { status, staleLines } = translationMeta ?? {}
  const isCurrent = isSameTranslationConfig(translationMeta, choice) && (status !== 'stale' || staleLines)
  if (!isCurrent) return actions.restartAll
  const isOpen = (index: number) => !isFilled(translation[index]) || staleLines?.includes(index)
  const isMissingSome = original.some((text, index) => isFilled(text) && isOpen(index))
  return isMissingSome ? actions.resumeRemaining : actions.retranslate
}

export function resolveManualTranslationNotice(
  stored: StoredTranslation,
  choice: TranslationChoice,
): { kind: 'stale' | 'resume'; progress: number } | null {
  const progress = resolveTranslationProgress(stored)
  const { status, staleLines } = stored.translationMeta ?? {}
  if (status === 'stale' && !staleLines && progress > 0) return { kind: 'stale', progress }
  return resolveManualTranslationAction(stored, choice) === actions.resumeRemaining
    ? { kind: 'resume', progress }
    : null
}
