/*
 * Runs the validators of a form's fields over plain values and collects the messages by field key.
 * Sections are flattened first, and a dotted key such as asr.threads is followed into both the
 * validators and the values.
 */
import { type FormEntry, fieldsOf, isFieldHidden } from '@renderer/components/form/field-schema'
import { type FieldValidator, validateFormField } from '@renderer/components/form/field-validation'
import { getNestedValue } from '@renderer/components/form/nested-value'

/** A validator that answers a blank text has still refused. */
export function normalizeErrorMessage(result: unknown): string | undefined {
  if (result === undefined || result === null || result === false) return undefined
  // An empty message would count as no error in the check below, so a blank one is replaced by a
  // marker.
  return String(result).trim() ? String(result) : '__validation_error__'
}

/** Checks values as a form with these fields would, without drawing one. */
export function validateFormValuesByFields<Values extends object>(
  fields: readonly FormEntry<Values>[],
  values: Values,
) {
  const flatFields = fieldsOf(fields)
  const validators = validateFormField(flatFields)
  const errors: Record<string, string> = {}
  // A hidden field cannot be corrected by the user, so its value must not block the rest.
  for (const { key } of flatFields.filter((field) => !isFieldHidden(field, values))) {
    const validate = getNestedValue(validators, key) as FieldValidator<Values>
    const error = normalizeErrorMessage(validate(getNestedValue(values, key), values))
    if (error) errors[key] = error
  }
  return { hasErrors: Object.keys(errors).length > 0, errors }
}
