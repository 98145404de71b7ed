/*
 * Draws a form from a list of entries and connects its controls to one form handle. Entries and
 * overrides are turned into a tree for drawing and a flat list for validating, so both follow the
 * same settings. A change in any block goes through `changeField`, which writes the value, runs
 * the field's effect, updates the warnings and then tells the owner. Errors of fields that are not
 * drawn appear as notices below the entries.
 */
import { OBS_LOGGER } from '@renderer/services/log'
import { cn } from '@renderer/utils/cn'
import {
  type CSSProperties,
  type FormEvent,
  type KeyboardEvent,
  type Ref,
  useImperativeHandle,
  useMemo,
  useState,
} from 'react'
import { useI18n } from '../text/use-i18n'
import {
  type FieldOverrides,
  type FieldSchema,
  FieldType,
  type FormEntry,
  type FormValues,
  flatFormFields,
} from './field-schema'
import { validateFormValues } from './field-validation'
import { drawnKeys, FieldBlock, SectionBlock } from './form-blocks'
import { FormNotice } from './form-notice'
import { type FormHandle, useForm } from './use-form'

export interface QmFormProps<Values extends object = FormValues> {
  fields: readonly FormEntry<Values>[]
  overrides?: FieldOverrides<Values>
  /** Read once. To edit something else, give the form another `key`. */
  initialValues: Values
  formRef?: Ref<FormHandle<Values> | null>
  /** Gets the values without what the changed field's effect wrote; `getValues` has that too. */
  onChange?: (values: Values) => void
  onConfirm?: (values: Values) => unknown
  disabled?: boolean
  defaultWarningMessages?: readonly string[]
  /** The controls' share of each row, where the label's is 1. */
  controlFlex?: number
  className?: string
}

/** Controls report either a value or the event that carries it. */
export function resolveChangeValue(change: unknown): unknown {
  // An event is followed down to its element: `{ target: { type: 'checkbox', checked: true, value:
  // 'on' } }` gives `true`, not 'on'. Arrays pass through unchanged, but a plain object with a
  // `value` member is unwrapped to that member.
  if (typeof change !== 'object' || change === null) return change
  if ('target' in change) return resolveChangeValue(change.target)
  if ('currentTarget' in change) return resolveChangeValue(change.currentTarget)
  const isTickable = 'type' in change && (change.type === 'checkbox' || change.type === 'radio')
  if (isTickable && 'checked' in change) return change.checked
  return 'value' in change ? change.value : change
}

/** Only a one-line field would submit the form; buttons and text areas keep their Enter. */
function keepEnterFromSubmitting(event: KeyboardEvent<HTMLFormElement>) {
  const { key, target, currentTarget } = event
  // React events also bubble out of portals, so an input of another form can report here;
  // comparing the forms leaves its Enter alone.
  if (key === 'Enter' && target instanceof HTMLInputElement && target.form === currentTarget) event.preventDefault()
}

export function QmForm<Values extends object = FormValues>(props: QmFormProps<Values>) {
  const { fields, overrides, initialValues, disabled, onConfirm } = props
  const t = useI18n()
  const [warnings, setWarnings] = useState(props.defaultWarningMessages ?? [])
  // Recomputed when `fields` or `overrides` is a new object, so an owner that builds them inline
  // pays for it at each render.
  const { overrideFields, flatFields } = useMemo(() => flatFormFields(fields, overrides), [fields, overrides])
  const keysWhere = (test: (field: FieldSchema<Values>) => unknown) => flatFields.filter(test).map(({ key }) => key)
  const form = useForm({
    initialValues,
    validate: (values) => validateFormValues(flatFields, values),
    validateInputOnBlur: keysWhere((field) => field.validateOnBlur),
    validateInputOnChange: keysWhere((field) => field.validateOnChange && !field.validateOnBlur),
  })
  // Without a dependency list the owner's ref gets the handle of each new render, and with it the
  // `errors` last drawn.
  useImperativeHandle(props.formRef, () => form)

  function changeField(field: FieldSchema<Values>, change: unknown) {
    const context = { field: field.key }
    OBS_LOGGER.debug({ event: 'form.change', message: 'Form field changed', context })
    // No copy is needed, since a write builds new records and leaves these as they are.
    const before = form.getValues()
    form.setFieldValue(field.key, resolveChangeValue(change))
    // The deep copy lets an effect alter `next` without touching the form; to change the form it
    // has to write through the handle. `structuredClone` throws on values it cannot copy, such as
    // functions.
    const next = structuredClone(form.getValues())
    const result = field.effectBy?.(next, form, before)
    OBS_LOGGER.debug({ event: 'form.effect.apply', message: 'Form effect applied', context, extra: { result } })
    if (result) {
      const added = result.i18nKey ? [result.i18nKey] : []
      // Clearing comes before adding, so a key named in both stays. With A and B shown, clearing A
      // and adding B leaves just B.
      setWarnings((shown) => [...new Set([...shown.filter((key) => !result.clearMessages?.includes(key)), ...added])])
    }
    props.onChange?.(next)
  }

  function submit(event: FormEvent) {
    event.preventDefault()
    // A form in a dialog that one of the fields opened reports here too.
    if (onConfirm && event.target === event.currentTarget) form.onSubmit(onConfirm)()
  }

  const block = { form, disabled, onChange: changeField }
  const drawn = drawnKeys(overrideFields, form.getValues())
  // The flat list also holds hidden fields, whose errors would otherwise stop a submit with
  // nothing on screen to explain it.
  const unseenFailures = flatFields.filter(({ key }) => !drawn.includes(key) && form.getInputProps(key).error)
  return (
    <form
      noValidate
      className={cn('flex flex-col gap-3', props.className)}
      style={{ '--qm-form-control-flex': props.controlFlex } as CSSProperties}
      onKeyDown={keepEnterFromSubmitting}
      onSubmit={submit}
    >
      {overrideFields.map((entry) =>
        entry.type === FieldType.Section ? (
          <SectionBlock key={`section:${entry.label}`} section={entry} {...block} />
        ) : (
          <FieldBlock key={entry.key} field={entry} {...block} />
        ),
      )}
      {unseenFailures.map(({ key, label = key }) => (
        <FormNotice key={key} isError>
          {t(label)}: {t(form.errors[key] ?? '')}
        </FormNotice>
      ))}
      {warnings.map((key) => (
        <FormNotice key={key}>{t(key)}</FormNotice>
      ))}
    </form>
  )
}
