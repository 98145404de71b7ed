/*
 * Puts the sliders into a `ControlFrame`, whose aria attributes are handed on to them. The single
 * one also gets a row with its lowest, current and highest number.
 */
import { cn } from '@renderer/utils/cn'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { RangeSlider, Slider, type SliderProps, sliderFormatter, type ValuePair } from './slider'

/**
 * The row is hidden from screen readers, as the thumb already speaks its value. The middle number
 * needs a `value`: with `defaultValue` alone the current number is known just inside `Slider`.
 */
export function QmSlider(props: FrameProps & SliderProps) {
  const [frame, slider] = splitFrame(props)
  const format = sliderFormatter(slider)
  return (
    <ControlFrame {...frame} className={cn('min-h-10', slider.disabled && 'opacity-85')}>
      {(aria) => (
        <>
          <Slider {...aria} {...slider} />
          <div aria-hidden className="flex justify-between text-[10px] text-muted-foreground tabular-nums leading-3.5">
            <span>{format(slider.min ?? 0)}</span>
            {slider.value !== undefined && <span className="font-medium text-foreground">{format(slider.value)}</span>}
            <span>{format(slider.max ?? 100)}</span>
          </div>
        </>
      )}
    </ControlFrame>
  )
}

export function QmRange(props: FrameProps & SliderProps<ValuePair>) {
  const [frame, slider] = splitFrame(props)
  return (
    <ControlFrame {...frame} className={cn(slider.disabled && 'opacity-85')}>
      {(aria) => <RangeSlider {...aria} {...slider} />}
    </ControlFrame>
  )
}
