/*
 * Shows a labelled slider for a fraction with its percentage beside it; the value lives with the
 * caller, which hears of changes through onChange.
 */
import { Slider } from '@renderer/components/choice/slider'
import { useI18n } from '@renderer/components/text/use-i18n'

interface CaptionSliderControlProps {
  label: string
  min: number
  max: number
  value: number
  onChange: (value: number) => void
}

/**
 * 0.85 reads as 85%. The rounding hides float noise: 0.57 * 100 gives 56.99999999999999.
 */
const percent = (value: number) => `${Math.round(value * 100)}%`

export function CaptionSliderControl({ label, value, ...slider }: CaptionSliderControlProps) {
  const name = useI18n()(label)
  return (
    <div className="flex items-center gap-3 text-xs">
      <span className="shrink-0">{name}</span>
      <Slider {...slider} aria-label={name} step={0.01} value={value} formatValue={percent} />
      <span className="w-9 shrink-0 text-right tabular-nums">{percent(value)}</span>
    </div>
  )
}
