/*
 * Picks the control for one field description and wires it to the form. At each render it reads
 * the value, the error and the blur handler from the form handle, joins them with the field's
 * texts into shared props, and passes these to the control that matches `field.type`. Changes
 * travel back through the parent's `onChange`; this component does not write to the form itself.
 */
import type { ComponentProps } from 'react'
import { QmSegmentedControl, type SegmentOption } from '../choice/qm-segmented-control'
import { QmRange, QmSlider } from '../choice/qm-slider'
import type { ValuePair } from '../choice/slider'
import { QmSwitch } from '../choice/switch'
import { ControlFrame } from '../frame/control-frame'
import { QmNumberInput } from '../input/number-input'
import { QmInput } from '../input/qm-input'
import { QmTagInput } from '../input/tags-input'
import { QmTextarea } from '../input/textarea'
import type { ComboboxData } from '../picker/combobox-data'
import { QmAutoComplete } from '../picker/qm-auto-complete'
import { QmSelect } from '../picker/qm-select'
import { type FieldSchema, FieldType } from './field-schema'
import type { FormHandle } from './use-form'

interface FieldControlProps<Values extends object> {
  field: FieldSchema<Values>
  form: FormHandle<Values>
  disabled: boolean
  onChange: (valueOrEvent: unknown) => void
}

/** The kit's control for the kind of a field. */
export function FieldControl<Values extends object>({ field, form, disabled, onChange }: FieldControlProps<Values>) {
  const values = form.getValues()
  const { value, error, onBlur } = form.getInputProps(field.key)
  const { isMultiline, placeholder, inputProps, min, max, step, dataBy } = field
  const frame = {
    label: field.label,
    tooltip: field.tooltip,
    desc: field.desc ?? field.descBy?.(values),
    tag: field.ui?.tag,
    required: field.required ?? field.requiredBy?.(values),
    error,
  }
  // Kept apart from `frame` because the number input reports changes through `onValueChange` and
  // the custom kind handles them in `render`, so neither may get this `onChange` spread into it.
  const common = { ...frame, disabled, onBlur, onChange }
  // A description promises that its key holds a value of its kind.
  const shown = <Value,>() => (value ?? field.defaultValue) as Value | undefined
  // A function, so that these props are built only for the two kinds that offer options. `dataBy`
  // reads the values again when it is called, so a load started long after this render still sees
  // the latest ones.
  const picker = () => ({
    ...common,
    isMultiline,
    value: shown<string>() ?? '',
    data: field.data as ComboboxData | undefined,
    dataBy: dataBy && ((isAsked: boolean) => dataBy(form.getValues(), isAsked)),
    dataByError: field.dataByError,
    loadDataLabel: field.loadDataLabel,
    leftSection: field.leftSection && <field.leftSection size={15} />,
  })

  // `Section` is excluded by the field's type and every other kind has a case that returns, which
  // is why there is no default. A new kind needs a case here.
  switch (field.type) {
    // Null and undefined become an empty text, so the input does not show the word "undefined".
    case FieldType.Input:
      return (
        <QmInput
          {...common}
          {...{ placeholder, isMultiline, inputProps }}
          value={String(value ?? '')}
          startIcon={field.startIcon}
        />
      )
    case FieldType.Textarea:
      return (
        <QmTextarea
          {...common}
          placeholder={placeholder}
          inputProps={inputProps as ComponentProps<typeof QmTextarea>['inputProps']}
          value={String(value ?? '')}
        />
      )
    case FieldType.TagInput:
      return (
        <QmTagInput
          {...common}
          {...{ placeholder, isMultiline }}
          maxTags={max}
          value={(value as string[] | undefined) ?? []}
        />
      )
    case FieldType.Number:
      return (
        <QmNumberInput
          {...frame}
          {...{ disabled, onBlur, min, max }}
          stepper={step}
          value={shown<number>()}
          onValueChange={onChange}
        />
      )
    case FieldType.Slider:
      return (
        <QmSlider
          {...common}
          {...{ min, max, step, isMultiline }}
          showTooltip
          formatValue={field.formatValue}
          value={shown<number>()}
        />
      )
    case FieldType.Range:
      return <QmRange {...common} {...{ min, max, step, isMultiline }} showTooltip value={shown<ValuePair>()} />
    case FieldType.Select:
      return <QmSelect {...picker()} renderGroupHint={field.renderGroupHint} />
    case FieldType.AutoComplete:
      // Spread last, so that options computed from the current values replace the `data` from
      // `picker`. Without `syncDataBy` the spread adds nothing and `data` stands.
      return <QmAutoComplete {...picker()} {...(field.syncDataBy && { data: field.syncDataBy(values) })} />
    case FieldType.Switch:
      // Only a real `true` switches it on; 1 or the text "true" shows as off.
      return (
        <QmSwitch
          {...common}
          value={value === true}
          dataTestId={field.dataTestId}
          trailing={field.trailing ?? field.trailingBy?.(values)}
        />
      )
    case FieldType.Switcher:
      return (
        <QmSegmentedControl
          {...common}
          data={(field.data ?? []) as SegmentOption[]}
          value={value as string | undefined}
        />
      )
    case FieldType.Component: {
      // Gets the raw value, without the fallback to `defaultValue`. A field without `render`
      // leaves the frame empty.
      const control = field.render?.({ value, disabled, formValue: values, form, onChange })
      // Hiding the outer label also forces the multiline layout, whatever the field says, and
      // drops the frame's minimum height.
      const layout = field.ui?.hideOuterLabel
        ? { hideLabel: true, isMultiline: true, className: 'min-h-0' }
        : { isMultiline }
      return (
        <ControlFrame {...frame} {...layout} labelSuffix={field.ui?.suffix}>
          {() => control}
        </ControlFrame>
      )
    }
  }
}
