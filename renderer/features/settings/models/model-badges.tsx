/*
 * Picks and draws the small labels beside a model's title. `ModelBadges` derives a speed tier from
 * the model's family, adds what a benchmark found out about this machine, and ends with the badges
 * of the model's entry. Each of them is drawn by `Pill`, which translates the label.
 */
import { Badge, type BadgeProps } from '@renderer/components/display/badge'
import { QmTooltipContent } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { ModelLibraryHint } from '@renderer/features/downloads/recommendation/hints'
import {
  buildRecommendationBadgeLabelKey,
  formatModelLibraryRecommendation,
} from '@renderer/features/downloads/recommendation/texts'
import { I18nKey } from '@shared/i18n/keys'
import { MODEL_BADGE_LABEL_KEYS, type ModelBadge } from '@shared/models/manifest'
import { isMlEngineAsrModel, MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import type { ModelEntry } from './model-entries'

const texts = I18nKey.settings.recommendation.badges

/**
 * The keys are also the tier names of `ModelSpeedTier`, and `as const` keeps the variants literal,
 * so that a tier can be spread into `Pill` as it is.
 */
const SPEED_TIERS = {
  blazing: { label: texts.speedBlazing, variant: 'green' },
  fast: { label: texts.speedFast, variant: 'blue' },
  normal: { label: texts.speedNormal, variant: 'secondary' },
  slow: { label: texts.speedSlow, variant: 'amber' },
} as const

type ModelSpeedTier = keyof typeof SPEED_TIERS

/**
 * The `Record` type demands a style for each badge known at compile time. Names that arrive at run
 * time can still be absent, so filter them before looking them up here.
 */
const BADGE_CONFIG: Record<ModelBadge, { variant: BadgeProps['variant']; tip: string }> = {
  recommended: { variant: 'green', tip: texts.modelRecommendedTip },
  fast: { variant: 'green', tip: texts.modelFastTip },
  compact: { variant: 'blue', tip: texts.modelCompactTip },
  'high-quality': { variant: 'purple', tip: texts.modelHighQualityTip },
  chinese: { variant: 'purple', tip: texts.modelChineseTip },
  new: { variant: 'blue', tip: texts.modelNewTip },
  unverified: { variant: 'amber', tip: texts.unverifiedTip },
}

/** Whisper models have none: their speed depends too much on the machine. */
export function getPerformanceProfile(
  model: string,
): { fileTranscription: ModelSpeedTier; realtimeTranscription: ModelSpeedTier } | undefined {
  if (isSherpaOnnxModel(model)) return { fileTranscription: 'blazing', realtimeTranscription: 'blazing' }
  // The enum's values are widened to strings, since `includes` would otherwise refuse a plain
  // string.
  const runsOnMlEngine = Object.values<string>(MlEngineAsrModel).includes(model)
  return runsOnMlEngine ? { fileTranscription: 'normal', realtimeTranscription: 'normal' } : undefined
}

/**
 * `badge` is spread last, so a caller's `className` or `size` replaces the default and isn't
 * merged with it. `label` is translated here, while `tip` is handed on as it came.
 */
export function Pill({ label, tip, ...badge }: BadgeProps & { label: string; tip?: string }) {
  const t = useI18n()
  return (
    <QmTooltipContent tooltip={tip}>
      <Badge size="xs" shape="pill" className="px-1.5" {...badge}>
        {t(label)}
      </Badge>
    </QmTooltipContent>
  )
}

export function ModelBadges({ entry: { model, badges = [] }, hint }: { entry: ModelEntry; hint?: ModelLibraryHint }) {
  const t = useI18n()
  // Undefined for a model outside the two families, which then gets no speed badge. The realtime
  // tier isn't shown here.
  const tier = getPerformanceProfile(model)?.fileTranscription
  // What was measured on this machine takes the place of the general recommendation, which may say the opposite.
  const general = hint ? badges.filter((name) => name !== 'recommended') : badges
  // A manifest may name badges that this version doesn't know.
  const known = general.filter((name) => Object.hasOwn(BADGE_CONFIG, name))
  // With a hint, `['recommended', 'new']` leaves only `new` after the hint's own badge.
  return (
    <>
      {tier && <Pill {...SPEED_TIERS[tier]} data-testid="settings-download-model-speed-badge" />}
      {isMlEngineAsrModel(model) && <Pill variant="purple" label={texts.mlEngine} />}
      {hint && (
        <Pill
          variant={hint.tone}
          label={buildRecommendationBadgeLabelKey(hint.tone)}
          tip={formatModelLibraryRecommendation({ hint, t })}
          data-testid="settings-download-model-recommendation-badge"
        />
      )}
      {known.map((name) => (
        <Pill
          key={name}
          {...BADGE_CONFIG[name]}
          label={MODEL_BADGE_LABEL_KEYS[name]}
          data-testid={`settings-download-model-badge-${name}`}
        />
      ))}
    </>
  )
}
