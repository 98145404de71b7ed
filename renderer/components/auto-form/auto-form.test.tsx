/*
 * Drives a real `AutoForm` the way a user would, finding controls by label and role and then
 * checking what the submit handler received and which alerts are on screen. `show` renders the
 * form with a submit button and returns the spy used as `onSubmit`, while `click` and `alerts`
 * look the screen up afresh at each call. The order of steps matters in each test, because later
 * checks rest on the state that earlier clicks left behind.
 */
import '@renderer/testing/texts'
import { render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import * as z from 'zod'
import { AutoForm, type AutoFormProps } from './auto-form'
import { DependencyType } from './field-config'

/**
 * `props` is spread last, so a test can add values, field configuration or dependencies, or even
 * replace `onSubmit`; the returned spy would then stay uncalled.
 */
function show(formSchema: z.ZodType, props: Partial<AutoFormProps<z.ZodType>> = {}) {
  const onSubmit = vi.fn()
  render(
    <AutoForm formSchema={formSchema} onSubmit={onSubmit} {...props}>
      <button type="submit">Send</button>
    </AutoForm>,
  )
  return onSubmit
}
const click = (name: string) => user.click(screen.getByRole('button', { name }))
const alerts = () => screen.queryAllByRole('alert').map((line) => line.textContent)

test('submits defaults, numbers, choices, nested objects and list entries; resets only when told to', async () => {
  const onSubmit = show(
    z.object({
      threadCount: z.number().max(8),
      model: z.enum(['tiny', 'base']),
      output: z.object({ format: z.string().default('srt') }),
      words: z.array(z.object({ word: z.string() })),
    }),
  )
  await user.type(screen.getByLabelText(/Thread Count/), '4')
  await user.click(screen.getByRole('combobox'))
  await user.click(await screen.findByRole('option', { name: 'base' }))
  await click('Words')
  for (const word of ['gone', 'kept']) {
    await click('Add')
    await user.type(screen.getAllByRole('textbox', { name: 'Word' }).at(-1)!, word)
  }
  // Two entries exist by now, "gone" and "kept". Deleting the first shows that the right entry
  // leaves the list, not just the last one.
  await user.click(screen.getAllByRole('button', { name: 'Delete' })[0]!)
  await click('Send')
  expect(onSubmit.mock.calls).toEqual([
    [{ threadCount: 4, model: 'base', output: { format: 'srt' }, words: [{ word: 'kept' }] }],
  ])
  // The spy answered undefined to the first submit, so the form skipped its reset and the choice
  // still stands.
  expect(screen.getByRole('combobox').textContent).toBe('base')

  onSubmit.mockReturnValue(true)
  await click('Send')
  expect([
    screen.getByRole('combobox').textContent,
    screen.getByLabelText<HTMLInputElement>(/Thread Count/).value,
  ]).toEqual(['Select an option', ''])
})

test('a dependency hides a field, whose error then shows at the form', async () => {
  const schema = z.object({ isNew: z.boolean().default(false), category: z.string().min(3, 'Too short') })
  const onSubmit = show(schema, {
    values: { category: 'a' },
    fieldConfig: { isNew: { fieldType: 'switch' } },
    dependencies: [{ sourceField: 'isNew', targetField: 'category', type: DependencyType.HIDES, when: Boolean }],
  })
  // This first submit is needed: the form gathers errors of hidden fields only after a submit. "a"
  // is shorter than three characters, so the message stands under the visible field.
  await click('Send')
  expect(alerts()).toEqual(['Too short'])
  await user.click(screen.getByRole('switch', { name: 'Is New' }))
  expect([screen.queryByRole('textbox'), alerts(), onSubmit.mock.calls]).toEqual([null, ['Category: Too short'], []])
})

test('errors of a folded object and of the whole form are seen', async () => {
  const schema = z
    .object({ proxy: z.object({ host: z.string() }) })
    .refine(({ proxy }) => proxy.host !== 'me', 'Not this one')
  const onSubmit = show(schema)
  await click('Send')
  expect(alerts()).toEqual(['This field is required'])
  // With a host given, the field itself is valid and the refinement speaks. Its issue has an empty
  // path, belongs to no field and is therefore shown at the form.
  await user.type(screen.getByRole('textbox'), 'me{Enter}')
  expect([alerts(), onSubmit.mock.calls]).toEqual([['Not this one'], []])
})
