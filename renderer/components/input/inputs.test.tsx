/*
 * Drives the rendered fields with keys, pastes and clicks, and checks both what the owner is told
 * and what the field then shows. The number and tag fields are tested directly, the search box and
 * the path field through their full components. The path field talks to a fake bridge, whose
 * recorded calls show which dialog or folder was asked for.
 */
import '@renderer/testing/texts'
import { initConfig } from '@renderer/config/config'
import { installBridge } from '@renderer/testing/bridge'
import { fireEvent, render, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { useState } from 'react'
import { describe, expect, test, vi } from 'vitest'
import { NumberInput, type NumberInputProps } from './number-input'
import { QmFile } from './qm-file'
import { QmTextInput } from './qm-text-input'
import { TagsInput } from './tags-input'

describe('the number field', () => {
  // Plays an owner that adopts each reported number, so the field is rendered again with its own
  // report as the new value. The list keeps the reports in order: with a max of 3600, typing 9999
  // gives 9, 99 and 999, and the fourth digit is held back until blur.
  function Owned({ reported, ...props }: NumberInputProps & { reported: number[] }) {
    const [value, setValue] = useState(props.value)
    const keep = (next: number) => {
      reported.push(next)
      setValue(next)
    }
    return <NumberInput {...props} value={value} onValueChange={keep} />
  }

  test.each<[string, NumberInputProps, string, number[], string]>([
    ['holds back what is too small so far', { min: 5 }, '12', [12], '12'],
    ['clamps on leaving', { max: 3600 }, '9999', [9, 99, 999, 3600], '3600'],
    ['restores on leaving', { max: 3600, invalidBlurBehavior: 'restore' }, '9999', [9, 99, 999], '999'],
    ['shows the value again when left empty', { value: 300, suffix: ' s' }, '{Backspace}', [], '300'],
    ['steps from what is typed', { stepper: 5 }, '12{ArrowUp}', [1, 12, 17], '17'],
    ['steps into its bounds', { min: 5, max: 6 }, '{ArrowUp}{ArrowUp}{ArrowUp}', [5, 6, 6], '6'],
    ['steps through clean decimals', { value: 0.5, stepper: 0.05 }, '{ArrowUp}{ArrowUp}', [0.55, 0.6], '0.6'],
    ['lets decimals be typed', { min: 0.01 }, '0.05', [0.05], '0.05'],
    ['takes a decimal comma', { min: 0.01 }, '0,05', [0.05], '0.05'],
  ])('%s', async (_rule, props, keys, expected, shown) => {
    const reported: number[] = []
    render(<Owned {...props} reported={reported} />)
    // The first Tab focuses the field and selects its content, so the keys replace the old number.
    // The last Tab leaves the field, which settles whatever is still pending.
    await user.keyboard(`{Tab}${keys}{Tab}`)
    expect([reported, screen.getByRole<HTMLInputElement>('spinbutton').value]).toEqual([expected, shown])
  })

  // With no value the component calculates from 0, which here would even lie below the minimum of
  // 5.
  test('is not read out as 0 while it is empty', () => {
    render(<NumberInput min={5} />)
    expect(screen.getByRole('spinbutton').hasAttribute('aria-valuenow')).toBe(false)
  })

  test("gives way to the owner's new value", async () => {
    const { rerender } = render(<NumberInput value={30} />)
    // 45 is still pending while the owner's value stays 30. The change to 60 matches neither, so
    // the typed text is dropped.
    await user.keyboard('{Tab}45')
    rerender(<NumberInput value={60} />)
    expect(screen.getByRole<HTMLInputElement>('spinbutton').value).toBe('60')
  })
})

describe('the tag field', () => {
  const field = () => screen.getByRole<HTMLInputElement>('textbox')

  test.each([
    ['b, c;d{Enter}e{Tab}', ['a', 'b', 'c', 'd', 'e'], ''],
    ['b,,a,', ['a', 'b'], 'a'],
    ['x{Backspace}{Backspace}', [], ''],
  ])('typing %s', async (keys, tags, left) => {
    // In the second case the lone comma adds nothing, and the repeated a is refused: its comma is
    // dropped, but the letter stays in the field.
    const onChange = vi.fn()
    render(<TagsInput defaultValue={['a']} onChange={onChange} />)
    await user.type(field(), keys)
    expect([onChange.mock.lastCall?.[0], field().value]).toEqual([tags, left])
  })

  test('splits a paste at any separator, up to the limit', async () => {
    const onChange = vi.fn()
    render(<TagsInput splitChars={[']', '\\']} maxTags={3} onChange={onChange} />)
    await user.click(field())
    // The pieces are x, an empty one, x, y;z, v and w. The empty piece and the second x are
    // skipped, the semicolon is no separator here, and w exceeds the limit of 3. All of it arrives
    // in a single onChange call.
    await user.paste('x\r\nx]y;z\\v]w')
    expect([onChange.mock.calls, field().disabled]).toEqual([[[['x', 'y;z', 'v']]], true])
  })

  test('loses nothing that was typed, neither to a paste nor on leaving', async () => {
    const onChange = vi.fn()
    render(<TagsInput onChange={onChange} />)
    await user.type(field(), 'typed')
    await user.paste('pasted')
    expect(field().value).toBe('typed')
    // Clicking elsewhere blurs the field, which turns the remaining text into a tag behind the
    // pasted one.
    await user.click(document.body)
    expect([onChange.mock.lastCall, field().value]).toEqual([[['pasted', 'typed']], ''])
  })

  test('keeps a word half typed when its own empty part is clicked', async () => {
    const onChange = vi.fn()
    render(<TagsInput defaultValue={['a']} onChange={onChange} />)
    await user.type(field(), 'half')
    await user.click(screen.getByText('a'))
    expect([onChange.mock.calls, field().value]).toEqual([[], 'half'])
  })

  test('keeps the focus when the keyboard removes a tag from a full list', async () => {
    render(<TagsInput defaultValue={['a']} maxTags={1} />)
    // The full list disables the field, so Tab lands on the tag's cross, and Enter presses it.
    await user.keyboard('{Tab}{Enter}')
    expect(document.activeElement).toBe(field())
  })

  test('leaves the keys to an input method', () => {
    const onChange = vi.fn()
    render(<TagsInput onChange={onChange} />)
    // During a composition neither the trailing comma nor Enter may turn the unfinished text into
    // a tag.
    fireEvent.compositionStart(field())
    fireEvent.change(field(), { target: { value: 'ni,' } })
    fireEvent.keyDown(field(), { key: 'Enter' })
    expect([onChange.mock.calls, field().value]).toEqual([[], 'ni,'])
  })
})

test('a search box clears only the text that was accepted', async () => {
  render(<QmTextInput initialValue="o" autoClean onEnter={(text) => text === 'ok'} />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  await user.type(field, '{Enter}')
  expect(field.value).toBe('o')
  await user.type(field, 'k{Enter}')
  expect(field.value).toBe('')
})

test('the path field chooses while it is empty, takes the first choice, and otherwise reveals its path', async () => {
  // The first answer stands for a cancelled dialog, which must not reach onChange. The second
  // holds two paths, of which only the first may be reported.
  const choices = [undefined, ['/first', '/second']]
  const bridge = installBridge({
    'file.selectFiles': () => choices.shift(),
    'file.exists': () => true,
    'utils.showInFolder': () => {},
  })
  await initConfig()
  const onChange = vi.fn()
  const { rerender } = render(<QmFile directory onChange={onChange} />)
  await user.click(screen.getByText('-'))
  rerender(<QmFile directory value="/models" onChange={onChange} />)
  await user.click(screen.getByRole('button', { name: 'Change' }))
  await user.click(screen.getByText('/models'))
  expect(bridge.callsTo('file.selectFiles')).toMatchObject([
    [{ directory: true, defaultPath: '/home/user' }],
    [{ defaultPath: '/models' }],
  ])
  expect([onChange.mock.calls, bridge.callsTo('utils.showInFolder')]).toEqual([[['/first']], [['/models']]])
})
