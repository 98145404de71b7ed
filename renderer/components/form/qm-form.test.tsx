/*
 * Tests the form from its rules up to the dialog. The first tests call the validation and the
 * flattening directly; the later ones render a form, act on it as a user would, and read the
 * outcome from the screen and from the form handle. `show` renders a form and returns its handle,
 * and `alerts` lists the errors in view.
 */
import '@renderer/testing/texts'
import { initConfig } from '@renderer/config/config'
import { installBridge } from '@renderer/testing/bridge'
import { act, render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { createRef } from 'react'
import { expect, test, vi } from 'vitest'
import { type FieldSchema, FieldType, type FormEntry, type FormValues, flatFormFields } from './field-schema'
import { validateFormValues } from './field-validation'
import { QmDialogForm } from './qm-dialog-form'
import { QmForm, type QmFormProps } from './qm-form'
import type { FormHandle } from './use-form'

const { Input, Range, Section, Select, Switch, TagInput, Textarea } = FieldType
const OPTIONS = [
  { value: 'a', label: 'A' },
  { group: 'More', items: [{ value: 'b', label: 'B', disabled: true }] },
]

// Each row holds a field without its key, the value it gets and the pattern of the expected error,
// where `undefined` means that the value passes.
test.each<[Omit<FieldSchema, 'key'>, unknown, RegExp | undefined]>([
  [{ type: Input, required: true }, '  ', /required$/],
  [{ type: Input, required: true, requiredBy: () => false }, '', undefined],
  [{ type: Input, required: true, validate: () => undefined }, '', undefined],
  [{ type: Input, required: true, hidden: true }, '', undefined],
  [{ type: Input, min: 1 }, undefined, /minimum: 1$/],
  [{ type: Switch, required: true }, false, undefined],
  [{ type: TagInput, max: 4 }, ['ab', 'cd'], /maximum: 4$/],
  [{ type: FieldType.Number, min: 0, max: 5 }, -1, /range: 0 - 5$/],
  [{ type: FieldType.Number, min: 1, max: 5 }, undefined, undefined],
  [{ type: Range, min: 1, max: 50 }, [2, 80], /range: 1 - 50$/],
  [{ type: Range, min: 1, max: 50 }, [0, 50], /range: 1 - 50$/],
  [{ type: Select, data: OPTIONS }, ' a ', undefined],
  [{ type: Select, data: OPTIONS }, 'b', /Select an option/],
  [{ type: Select, data: [] }, 'x', undefined],
])('%o with %o', (field, value, error) => {
  // The dotted key puts the value one level down, so each row also checks that a nested value is
  // found and its error filed under the full path.
  const errors = validateFormValues([{ key: 'outer.inner', ...field }], { outer: { inner: value } })
  expect(errors).toEqual(error ? { 'outer.inner': expect.stringMatching(error) } : {})
})

test('overrides reach sections and children but never replace the children', () => {
  const fields: FormEntry[] = [
    { type: Section, label: 'S', fields: [{ key: 'a', type: Switch, children: [{ key: 'b', type: Input }] }] },
  ]
  const { overrideFields, flatFields } = flatFormFields(fields, {
    S: { disabled: true },
    a: { children: [] },
    b: { max: 3 },
  })
  // `toMatchObject` tolerates further members in an object but no further items in an array, so
  // `a` and `b` are the whole flat list. `b` is still there although the override gave `a` empty
  // children.
  expect([overrideFields, flatFields]).toMatchObject([[{ disabled: true }], [{ key: 'a' }, { key: 'b', max: 3 }]])
})

function show(fields: FormEntry[], props: Partial<QmFormProps> = {}) {
  const form = createRef<FormHandle>()
  render(<QmForm fields={fields} initialValues={{}} formRef={form} {...props} />)
  return form
}
/**
 * Warnings have the role `status`, so this list holds errors only.
 */
const alerts = () => screen.queryAllByRole('alert').map((line) => line.textContent)

test('an error shows once its field was left and goes when it is mended', async () => {
  // With `min: 2` the single letter fails as it is typed, but the error is held back until the tab
  // key leaves the field. The second letter makes the length 2 and clears it.
  show([{ key: 'a.b', type: Input, label: 'Name', min: 2, validateOnChange: true }])
  await user.type(screen.getByLabelText('Name'), 'x')
  expect(alerts()).toEqual([])
  await user.tab()
  expect(alerts()).toHaveLength(1)
  await user.type(screen.getByLabelText('Name'), 'y')
  expect(alerts()).toEqual([])
})

test('no error blocks in silence: a folded section opens, and an unseen field reports at the form', () => {
  const form = show([
    {
      key: 'parent',
      type: Switch,
      hidden: true,
      children: [{ key: 'child', type: Input, label: 'Child', required: true }],
    },
    { type: Section, label: 'Folded', fields: [{ key: 'inner', type: Input, required: true }] },
  ])
  // `validate` is called outside of any React event, so `act` is needed to have the new state
  // drawn before the alerts are read.
  act(() => expect(form.current!.validate().hasErrors).toBe(true))
  // The first text is the line of `inner` in the section that has just opened. The second is the
  // notice at the form, which names `child` by its label because its hidden parent keeps it from
  // being drawn.
  expect(alerts()).toEqual(['This field is required', 'Child: This field is required'])
})

test('effects write other fields and keep the warnings', async () => {
  const effectBy: FieldSchema['effectBy'] = ({ on }, form) => {
    form.setFieldValue('deep.copy', on)
    return on ? { i18nKey: 'Careful' } : { clearMessages: ['Careful'] }
  }
  const onChange = vi.fn()
  const field: FieldSchema = { key: 'on', label: 'Loud', type: Switch, effectBy }
  const form = show([field], { onChange, defaultWarningMessages: ['Careful'] })
  await user.click(screen.getByText('Loud'))
  // `onChange` got the copy made before the effect ran, so it lacks `deep`, while the form itself
  // has both values.
  expect([onChange.mock.lastCall, form.current!.getValues()]).toEqual([
    [{ on: true }],
    { on: true, deep: { copy: true } },
  ])
  // The warning was there by default and the effect added it again, yet it shows once.
  expect(screen.getAllByText('Careful')).toHaveLength(1)
  await user.click(screen.getByRole('switch'))
  expect(screen.queryByText('Careful')).toBeNull()
})

test('Enter never submits, but opens a section and breaks a line', async () => {
  const onConfirm = vi.fn()
  const form = show(
    [
      { key: 'line', type: Input },
      { type: Section, label: 'More', fields: [{ key: 'text', type: Textarea }] },
    ],
    { onConfirm },
  )
  // The first Enter falls on the input and does nothing, the second on the section's button and
  // opens it, and the third in the text area, where it becomes the line break.
  await user.keyboard('{Tab}a{Enter}{Tab}{Enter}{Tab}b{Enter}c')
  expect([form.current!.getValues(), onConfirm.mock.calls]).toEqual([{ line: 'a', text: 'b\nc' }, []])
})

test('a dialog form submits only valid values and closes only when its owner agrees', async () => {
  installBridge()
  await initConfig()
  const [setOpen, onBeforeClose] = [vi.fn(), vi.fn(() => false)]
  const onSubmit = vi.fn(({ name }: FormValues) => name === 'ab')
  const fields: FormEntry[] = [{ key: 'name', type: Input, required: true }]
  render(<QmDialogForm opened title="Edit" initialValues={{}} {...{ fields, setOpen, onSubmit, onBeforeClose }} />)
  await user.click(screen.getByText('Submit'))
  await user.type(screen.getByRole('textbox'), 'a')
  await user.click(screen.getByText('Submit'))
  await user.click(screen.getByText('Cancel'))
  // The first submit fails on the empty required name and never reaches `onSubmit`. The second
  // gets there with 'a' and is answered with false, and the cancel is refused as well, so
  // `setOpen` has no calls yet.
  expect([onSubmit.mock.calls, setOpen.mock.calls]).toEqual([[[{ name: 'a' }]], []])
  await user.type(screen.getByRole('textbox'), 'b')
  await user.click(screen.getByText('Submit'))
  expect(setOpen.mock.calls).toEqual([[false]])
  // The single call comes from the cancel button; the submit that closed the dialog did not ask.
  expect(onBeforeClose.mock.calls).toEqual([[{ currentValues: { name: 'a' }, initialValues: {} }]])
})
