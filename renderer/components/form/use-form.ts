/*
 * Keeps the values, errors and touched marks of one form and returns a handle to read and change
 * them. The state is held twice: a ref has the newest version, which the handle's methods read,
 * and React state has the one being drawn. `change` updates both, so each update has to go through
 * it. Values and errors are replaced rather than altered, which lets callers compare or keep the
 * old objects.
 */
import { useRef, useState } from 'react'
import { getNestedValue, setNestedValue } from './nested-value'

/** Error texts by key path. */
export type FormErrors = Record<string, string | undefined>

export interface FormValidationResult {
  hasErrors: boolean
  errors: FormErrors
}

export interface FieldInputProps {
  value: unknown
  onChange: (value: unknown) => void
  onBlur: () => void
  /** Only once the field has been left or the whole form validated. */
  error?: string
}

export interface FormHandle<Values extends object = Record<string, unknown>> {
  /** Includes what was written a moment ago and is not yet drawn. */
  getValues(): Values
  /** Lays the members over the top level of the values. */
  setValues(values: Partial<Values>): void
  setFieldValue(path: string, value: unknown): void
  setFieldTouched(path: string, isTouched?: boolean): void
  getInputProps(path: string): FieldInputProps
  onSubmit(submit: (values: Values) => unknown): (event?: { preventDefault(): void }) => void
  validate(): FormValidationResult
  reset(): void
  errors: FormErrors
}

interface FormOptions<Values> {
  initialValues: Values
  validate?: (values: Values) => FormErrors
  validateInputOnChange?: readonly string[]
  validateInputOnBlur?: readonly string[]
}

export function useForm<Values extends object>(options: FormOptions<Values>): FormHandle<Values> {
  // Only the top level is copied; nested records are shared with `initialValues`, which is
  // harmless as long as changes go through `setNestedValue`.
  const blank = () => ({
    values: { ...options.initialValues },
    errors: {} as FormErrors,
    touched: {} as Record<string, boolean>,
  })
  const [drawn, draw] = useState(blank)
  const state = useRef(drawn)

  function change(part: Partial<typeof drawn>) {
    // The ref is written at once, so two writes in one event build on each other; from the drawn
    // state alone the second would undo the first.
    state.current = { ...state.current, ...part }
    draw(state.current)
  }

  function validateField(path: string) {
    // The whole form is validated, but only the result for this path is kept, so fields not yet
    // reached gain no errors.
    change({ errors: { ...state.current.errors, [path]: options.validate?.(state.current.values)[path] } })
  }

  /** An error goes as soon as its cause does, whichever value was changed to mend it. */
  function write(values: Values) {
    // Only paths that already fail are looked at again. With errors at `a` and `b`, a write that
    // mends `a` leaves `b`, and a new failure at `c` is not added here.
    const failing = Object.keys(state.current.errors).filter((path) => state.current.errors[path])
    const found = failing.length > 0 ? options.validate?.(values) : undefined
    change({
      values,
      errors: Object.fromEntries(failing.filter((path) => found?.[path]).map((path) => [path, found?.[path]])),
    })
  }

  const form: FormHandle<Values> = {
    errors: drawn.errors,
    getValues: () => state.current.values,
    setValues: (values) => write({ ...state.current.values, ...values }),
    setFieldValue(path, value) {
      write(setNestedValue(state.current.values, path, value))
      // Has to follow the write, since it validates the stored values and may add the error that
      // `write` leaves out.
      if (options.validateInputOnChange?.includes(path)) validateField(path)
    },
    setFieldTouched: (path, isTouched = true) => change({ touched: { ...state.current.touched, [path]: isTouched } }),
    getInputProps: (path) => ({
      value: getNestedValue(state.current.values, path),
      error: state.current.touched[path] ? state.current.errors[path] : undefined,
      onChange: (value) => form.setFieldValue(path, value),
      onBlur() {
        form.setFieldTouched(path)
        if (options.validateInputOnBlur?.includes(path)) validateField(path)
      },
    }),
    validate() {
      const errors = options.validate?.(state.current.values) ?? {}
      // A path may be present with `undefined` as its error, so the texts are checked rather than
      // the keys counted.
      const failing = Object.keys(errors).filter((path) => errors[path])
      change({
        errors,
        touched: { ...state.current.touched, ...Object.fromEntries(failing.map((path) => [path, true])) },
      })
      // The errors are returned directly because `errors` on this handle stays that of the last
      // render.
      return { hasErrors: failing.length > 0, errors }
    },
    onSubmit: (submit) => (event) => {
      event?.preventDefault()
      if (!form.validate().hasErrors) submit(form.getValues())
    },
    reset: () => change(blank()),
  }
  return form
}
