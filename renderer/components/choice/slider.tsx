/*
 * Builds sliders with one or two thumbs on the Base UI primitive. `Slider` and `RangeSlider` hold
 * the current value and share `SliderTrack`, which sends each move to that state first and then to
 * the caller. Every thumb looks after its own tooltip, following hover, keyboard focus and
 * dragging.
 */
import { Slider as Primitive } from '@base-ui/react/slider'
import { cn } from '@renderer/utils/cn'
import { type FocusEventHandler, useEffect, useState } from 'react'
import type { ControlAria } from '../frame/control-frame'
import { Tooltip, TooltipContent } from '../overlay/tooltip'
import type { Styled } from '../styled'
import { useFollowedState } from '../use-followed-state'

export type ValuePair = [low: number, high: number]

/**
 * Taken out of the primitive's props because they are declared anew below or handled inside
 * `SliderTrack`.
 */
type Replaced = 'value' | 'defaultValue' | 'onChange' | 'onValueChange' | 'onValueCommitted' | 'onBlur'

export interface SliderProps<Value = number> extends Omit<Styled<Primitive.Root.Props>, Replaced> {
  value?: Value
  defaultValue?: Value
  /** While the thumb moves, and once more when it is let go. */
  onChange?: (value: Value) => void
  /**
   * Called after the last `onChange`, with the same value.
   */
  onChangeEnd?: (value: Value) => void
  /**
   * Sits on the root, where React lets blur bubble up, so it also fires when the focus goes from
   * one thumb to the other.
   */
  onBlur?: FocusEventHandler
  showTooltip?: boolean
  formatValue?: (value: number) => string
  formatTooltip?: (value: number) => string
}

/**
 * The thumb's spoken text and its tooltip share this format. `formatValue` wins over
 * `formatTooltip`, and with neither 0.5 reads "0.5".
 */
export const sliderFormatter = (props: Pick<SliderProps, 'formatValue' | 'formatTooltip'>) =>
  props.formatValue ?? props.formatTooltip ?? String

export function Slider({ value, defaultValue, ...props }: SliderProps) {
  // `??` lets a given 0 stand. With neither value nor default, a `min` of 10 starts the thumb at
  // 10.
  const [current, setCurrent] = useFollowedState(value ?? defaultValue ?? props.min, 0)
  return <SliderTrack {...props} value={current} onMove={setCurrent} />
}

export function RangeSlider({ value, defaultValue = [0, 100], ...props }: SliderProps<ValuePair>) {
  const [current, setCurrent] = useFollowedState(value, defaultValue)
  return <SliderTrack {...props} value={current} onMove={setCurrent} />
}

function SliderTrack<Value extends number | ValuePair>(
  props: Omit<SliderProps<Value>, 'defaultValue'> & { value: Value; onMove: (value: Value) => void },
) {
  const { value, onMove, onChange, onChangeEnd, showTooltip, formatValue, formatTooltip, className, ...others } = props
  // The names go to the thumbs, since those take the focus. The rest stays on the root.
  const { 'aria-label': name, 'aria-labelledby': namedBy, 'aria-describedby': describedBy, ...root } = others
  // A list for both kinds, so one thumb is drawn per number. Its length also tells a single
  // slider, whose bar gets a rounded start.
  const values: number[] = typeof value === 'number' ? [value] : value

  // The primitive answers in the shape it was given, a number or a list, which is what the casts
  // rely on.
  function move(next: number | readonly number[]) {
    onMove(next as Value)
    onChange?.(next as Value)
  }

  return (
    <Primitive.Root
      {...root}
      value={value as number | ValuePair}
      thumbCollisionBehavior="none"
      className={cn('w-full data-disabled:pointer-events-none data-disabled:opacity-80', className)}
      onValueChange={move}
      onValueCommitted={(next) => {
        // Goes through `move` again, so the state holds the final value before `onChangeEnd` is
        // called.
        move(next)
        onChangeEnd?.(next as Value)
      }}
    >
      {/* Half a thumb of padding keeps the thumb inside. The line reaches into it on both sides. */}
      <Primitive.Control className="flex h-5 w-full touch-none select-none items-center px-1.75">
        <Primitive.Track className="before:-inset-x-1.75 h-1 w-full before:absolute before:inset-y-0 before:rounded-full before:bg-input data-disabled:before:bg-border">
          <Primitive.Indicator
            className={cn(
              'bg-foreground data-disabled:bg-control',
              values.length === 1 &&
                'before:-start-1.75 before:absolute before:inset-y-0 before:w-1.75 before:rounded-s-full before:bg-inherit',
            )}
          />
          {values.map((number, index) => (
            <Thumb
              key={index}
              index={index}
              text={sliderFormatter(props)(number)}
              hasTooltip={Boolean(showTooltip) && !root.disabled}
              aria={{ 'aria-label': name, 'aria-labelledby': namedBy, 'aria-describedby': describedBy }}
            />
          ))}
        </Primitive.Track>
      </Primitive.Control>
    </Primitive.Root>
  )
}

interface ThumbProps {
  index: number
  text: string
  hasTooltip: boolean
  aria: ControlAria
}

function Thumb({ index, text, hasTooltip, aria }: ThumbProps) {
  // State rather than a ref: setting it renders again, and the tooltip then gets its anchor.
  const [element, setElement] = useState<HTMLElement | null>(null)
  const [isHovered, setIsHovered] = useState(false)
  // True for focus that the browser marks as visible and that did not come with a drag.
  const [hasKeyboard, setHasKeyboard] = useState(false)
  const [isDragging, setIsDragging] = useState(false)

  useEffect(() => {
    if (!isDragging) return
    const listening = new AbortController()
    // Listens on the window because the pointer may be let go far from the thumb. `pointercancel`
    // covers a touch that the browser takes over.
    for (const end of ['pointerup', 'pointercancel']) {
      window.addEventListener(end, () => setIsDragging(false), { signal: listening.signal })
    }
    // Removes both listeners at once, also when the thumb unmounts during a drag.
    return () => listening.abort()
  }, [isDragging])

  return (
    <>
      <Primitive.Thumb
        {...aria}
        ref={setElement}
        index={index}
        getAriaValueText={() => text}
        className="size-3.5 rounded-full border border-control bg-white shadow-sm outline-ring outline-offset-2 transition-[scale] duration-150 hover:scale-104 has-focus-visible:outline-2 data-disabled:border-input data-disabled:bg-muted"
        onPointerEnter={() => setIsHovered(true)}
        onPointerLeave={() => setIsHovered(false)}
        onPointerDown={() => {
          // From here the drag holds the tooltip open, so it closes on release unless the pointer
          // has entered the thumb anew.
          setIsHovered(false)
          setHasKeyboard(false)
          setIsDragging(true)
        }}
        onFocus={(event) => setHasKeyboard(!isDragging && event.target.matches(':focus-visible'))}
        onBlur={() => setHasKeyboard(false)}
      />
      {hasTooltip && (
        <Tooltip open={isHovered || hasKeyboard || isDragging}>
          <TooltipContent
            anchor={element}
            className="bg-foreground px-1.5 py-0.5 font-medium text-[10px] text-background tabular-nums"
          >
            {text}
          </TooltipContent>
        </Tooltip>
      )}
    </>
  )
}
