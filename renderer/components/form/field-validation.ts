/*
 * Turns field descriptions into validators and can run them without a form. `validatorOf` takes a
 * field's own `validate` or builds a check that looks at emptiness first and then, by kind, at
 * length, bounds or the listed options. `validateFormField` arranges the validators by key path,
 * while `validateFormValues` runs them on given values and gathers the error texts.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type ComboboxData, flattenComboboxData } from '../picker/combobox-data'
import { i18nT } from '../text/use-i18n'
import { type FieldSchema, FieldType, isFieldHidden } from './field-schema'
import { getNestedValue, setNestedValue } from './nested-value'
import type { FormErrors } from './use-form'

export type FieldValidator<Values> = (value: unknown, values: Values) => string | null | undefined

/** Each field's validator stands at the field's key path. */
export interface ValidatorRegistry<Values> {
  [name: string]: FieldValidator<Values> | ValidatorRegistry<Values>
}

/**
 * A blank translation gives the key itself, so an error still has a text to show and does not pass
 * for valid.
 */
export function tWithFallback(key: string): string {
  const text = i18nT(key)
  return text.trim() ? text : key
}

/** A list reads as its items with commas between them. */
const textOf = (value: unknown) => String(value ?? '').trim()

/**
 * A disabled option counts as not selectable, even when the value matches it. An empty value
 * passes, and so does any value while there are no options to compare it with.
 */
export function validateSelectableValue(value: unknown, data?: ComboboxData): string | undefined {
  const text = textOf(value)
  const options = flattenComboboxData(data)
  if (!text || options.length === 0) return undefined
  const option = options.find((candidate) => candidate.value === text)
  return option && !option.disabled ? undefined : tWithFallback(I18nKey.options.form.pleaseSelectOption)
}

type Bounds = Pick<FieldSchema, 'min' | 'max'>

/**
 * Counts the trimmed text, so " ab " has length 2. A bound of 0 is the same as no bound.
 */
function checkLength(value: unknown, { min, max }: Bounds): string | undefined {
  const { length } = textOf(value)
  if (min && length < min) return tWithFallback(I18nKey.validate.tooMin) + min
  if (max && length > max) return tWithFallback(I18nKey.validate.tooMax) + max
  return undefined
}

/** Both ends of a pair are checked. What is no number passes: emptiness is the business of `required`. */
function checkBounds(value: unknown, { min, max }: Bounds): string | undefined {
  // `flat` lets one number and a pair take the same path: 5 becomes [5], and [2, 12] stays as it
  // is and fails a `max` of 10 by its second end. NaN passes because both comparisons with it are
  // false.
  const numbers = [value].flat().map((end) => Number.parseFloat(textOf(end)))
  const isOutside = numbers.some((number) => number < (min ?? -Infinity) || number > (max ?? Infinity))
  return isOutside ? `${tWithFallback(I18nKey.validate.notIntRange)}${min ?? '-∞'} - ${max ?? '∞'}` : undefined
}

function validatorOf<Values extends object>(field: FieldSchema<Values>): FieldValidator<Values> {
  if (field.validate) return field.validate
  return (value, values) => {
    const isRequired = field.requiredBy ? field.requiredBy(values) : field.required
    // Works on the text form, so 0 and false count as filled in, while blanks and an empty list do
    // not.
    if (isRequired && !textOf(value)) return tWithFallback(I18nKey.validate.required)
    switch (field.type) {
      case FieldType.Input:
      case FieldType.TagInput:
        return checkLength(value, field)
      case FieldType.Range:
      case FieldType.Slider:
      case FieldType.Number:
        return checkBounds(value, field)
      case FieldType.Select:
      case FieldType.AutoComplete:
        return validateSelectableValue(value, field.data as ComboboxData | undefined)
      // The remaining kinds have only the check for `required`.
      default:
        return undefined
    }
  }
}

export function validateFormField<Values extends object>(flatFields: readonly FieldSchema<Values>[]) {
  // Hidden fields get a validator too, since no values are at hand yet to ask `hiddenBy`.
  return flatFields.reduce<ValidatorRegistry<Values>>(
    (registry, field) => setNestedValue(registry, field.key, validatorOf(field)),
    {},
  )
}

/** The error text of each field that is not hidden, by its key. Needs no form on screen. */
export function validateFormValues<Values extends object>(
  flatFields: readonly FieldSchema<Values>[],
  values: Values,
): FormErrors {
  const errors: FormErrors = {}
  for (const field of flatFields.filter((candidate) => !isFieldHidden(candidate, values))) {
    // One try for each field: a validator that throws is logged and leaves its field without an
    // entry, and the fields after it are still checked.
    try {
      const error = validatorOf(field)(getNestedValue(values, field.key), values)
      // Null, undefined and an empty text all mean that the value passed, so a result without keys
      // reports no errors.
      if (error) errors[field.key] = error
    } catch (error) {
      OBS_LOGGER.debug({
        event: 'form.validation.error',
        message: 'Validation error for field',
        context: { field: field.key },
        extra: { error: tryGetErrorMessage(error) },
      })
    }
  }
  return errors
}
