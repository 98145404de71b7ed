import type { ReactNode } from 'react'
import type { SegmentOption } from '../choice/qm-segmented-control'
import type { Trailing } from '../choice/switch'
import type { QmInputProps } from '../input/qm-input'
import type { ComboboxData, OptionIcon } from '../picker/combobox-data'
import type { OptionLoadResult } from '../picker/use-select-option'
import type { FormHandle } from './use-form'

export enum FieldType {
  Select = 'Select',
  Slider = 'Slider',
  Range = 'Range',
  Switch = 'Switch',
  /** A segmented control. */
  Switcher = 'Switcher',
  /** A control that the description draws itself, with `render`. */
  Component = 'Component',
  Input = 'Input',
  Number = 'Number',
  TagInput = 'TagInput',
  Section = 'Section',
  Textarea = 'Textarea',
  AutoComplete = 'AutoComplete',
}

export type FormValues = Record<string, unknown>

/** Changes to the form's warnings, as translation keys. */
export interface FieldEffectResult {
  i18nKey?: string
  clearMessages?: string[]
}

export interface FieldRenderProps<Values extends object = FormValues> {
  value: unknown
  disabled: boolean
  formValue: Values
  form: FormHandle<Values>
  onChange: (valueOrEvent: unknown) => void
}

/**
 * One field of a form that is described as data. Texts are translation keys. A member ending in "By" is asked at
 * every render with the current values; where both are there, the plain member comes first.
 */
export interface FieldSchema<Values extends object = FormValues> {
  /** Where the value lives, such as "strategy.bestOf". Unique within a form. */
  key: string
  type: Exclude<FieldType, FieldType.Section>
  label?: string
  tooltip?: string
  desc?: string
  descBy?: (values: Values) => string | undefined
  placeholder?: string
  isMultiline?: boolean
  ui?: { tag?: ReactNode; hideOuterLabel?: boolean; suffix?: ReactNode }
  required?: boolean
  requiredBy?: (values: Values) => boolean | undefined
  disabled?: boolean
  disabledBy?: (values: Values) => boolean | undefined
  hidden?: boolean
  hiddenBy?: (values: Values) => boolean | undefined
  /** Only shown while the values hold nothing; it is not written to them. */
  defaultValue?: unknown
  /** Bounds of a number, or of the length of a text or a tag list. */
  min?: number
  max?: number
  step?: number
  data?: ComboboxData | readonly (string | SegmentOption)[]
  dataBy?: (values: Values, isAsked: boolean) => Promise<OptionLoadResult>
  dataByError?: string
  syncDataBy?: (values: Values) => ComboboxData
  loadDataLabel?: string
  renderGroupHint?: (group: string) => ReactNode
  leftSection?: OptionIcon
  startIcon?: ReactNode
  inputProps?: QmInputProps['inputProps']
  formatValue?: (value: number) => string
  dataTestId?: string
  trailing?: Trailing
  trailingBy?: (values: Values) => Trailing | undefined
  render?: (props: FieldRenderProps<Values>) => ReactNode
  /** Answers the error text. Takes the place of all built-in checks. */
  validate?(value: unknown, values: Values): string | null | undefined
  validateOnChange?: boolean
  /** Wins over `validateOnChange`. */
  validateOnBlur?: boolean
  /** Runs after each change of this field, and may set other fields through the handle. */
  // biome-ignore lint/suspicious/noConfusingVoidType: an effect that only writes has no return statement
  effectBy?: (values: Values, form: FormHandle<Values>, before: Values) => FieldEffectResult | undefined | void
  warningBy?: (values: Values) => string | null | undefined
  children?: readonly FieldSchema<Values>[]
}

export interface SectionSchema<Values extends object = FormValues> {
  type: FieldType.Section
  /** Also the section's key for overrides. */
  label: string
  fields: readonly FieldSchema<Values>[]
  disabled?: boolean
  hidden?: boolean
  hiddenBy?: (values: Values) => boolean | undefined
  defaultOpened?: boolean
}

export type FormEntry<Values extends object = FormValues> = FieldSchema<Values> | SectionSchema<Values>

/** By a field's key or a section's label. */
export type FieldOverrides<Values extends object = FormValues> = Record<
  string,
  Partial<FieldSchema<Values>> | undefined
>

export function applyOverridesToChildField<Values extends object>(
  field: FieldSchema<Values>,
  overrides?: FieldOverrides<Values>,
): FieldSchema<Values> {
  const children = field.children?.map((child) => applyOverridesToChildField(child, overrides))
  return { ...field, ...overrides?.[field.key], children }
}

export function applyOverridesToField<Values extends object>(
  entry: FormEntry<Values>,
  overrides?: FieldOverrides<Values>,
): FormEntry<Values> {
  if (entry.type !== FieldType.Section) return applyOverridesToChildField(entry, overrides)
  const fields = entry.fields.map((field) => applyOverridesToChildField(field, overrides))
  return { ...entry, fields, disabled: overrides?.[entry.label]?.disabled ?? entry.disabled }
}

/** Depth first, without the sections themselves. */
export function fieldsOf<Values extends object>(entries: readonly FormEntry<Values>[] = []): FieldSchema<Values>[] {
  return entries.flatMap((entry) =>
    entry.type === FieldType.Section ? fieldsOf(entry.fields) : [entry, ...fieldsOf(entry.children)],
  )
}

export function flatFormFields<Values extends object>(
  entries: readonly FormEntry<Values>[],
  overrides?: FieldOverrides<Values>,
) {
  const overrideFields = entries.map((entry) => applyOverridesToField(entry, overrides))
  return { overrideFields, flatFields: fieldsOf(overrideFields) }
}

export function isFieldHidden<Values extends object>(field: FieldSchema<Values>, values: Values): boolean {
  return field.hidden ?? field.hiddenBy?.(values) ?? false
}

export function getVisibleFieldChildren<Values extends object>(field: FieldSchema<Values>, values: Values) {
  return field.children?.filter((child) => !isFieldHidden(child, values)) ?? []
}
