/*
 * Provides a bare multi-line field and a framed version of it that reports text instead of events.
 * The framed one splits its props, translates the placeholder key and renders the bare one inside
 * the frame.
 */
import { cn } from '@renderer/utils/cn'
import type { ComponentProps } from 'react'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { useI18n } from '../text/use-i18n'
import type { FieldAttributes } from './qm-input'

type TextareaProps = ComponentProps<'textarea'>

/**
 * The remaining props are spread last, so a caller can turn spellCheck or autoComplete back on.
 */
export function Textarea({ className, ...props }: TextareaProps) {
  return (
    <textarea
      spellCheck={false}
      autoComplete="off"
      className={cn(
        'qm-field qm-control-disabled qm-motion-highlight block min-h-15 w-full resize-none px-2.5 py-2 text-xs leading-5',
        className,
      )}
      {...props}
    />
  )
}

export interface QmTextareaProps
  extends FrameProps,
    Pick<TextareaProps, 'disabled' | 'placeholder' | 'onBlur' | 'onFocus' | 'className'> {
  value?: string
  defaultValue?: string
  onChange?: (text: string) => void
  wrapperClassName?: string
  inputProps?: FieldAttributes<TextareaProps>
}

export function QmTextarea(props: QmTextareaProps) {
  // className and the one in inputProps both style the textarea, while wrapperClassName goes to
  // the frame. Direct props override inputProps, and onChange is attached after both.
  const [frame, { inputProps, placeholder, onChange, className, wrapperClassName, ...field }] = splitFrame(props)
  const t = useI18n()
  return (
    <ControlFrame {...frame} isMultiline className={wrapperClassName}>
      {(aria) => (
        <Textarea
          aria-required={frame.required}
          {...aria}
          {...inputProps}
          {...field}
          {...(placeholder && { placeholder: t(placeholder) })}
          className={cn('min-h-20', className, inputProps?.className)}
          onChange={(event) => onChange?.(event.target.value)}
        />
      )}
    </ControlFrame>
  )
}
