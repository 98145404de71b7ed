/*
 * Lets a number be typed or stepped while the owner hears only of numbers within the bounds. Text
 * on its way to a valid number lives in a pending state, which takes precedence over the owner's
 * value for display and stepping. Typing, arrow keys and buttons all pass through one function
 * that stores the pending text and reports the number if it fits. Blur settles what is left and
 * clears the pending state, so the field shows the owner's value again.
 */
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { ChevronDown, ChevronUp } from 'lucide-react'
import { type FocusEvent, type KeyboardEvent, type ReactNode, useState } from 'react'
import { NumericFormat, type NumericFormatProps } from 'react-number-format'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { useI18n } from '../text/use-i18n'

export interface NumberInputProps
  extends Omit<NumericFormatProps, 'value' | 'defaultValue' | 'onValueChange' | 'min' | 'max'> {
  value?: number | string
  defaultValue?: number
  min?: number
  max?: number
  /** The step of the buttons and the arrow keys. */
  stepper?: number
  /** Never gets a number outside the bounds. */
  onValueChange?: (value: number) => void
  /** What leaving the field does with a number outside the bounds. */
  invalidBlurBehavior?: 'clamp' | 'restore'
  leftSection?: ReactNode
  rightSection?: ReactNode
}

const finite = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : undefined)

/**
 * Counts the digits behind the point: 2 for 0.05, 0 for 12.
 */
const decimalsOf = (number: number) => String(number).split('.')[1]?.length ?? 0

export function NumberInput(props: NumberInputProps) {
  const { value, defaultValue, min, max, stepper = 1, onValueChange, invalidBlurBehavior = 'clamp', ...others } = props
  const { leftSection, rightSection, suffix, className, disabled, onFocus, onBlur, onKeyDown, ...field } = others
  const t = useI18n()
  const committed = value ?? defaultValue
  // What is being typed, which may not be a number that the owner can have yet.
  const [pending, setPending] = useState<{ text: string; number?: number }>()
  const [seen, setSeen] = useState(committed)
  // Runs during render, so React renders again with the corrected state before the old text can
  // show. Pending text survives when the new value is the number just typed, which keeps a
  // trailing zero as in 0.50 while the owner holds 0.5. Object.is also treats NaN as equal to
  // itself; with a plain comparison NaN would set state on each render without end.
  if (!Object.is(seen, committed)) {
    setSeen(committed)
    if (pending?.number !== committed) setPending(undefined)
  }

  // A missing bound counts as infinite, so it never limits.
  const clamp = (number: number) => Math.min(max ?? Infinity, Math.max(min ?? -Infinity, number))
  // An emptied field has pending text but no number, so stepping continues from the owner's value:
  // 300, cleared and stepped up by 1, gives 301.
  const current = pending?.number ?? finite(typeof committed === 'string' ? Number(committed) : committed) ?? 0

  function type(text: string, number?: number) {
    setPending({ text, number })
    // A number is within the bounds exactly when clamping leaves it unchanged. With a min of 5,
    // the 1 of 12 is only kept as pending text, and 12 is reported.
    if (number !== undefined && clamp(number) === number) onValueChange?.(number)
  }

  function step(direction: 1 | -1) {
    // Or the parts of a decimal number that no computer can store would show.
    const decimals = Math.max(decimalsOf(current), decimalsOf(stepper))
    // 0.55 + 0.05 yields 0.6000000000000001; rounding to two decimals and converting back gives
    // 0.6. Clamping comes last, so a step from 0 with a min of 5 lands on 5.
    const next = clamp(Number((current + direction * stepper).toFixed(decimals)))
    type(String(next), next)
  }

  function handleKey(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key === 'ArrowUp' || event.key === 'ArrowDown') {
      // Otherwise the arrow key would also move the caret within the text.
      event.preventDefault()
      step(event.key === 'ArrowUp' ? 1 : -1)
    }
    onKeyDown?.(event)
  }

  function handleBlur(event: FocusEvent<HTMLInputElement>) {
    if (pending?.number !== undefined) {
      const next = clamp(pending.number)
      // With a max of 3600, a pending 9999 is reported as 3600 under clamp. Under restore nothing
      // is reported, and the field falls back to the last value the owner accepted.
      const isWanted = next === pending.number || invalidBlurBehavior === 'clamp'
      if (isWanted && next !== committed) onValueChange?.(next)
    }
    setPending(undefined)
    onBlur?.(event)
  }

  // A button is disabled at its bound, while the arrow key still works there and reports the bound
  // again.
  const steppers = [
    { direction: 1, Icon: ChevronUp, name: I18nKey.kit.increase, isAtEnd: max !== undefined && current >= max },
    { direction: -1, Icon: ChevronDown, name: I18nKey.kit.decrease, isAtEnd: min !== undefined && current <= min },
  ] as const
  return (
    <div
      data-disabled={disabled || undefined}
      data-invalid={field['aria-invalid'] || undefined}
      className={cn(
        'qm-field qm-control-disabled qm-motion-highlight flex h-8 items-center overflow-hidden text-xs',
        className,
      )}
    >
      {leftSection && <span className="flex pl-2.5 text-muted-foreground">{leftSection}</span>}
      <NumericFormat
        role="spinbutton"
        aria-valuenow={(pending?.text ?? committed ?? '') === '' ? undefined : current}
        aria-valuemin={min}
        aria-valuemax={max}
        autoComplete="off"
        {...field}
        value={pending?.text ?? committed ?? ''}
        valueIsNumericString
        // Many keyboards have only a comma in their number block.
        allowedDecimalSeparators={['.', ',']}
        disabled={disabled}
        className="h-full w-full min-w-0 px-2.5 tabular-nums outline-none placeholder:text-muted-foreground"
        onValueChange={(entry, { event }) => event && type(entry.value, finite(entry.floatValue))}
        onKeyDown={handleKey}
        onBlur={handleBlur}
        onFocus={(event) => {
          // Selecting the whole number lets the first typed digit replace it.
          event.target.select()
          onFocus?.(event)
        }}
      />
      {/* Not in the text: a click there would select nothing, and what is typed would join the number. */}
      {suffix && <span className="shrink-0 whitespace-pre pr-2.5 text-muted-foreground">{suffix.trim()}</span>}
      <div className="flex h-full shrink-0 flex-col divide-y border-l">
        {steppers.map(({ direction, Icon, name, isAtEnd }) => (
          <button
            key={name}
            type="button"
            tabIndex={-1}
            aria-label={t(name)}
            disabled={disabled || isAtEnd}
            className="qm-motion-highlight grid w-6 flex-1 place-items-center text-muted-foreground enabled:hover:bg-accent disabled:text-input"
            onClick={() => step(direction)}
          >
            <Icon size={12} />
          </button>
        ))}
      </div>
      {rightSection && <span className="flex shrink-0 px-2.5 text-muted-foreground">{rightSection}</span>}
    </div>
  )
}

/**
 * className styles the frame and buttonClassName the number box itself. The field's own props are
 * spread after the frame's aria attributes, so they win where both set one.
 */
export function QmNumberInput(props: FrameProps & NumberInputProps & { buttonClassName?: string }) {
  const [frame, { className, buttonClassName, ...field }] = splitFrame(props)
  return (
    <ControlFrame {...frame} className={className}>
      {(aria) => <NumberInput aria-required={frame.required} {...aria} {...field} className={buttonClassName} />}
    </ControlFrame>
  )
}
