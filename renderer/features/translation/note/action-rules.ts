/*
 * Decides, from the stored lines and the chosen service and languages, what the translate button
 * does and which notice stands above it. The notice asks for the action first, so the two cannot
 * disagree about resuming. Nothing is kept or changed here.
 */
import { I18nKey } from '@shared/i18n/keys'
import { hasText, linesToRenew, resolveTranslationProgress } from '@shared/translation/lines'
import type { TranslationChoice, TranslationLines, TranslationMeta } from '@shared/types/records'

export interface StoredTranslation {
  /** The texts of the segments that the note shows. */
  original: string[]
  translation?: TranslationLines | null
  translationMeta?: TranslationMeta | null
}

const { actions, translate } = I18nKey.translation

/**
 * Without meta the first comparison fails and the others are not reached, so lines of unknown
 * origin count as made with another choice.
 */
const isSameTranslationConfig = (meta: TranslationMeta | null | undefined, choice: TranslationChoice) =>
  meta?.service === choice.service &&
  meta.sourceLang === choice.sourceLang &&
  meta.targetLang === choice.targetLang &&
  meta.modelKey === choice.modelKey

/** What the button would do with the stored lines, as the label's translation key. */
export function resolveManualTranslationAction(stored: StoredTranslation, choice: TranslationChoice): string {
  const { original, translation, translationMeta } = stored
  if (!translation?.some(hasText)) return translate
  const { status, staleLines } = translationMeta ?? {}
  // A stale status without a list of lines puts the whole translation in doubt and leads to a
  // restart. With a list, just those rows are in question.
  const isCurrent = isSameTranslationConfig(translationMeta, choice) && (status !== 'stale' || staleLines)
  if (!isCurrent) return actions.restartAll
  const renewed = linesToRenew(translationMeta)
  const isOpen = (index: number) => !hasText(translation[index]) || renewed.includes(index)
  // Segments without text are passed over, so a silent one never keeps a translation unfinished.
  const isMissingSome = original.some((text, index) => hasText(text) && isOpen(index))
  return isMissingSome ? actions.resumeRemaining : actions.retranslate
}

export function resolveManualTranslationNotice(
  stored: StoredTranslation,
  choice: TranslationChoice,
): { kind: 'stale' | 'resume'; progress: number } | null {
  const { status, staleLines, writtenLines } = stored.translationMeta ?? {}
  // With three spoken segments and one usable line this gives 33, with two it gives 67.
  const progress = resolveTranslationProgress(stored.original, stored.translation, staleLines)
  if (resolveManualTranslationAction(stored, choice) === actions.resumeRemaining) return { kind: 'resume', progress }
  const isOutdated = staleLines ? staleLines.length > 0 : status === 'stale'
  // A list of lines outweighs the status, and an empty list means that nothing is outdated. Where
  // writtenLines is recorded, this notice stays away.
  return isOutdated && !writtenLines && progress > 0 ? { kind: 'stale', progress } : null
}
