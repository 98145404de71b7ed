/*
 * Places a text input in a labelled frame and reports its text instead of the change event.
 * splitFrame separates the frame's props from those of the field.
 */
import { cn } from '@renderer/utils/cn'
import { ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import { useI18n } from '../text/use-i18n'
import { Input, type InputProps } from './input'

/** Attributes for an inner field, automation identifiers among them. */
export type FieldAttributes<Props> = Props & { [data: `data-${string}`]: string | undefined }

type Passed = 'disabled' | 'placeholder' | 'onKeyDown' | 'onBlur' | 'onFocus' | 'autoFocus' | 'startIcon' | 'endIcon'

export interface QmInputProps extends FrameProps, Pick<InputProps, Passed> {
  value?: string
  defaultValue?: string
  onChange?: (text: string) => void
  inputProps?: FieldAttributes<InputProps>
}

export function QmInput(props: QmInputProps) {
  // On the inner input, direct props win over inputProps, and both over the frame's aria
  // attributes. placeholder is a translation key and replaces the one in inputProps only when set.
  // onChange is attached last, so no spread prop can displace it.
  const [frame, { inputProps, placeholder, onChange, ...field }] = splitFrame(props)
  const t = useI18n()
  return (
    <ControlFrame {...frame}>
      {(aria) => (
        <Input
          aria-required={frame.required}
          {...aria}
          {...inputProps}
          {...field}
          {...(placeholder && { placeholder: t(placeholder) })}
          className={cn('h-8', inputProps?.className)}
          spellCheck={false}
          onChange={(event) => onChange?.(event.target.value)}
        />
      )}
    </ControlFrame>
  )
}
