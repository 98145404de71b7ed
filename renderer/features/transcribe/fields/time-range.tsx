import { RangeSlider } from '@renderer/components/choice/slider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { getDurationByMillis } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'

type Stretch = [start: number, length: number]

interface TimeRangeProps {
  value?: Stretch
  onChange: (stretch: Stretch) => void
  fileDuration: number
  disabled?: boolean
}

const clock = (seconds: number) => getDurationByMillis(seconds * 1000)
export const describeStretch = ([start, length]: Stretch) => `${clock(start)} – ${clock(start + length)}`

/**
 * People choose a start and an end; the parameters, like the engine, hold a start and a length. The handles stay a
 * second apart, because the engine reads a length of 0 as "all the rest".
 */
export function TimeRange({ value, onChange, fileDuration, disabled }: TimeRangeProps) {
  const t = useI18n()
  const max = Math.ceil(fileDuration)
  const [start = 0, length = 0] = value ?? []
  const from = Math.min(start, max - 1)
  const to = length ? Math.min(Math.ceil(start + length), max) : max
  return (
    <div>
      <RangeSlider
        aria-label={t(I18nKey.params.offsetRange)}
        {...{ max, disabled }}
        min={0}
        step={1}
        minStepsBetweenValues={1}
        value={[from, to]}
        formatValue={clock}
        onChange={([first, last]) => onChange([first, last - first])}
      />
      <p className="text-center text-xs tabular-nums">{describeStretch([from, to - from])}</p>
    </div>
  )
}
