/*
 * Puts recommendation badges on model pickers and on the GPU switch. The rules in hints decide
 * whether there is something to say, the helpers in texts word it, and the code here joins the two
 * into a trailing element with a tooltip. Where no hint applies, the option or switch is left as
 * it was.
 */
import type { Trailing } from '@renderer/components/choice/switch'
import { Badge } from '@renderer/components/display/badge'
import type { ComboboxData, ComboboxItem } from '@renderer/components/picker/combobox-data'
import type { Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import {
  type RecommendationTone,
  resolveModelLibraryRecommendation,
  resolveSelectedDefaultModelRecommendation,
  resolveWhisperComputeRecommendation,
  type WithProfile,
} from './hints'
import {
  formatDefaultModelOptionRecommendation,
  formatModelLibraryRecommendation,
  formatWhisperComputeRecommendation,
  resolveModelLibraryRecommendationBadgeMeta,
  translateWithFallback,
} from './texts'

const pill = ({ label, variant }: { label: string; variant: RecommendationTone }) => (
  <Badge variant={variant} size="xs" shape="pill">
    {label}
  </Badge>
)

/**
 * The options may mix single items with groups. A group keeps its other fields and has its items
 * mapped, so callers need not care about the nesting. New arrays are made and the given ones stay
 * unchanged.
 */
export function mapComboboxDataItems(options: ComboboxData, map: (item: ComboboxItem) => ComboboxItem): ComboboxData {
  return options.map((entry) => ('group' in entry ? { ...entry, items: entry.items.map(map) } : map(entry)))
}

/**
 * Builds a decorator from a rule and its wording. The type parameter binds the two, so a rule
 * cannot be paired with a text made for another kind of hint.
 */
function decoratorOf<Hint extends { tone: RecommendationTone }>(
  resolve: (question: WithProfile & { model: string }) => Hint | undefined,
  format: (input: { hint: Hint; t: Translate }) => string,
) {
  return ({ options, recommendationProfile, t }: WithProfile & { options: ComboboxData; t: Translate }) => {
    // Returns the very same array, so a picker without a profile sees no change.
    if (!recommendationProfile) return options
    return mapComboboxDataItems(options, (item) => {
      const hint = resolve({ model: item.value, recommendationProfile })
      // An item without a hint keeps the trailing element it may already have; with one, it is
      // replaced.
      if (!hint) return item
      const content = pill(resolveModelLibraryRecommendationBadgeMeta(hint, t))
      return { ...item, trailing: { content, tooltip: format({ hint, t }), showInTrigger: true } }
    })
  }
}

export const decorateModelLibraryOptionsWithRecommendation = decoratorOf(
  resolveModelLibraryRecommendation,
  formatModelLibraryRecommendation,
)

/**
 * Uses the same badges as the model library; the tooltip differs, as it speaks of a model that is
 * chosen as the default.
 */
export const decorateDefaultModelOptionsWithRecommendation = decoratorOf(
  resolveSelectedDefaultModelRecommendation,
  formatDefaultModelOptionRecommendation,
)

/** For the GPU switch. A choice that matches the recommendation shows nothing. */
export function buildWhisperComputeRecommendationTrailing({
  t,
  ...question
}: WithProfile & { useGpu?: boolean; t: Translate }): Trailing | undefined {
  const hint = resolveWhisperComputeRecommendation(question)
  // Covers two cases at once: no profile, and a setting that matches. With the GPU recommended and
  // switched off, the warning remains.
  if (hint?.tone !== 'warning') return undefined
  const label = translateWithFallback(t, I18nKey.settings.recommendation.badges.currentMismatch)
  return { content: pill({ label, variant: 'warning' }), tooltip: formatWhisperComputeRecommendation({ hint, t }) }
}
