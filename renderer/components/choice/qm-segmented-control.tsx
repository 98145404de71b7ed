/*
 * Offers one choice among segments, each a native radio input laid invisibly over its label, so
 * the browser supplies the keyboard handling. The chosen value belongs to the caller: picking a
 * segment calls `onChange`, and the look follows when the new `value` comes in. The indicator is
 * then rendered in another label, and a layout effect makes it glide there from the old one.
 */
import { motionBezier, motionDuration, prefersReducedMotion } from '@renderer/styles/motion'
import { cn } from '@renderer/utils/cn'
import { type ComponentType, type FocusEventHandler, type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { QmTooltipContent } from '../overlay/qm-tooltip'
import { translateNode, useI18n } from '../text/use-i18n'

export interface SegmentOption<Value extends string = string> {
  value: Value
  label: ReactNode
  icon?: ComponentType<{ size?: number }>
  tooltip?: ReactNode
  /** The tooltip when there is no other. */
  description?: ReactNode
  disabled?: boolean
}

/**
 * A bare text serves as both value and label: `'day'` becomes `{ value: 'day', label: 'day' }`.
 */
export function normalizeOption<Value extends string>(option: Value | SegmentOption<Value>): SegmentOption<Value> {
  return typeof option === 'string' ? { value: option, label: option } : option
}

export interface QmSegmentedControlProps<Value extends string> extends FrameProps {
  /**
   * Values must be unique, since they serve as React keys and as part of the input ids.
   */
  data: readonly (Value | SegmentOption<Value>)[]
  /**
   * When it is undefined or matches no option, no segment is chosen and no indicator is drawn.
   */
  value?: Value
  onChange?: (value: Value) => void
  onBlur?: FocusEventHandler
  disabled?: boolean
  size?: 'sm' | 'xs'
  fullwidth?: boolean
  className?: string
  name?: string
  optionInputTestIdPrefix?: string
}

/** Lets the indicator, which is drawn anew inside the chosen segment, arrive from the segment chosen before. */
function useGlidingIndicator(value: string | undefined) {
  const indicator = useRef<HTMLSpanElement>(null)
  // The label that last held the indicator. It has to be remembered, as the old indicator is gone
  // when the effect runs.
  const lastSegment = useRef<HTMLElement>(null)
  // A layout effect runs before the browser paints, so the indicator is not seen at its goal
  // before the glide starts.
  useLayoutEffect(() => {
    if (value === undefined || !indicator.current) return
    const [from, to] = [lastSegment.current, indicator.current.parentElement]
    // Stored ahead of the checks below, so that a first choice or one with reduced motion still
    // becomes the start of the next glide.
    lastSegment.current = to
    if (!from?.isConnected || !to || from === to || prefersReducedMotion()) return
    // The indicator already sits in its new place, so the glide starts from an offset. From a
    // segment at 10px, 60px wide, to one at 74px, 80px wide, it moves from -64px to 0 and grows
    // from 60px to 80px.
    const [start, end] = [from.getBoundingClientRect(), to.getBoundingClientRect()]
    // The optional call skips the glide where the DOM has no `animate`. It counts in milliseconds,
    // hence the factor.
    indicator.current.animate?.(
      { translate: [`${start.left - end.left}px`, '0px'], width: [`${start.width}px`, `${end.width}px`] },
      { duration: motionDuration.base * 1000, easing: motionBezier.enter },
    )
  }, [value])
  return indicator
}

export function QmSegmentedControl<Value extends string = string>(props: QmSegmentedControlProps<Value>) {
  const [frame, { data, value, size = 'sm', fullwidth = true, optionInputTestIdPrefix, ...control }] = splitFrame(props)
  const t = useI18n()
  // Keeps the input ids, and the group name when none is given, apart from those of another
  // control with the same values.
  const id = useId()
  const indicator = useGlidingIndicator(value)

  function segment(option: SegmentOption<Value>) {
    const isChosen = option.value === value
    const isDisabled = control.disabled || option.disabled
    const hint = option.tooltip ?? option.description
    const label = translateNode(t, option.label)
    // An empty label, as for a segment with just an icon, borrows the hint as its name if that is
    // text. With a label that is not text the name stays undefined, and the linked `<label>`
    // provides it.
    const name = typeof label === 'string' ? label || (typeof hint === 'string' ? t(hint) : undefined) : undefined
    return (
      <QmTooltipContent key={option.value} tooltip={hint}>
        <div data-value={option.value} className={cn('relative min-w-0', fullwidth && 'flex-auto')}>
          <input
            type="radio"
            id={`${id}-${option.value}`}
            // Without a shared name the arrow keys would not move the choice.
            name={control.name ?? id}
            value={option.value}
            aria-label={name}
            data-testid={optionInputTestIdPrefix && `${optionInputTestIdPrefix}-${option.value}`}
            checked={isChosen}
            disabled={isDisabled}
            className="peer absolute inset-0 z-2 size-full opacity-0 disabled:cursor-not-allowed"
            onChange={() => control.onChange?.(option.value)}
            onBlur={control.onBlur}
          />
          <label
            htmlFor={`${id}-${option.value}`}
            className={cn(
              'qm-motion-highlight relative flex select-none items-center justify-center rounded-md px-2 font-medium text-muted-foreground text-xs outline-ring peer-focus-visible:outline-2',
              size === 'sm' ? 'h-6' : 'h-5',
              isChosen && 'font-semibold',
              isDisabled ? 'opacity-60' : isChosen ? 'text-primary' : 'peer-hover:bg-accent peer-hover:text-foreground',
            )}
          >
            {isChosen && (
              <span
                ref={indicator}
                aria-hidden
                data-testid="qm-segmented-control-indicator"
                data-value={option.value}
                className={cn(
                  'absolute inset-y-0 left-0 w-full rounded-md shadow-xs ring-1 ring-border forced-colors:border',
                  isDisabled ? 'bg-muted' : 'bg-background',
                )}
              />
            )}
            <span className="relative z-1 flex min-w-0 items-center gap-1">
              {option.icon && <option.icon size={14} />}
              {label !== '' && (
                // The hidden bold copy keeps the widths the same whichever segment is chosen.
                <span
                  data-label={typeof label === 'string' ? label : undefined}
                  className="truncate after:invisible after:block after:h-0 after:font-semibold after:content-[attr(data-label)]"
                >
                  {label}
                </span>
              )}
            </span>
          </label>
        </div>
      </QmTooltipContent>
    )
  }

  return (
    <ControlFrame
      {...frame}
      className={cn('min-h-0', fullwidth && 'w-full', control.className)}
      controlClassName={cn(!fullwidth && 'flex-initial')}
    >
      {(aria) => (
        <div
          role="radiogroup"
          {...aria}
          className={cn(
            'isolate flex items-center gap-1 overflow-hidden rounded-lg bg-muted px-1',
            size === 'sm' ? 'h-8' : 'h-7',
          )}
        >
          {data.map(normalizeOption).map(segment)}
        </div>
      )}
    </ControlFrame>
  )
}
