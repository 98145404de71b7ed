import { cn } from '@renderer/utils/cn'
import { type ReactNode, useId } from 'react'
import { translateNode, useI18n } from '../text/use-i18n'
import { ControlErrorText } from './control-error-text'
import { type LabelProps, QmHelp } from './qm-help'

export interface FrameProps extends LabelProps {
  error?: ReactNode
  /** The label above the control instead of beside it. */
  isMultiline?: boolean
  isMiniSize?: boolean
  /** The label only names the control for screen readers. */
  hideLabel?: boolean
  labelSuffix?: ReactNode
  labelClassName?: string
}

/** What ties a widget to its label, description and error. */
export interface ControlAria {
  'aria-label'?: string
  'aria-labelledby'?: string
  'aria-describedby'?: string
  'aria-invalid'?: boolean
}

/** Parts a labelled control's properties into those of its frame and those of its widget. */
export function splitFrame<Props extends FrameProps>(props: Props) {
  const { label, tooltip, desc, tag, required, error, ...others } = props
  const { isMultiline, isMiniSize, hideLabel, labelSuffix, labelClassName, ...widget } = others
  const layout = { isMultiline, isMiniSize, hideLabel, labelSuffix, labelClassName }
  return [{ label, tooltip, desc, tag, required, error, ...layout }, widget] as const
}

interface ControlFrameProps extends FrameProps {
  /** Of a control that a click on the label switches. */
  controlId?: string
  className?: string
  controlClassName?: string
  errorClassName?: string
  children: (aria: ControlAria) => ReactNode
}

export function ControlFrame(props: ControlFrameProps) {
  const { label, desc, error, isMultiline, hideLabel } = props
  const t = useI18n()
  const id = useId()
  const [labelId, descId, errorId] = [`${id}-label`, `${id}-desc`, `${id}-error`]
  const showsLabel = Boolean(label) && !hideLabel
  const describedBy = [showsLabel && desc && descId, error && errorId].filter(Boolean).join(' ')
  const aria: ControlAria = {
    ...(showsLabel ? { 'aria-labelledby': labelId } : label && { 'aria-label': t(label) }),
    ...(describedBy && { 'aria-describedby': describedBy }),
    ...(Boolean(error) && { 'aria-invalid': true }),
  }
  const isBesideLabel = showsLabel && !isMultiline
  // Beside a label the error gets a line of its own: the label stays level with the control and the text has room.
  const errorLine = (
    <ControlErrorText
      id={errorId}
      error={translateNode(t, error)}
      className={cn(isBesideLabel && 'basis-full text-right', props.errorClassName)}
    />
  )
  const layout = isMultiline
    ? 'flex-col gap-1.5'
    : // The label's longest word may take this much of a narrow row, and no more: the control needs the rest.
      cn('items-center gap-x-3', isBesideLabel && '*:first:w-[45%]', Boolean(error) && 'flex-wrap')
  return (
    <div className={cn('flex min-h-8 min-w-0', layout, props.className)}>
      {showsLabel && (
        <QmHelp
          {...{ label, desc, labelId, descId }}
          controlId={props.controlId}
          tooltip={props.tooltip}
          tag={props.tag}
          required={props.required}
          isMiniSize={props.isMiniSize}
          suffix={props.labelSuffix}
          className={props.labelClassName}
        />
      )}
      <div className={cn(isMultiline ? 'w-full' : 'qm-form-control-flex', props.controlClassName)}>
        {props.children(aria)}
        {!isBesideLabel && errorLine}
      </div>
      {isBesideLabel && errorLine}
    </div>
  )
}
