/*
 * Styles the Base UI switch and offers it in a `ControlFrame` as `QmSwitch`, optionally followed
 * by a small decoration with its own tooltip. `QmSwitch` keeps no state: a flip calls `onChange`,
 * and the thumb moves once the caller passes the new `value`.
 */
import { Switch as Primitive } from '@base-ui/react/switch'
import { cn } from '@renderer/utils/cn'
import { type FocusEventHandler, type ReactNode, useId } from 'react'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { QmTooltipContent } from '../overlay/qm-tooltip'
import type { Styled } from '../styled'

export function Switch({ className, ...props }: Styled<Primitive.Root.Props>) {
  // At Tailwind's default scale the track is 36px wide. Less 2px of border and 2px of padding,
  // 32px remain, so a 16px thumb travels 16px to touch the other end. Change these sizes together.
  return (
    <Primitive.Root
      className={cn(
        'qm-motion-highlight inline-flex h-5 w-9 shrink-0 items-center rounded-full border border-transparent bg-input p-px data-checked:bg-primary data-disabled:cursor-not-allowed data-disabled:border-border data-disabled:bg-muted',
        className,
      )}
      {...props}
    >
      <Primitive.Thumb className="size-4 rounded-full bg-white shadow-sm transition-transform duration-200 ease-out data-checked:translate-x-4 data-checked:bg-primary-foreground data-disabled:bg-input data-disabled:shadow-none forced-colors:border" />
    </Primitive.Root>
  )
}

/** A small decoration at the end of a control or an option. */
export interface Trailing {
  content: ReactNode
  tooltip?: ReactNode
  className?: string
}

export function TrailingBox({ content, tooltip, className }: Trailing) {
  return (
    <QmTooltipContent tooltip={tooltip}>
      <span className={cn('inline-flex shrink-0 items-center', Boolean(tooltip) && 'cursor-help', className)}>
        {content}
      </span>
    </QmTooltipContent>
  )
}

export interface QmSwitchProps extends FrameProps {
  /**
   * Undefined counts as off. It is turned into false because an undefined `checked` would let the
   * primitive keep its own state.
   */
  value?: boolean
  /**
   * Gets the new state alone, without the event details that the primitive passes as a second
   * argument.
   */
  onChange?: (isOn: boolean) => void
  onBlur?: FocusEventHandler
  disabled?: boolean
  dataTestId?: string
  trailing?: Trailing
  className?: string
}

export function QmSwitch(props: QmSwitchProps) {
  const [frame, { value, onChange, onBlur, disabled, dataTestId, trailing, className }] = splitFrame(props)
  // The frame and the switch must get the same id, as the frame refers to its control by it.
  const id = useId()
  return (
    <ControlFrame {...frame} controlId={id} className={cn('gap-x-6', className)} controlClassName="flex-none">
      {(aria) => (
        <div className="flex items-center gap-1.5">
          <Switch
            {...aria}
            id={id}
            checked={value === true}
            disabled={disabled}
            data-testid={dataTestId}
            onBlur={onBlur}
            onCheckedChange={(isOn) => onChange?.(isOn)}
          />
          {trailing && <TrailingBox {...trailing} />}
        </div>
      )}
    </ControlFrame>
  )
}
