/*
 * Tests QmSelect through roles and visible text: the owner keeps control of the value, and a
 * failed load can be repeated.
 */
import '@renderer/testing/texts'
import { render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { QmSelect } from './qm-select'

/**
 * Labels are the values in upper case, so an assertion can tell the shown label A from the raw
 * value a.
 */
const options = (...values: string[]) => values.map((value) => ({ value, label: value.toUpperCase() }))
const trigger = () => screen.getByRole('combobox')

test("a value that leaves the list shows the placeholder and stays the owner's", async () => {
  const onChange = vi.fn()
  const { rerender } = render(<QmSelect data={options('a', 'b')} value="a" onChange={onChange} />)
  await user.click(trigger())
  await user.click(await screen.findByRole('option', { name: 'B' }))
  // The pick of b was reported, but the owner still passes a.
  expect(trigger().textContent).toBe('A')
  rerender(<QmSelect data={options('a', 'b')} value="b" onChange={onChange} />)
  await user.click(trigger())
  rerender(<QmSelect data={options('a')} value="b" onChange={onChange} />)
  // The open list hides the rest of the page from the accessibility tree, hence the hidden option.
  // The single call is the earlier pick; losing the option reports nothing.
  expect([screen.getByRole('combobox', { hidden: true }).textContent, onChange.mock.calls]).toEqual([
    'Select an option',
    [['b']],
  ])
})

test.each([
  [new Error('timeout'), 'timeout'],
  [{ error: { error: { message: 'No key' } } }, 'No key'],
  [{}, 'File not found'],
])('a load that fails with %o says so and can be tried again', async (failure, text) => {
  // The first call fails; later ones succeed and set onlyLoadOneTime, which is why no button is
  // left at the end.
  const dataBy = vi
    .fn()
    .mockRejectedValueOnce(failure)
    .mockResolvedValue({ data: options('a'), onlyLoadOneTime: true })
  render(<QmSelect value="a" dataBy={dataBy} dataByError="common.fileNotFound" error="The owner's" />)
  await screen.findByText(text)
  await user.click(screen.getByRole('button', { name: 'Reload' }))
  expect([trigger().textContent, screen.getByRole('alert').textContent, screen.queryByRole('button')]).toEqual([
    'A',
    "The owner's",
    null,
  ])
})
