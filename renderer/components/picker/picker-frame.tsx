/*
 * Puts the shared frame around a picker's widget and supplies its options. The properties go two
 * ways: splitFrame parts those for the frame from the rest, while useSelectOption gets them all
 * and returns the options with their loading state. The widget comes from a render function that
 * receives the options and the ARIA properties, so different pickers can share everything else.
 */
import { I18nKey } from '@shared/i18n/keys'
import type { FocusEventHandler, ReactNode } from 'react'
import { QmButton } from '../button/qm-button'
import { type ControlAria, ControlFrame, type FrameProps, splitFrame } from '../frame/control-frame'
import type { ComboboxData } from './combobox-data'
import { type OptionSource, useSelectOption } from './use-select-option'

/** What a picker's own widget takes. */
export interface PickerValueProps {
  value?: string
  defaultValue?: string
  onChange?: (value: string) => void
  disabled?: boolean
  leftSection?: ReactNode
  buttonClassName?: string
  onFocus?: FocusEventHandler
  onBlur?: FocusEventHandler
}

export interface PickerProps extends PickerValueProps, FrameProps, OptionSource {
  className?: string
  selectRightSection?: ReactNode
}

interface PickerFrameProps extends PickerProps {
  /**
   * The options may be undefined, so the widget needs a fallback of its own.
   */
  children: (options: ComboboxData | undefined, aria: ControlAria) => ReactNode
}

/** Label, reload button and error line around a picker, whose options it keeps. */
export function PickerFrame(props: PickerFrameProps) {
  const [frame, { className, loadDataLabel = I18nKey.common.reload, selectRightSection, children }] = splitFrame(props)
  // This error is set after the frame's own properties and so takes precedence over them. Once
  // onlyLoadOneTime is true, the reload button is gone.
  const { options, loadData, isLoadingData, onlyLoadOneTime, error } = useSelectOption(props)
  return (
    <ControlFrame {...frame} error={error} className={className}>
      {(aria) => (
        <div className="flex items-center gap-2">
          {children(options, aria)}
          {!onlyLoadOneTime && (
            <QmButton
              size="sm"
              variant="outline"
              className="min-w-24"
              label={loadDataLabel}
              loading={isLoadingData}
              disabled={props.disabled}
              onClick={() => loadData()}
            />
          )}
          {selectRightSection}
        </div>
      )}
    </ControlFrame>
  )
}
